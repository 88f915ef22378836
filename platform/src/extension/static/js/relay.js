// Passes messages on between the web app's page and the extension, in the form that both speak.
const port = chrome.runtime.connect({ name: `webapp-${crypto.randomUUID()}` });

window.addEventListener('message', ({ source, data }) => {
  if (source === window && data?.isFromReflorium && data.source === 'webapp') port.postMessage(data);
});

port.onMessage.addListener((message) => {
  if (message.requestReceipt) port.postMessage({ sendReceipt: message.requestReceipt });
  // What comes from the extension names a tab; the page's own messages don't.
  const relayed = { ...message, fromOutsideExtension: true, tab: message.tab ?? { id: -1 } };
  if (!message.sendReceipt) window.postMessage(relayed, location.origin);
});
