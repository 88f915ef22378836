import { contextBridge, ipcRenderer } from 'electron';
import { createPageBridge } from '../bridge/renderer/createPageBridge';

contextBridge.exposeInMainWorld('doVuvudud', createPageBridge(ipcRenderer));
