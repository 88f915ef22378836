import { app, ipcMain } from 'electron';

app.on('window-all-closed', () => {});

const received = [];
ipcMain.on('version', (event) => {
  event.returnValue = app.getVersion();
});
ipcMain.on('note', (_event, value) => received.push(value));
ipcMain.handle('count', () => received.length);

export { received };
