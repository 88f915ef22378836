/**
 * The service's web app, as far as the browser extension knows it: a page that says when it is ready, shows notices, and
 * shows the references that it is told to show.
 */
export const webAppPage = `<!doctype html>
<title>Reflorium</title>
<h1>Your library</h1>
<p id="shown"></p>
<ul id="notices"></ul>
<script>
  const send = (message) =>
    postMessage({ source: 'webapp', isFromReflorium: true, fromOutsideExtension: true, ...message }, location.origin);
  const commands = {
    createStatus: ({ text }) => document.querySelector('#notices').append(text, document.createElement('br')),
    setGridFilter: ({ displayName, ids }) => {
      document.querySelector('#shown').textContent = displayName + ': ' + ids.join(', ');
    },
    openIntercom: (text) => {
      document.querySelector('#shown').textContent = 'Support: ' + text;
    },
  };
  addEventListener('message', ({ source, data }) => {
    // Its own messages come back to it, without a tab.
    if (source === window && data.tab && Object.hasOwn(commands, data.fn ?? '')) commands[data.fn](...[data.args].flat());
  });
  send({ webAppReady: true });
</script>`;
