/*
 * Gives the page a global that reaches the main process through ipcRenderer.
 */
import { DESKTOP_HOST_GLOBAL } from '@core/desktop/desktop-channel';
import { contextBridge, ipcRenderer } from 'electron';
import { createBridge } from './bridge';

contextBridge.exposeInMainWorld(DESKTOP_HOST_GLOBAL, createBridge(ipcRenderer, process.platform));
