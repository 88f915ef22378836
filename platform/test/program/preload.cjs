const { contextBridge, ipcRenderer } = require('electron');

contextBridge.exposeInMainWorld('bridge', {
  version: ipcRenderer.sendSync('version'),
  note: (value) => ipcRenderer.send('note', value),
  count: () => ipcRenderer.invoke('count'),
  onPush: (callback) => ipcRenderer.on('push', (_event, value) => callback(value)),
});
