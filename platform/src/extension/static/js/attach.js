// Hears for which reference the user looks for a file on this page.
chrome.runtime.onMessage.addListener(({ pub, attachTabType }) => {
  if (attachTabType) document.body.dataset.attach = `${attachTabType} ${pub.title}`;
});
