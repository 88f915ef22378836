import { changeOverMark, type Report } from './protocol';

/**
 * Gives the function that sends messages to the back end. They go as reports until a socket is open:
 *
 *   reports ──socket opens──▶ held back ──back end has all reports──▶ socket ──lost──▶ reports
 */
export function openMessageLine(
  address: string,
  report: (report: Report) => void,
  receive: (text: string) => void,
): (text: string) => void {
  const sendReport = (text: string) => report({ type: 'message', text });
  let send = sendReport;
  const held: string[] = [];
  const changeTo = (way: typeof send) => {
    send = way;
    for (const text of held.splice(0)) send(text);
  };
  const socket = new WebSocket(address);
  socket.onopen = () => {
    send = (text) => held.push(text);
    report({ type: 'connected' });
  };
  socket.onmessage = ({ data }) => {
    if (data === changeOverMark) changeTo((text) => socket.send(text));
    else receive(data);
  };
  socket.onclose = () => changeTo(sendReport);
  return (text) => send(text);
}
