import { contextBridge, ipcRenderer } from 'electron';
import { createWebAppBridge } from '../bridge/renderer/createPageBridge';

contextBridge.exposeInMainWorld('doVuvudud', createWebAppBridge(ipcRenderer));
