/*
 * Implements the shell's host on Electron, so the shell's own code deals only with an interface
 * that tests can replace. The object returned wraps Electron's app, session, dialogs and tray, and
 * keeps the shown windows and the tray icon as its state. Page requests arrive on a blocking and a
 * non-blocking channel and go to the same handler, together with a description of their sender.
 * Create the host before Electron is ready, because the permission limits are attached by that
 * event.
 */
import { app, dialog, ipcMain, type IpcMainEvent, Menu, session, shell, Tray } from 'electron';
import log from 'electron-log/main';
import { autoUpdater } from 'electron-updater';
import { join, sep } from 'node:path';
import { pathToFileURL } from 'node:url';
import { isOwnPage } from '../addresses';
import { BLOCKING_REQUEST, REQUEST } from './bridge';
import type { ShellHost, HostEvent, HostWindow, Sender, Updater } from './shell-host';
import { asHostWindow, createBrowserWindow } from './electron-window';
import { spool } from './spooler';

/** The scanner's camera, copying and the visitor's location. Embedded pages may only go full-screen. */
const OWN_PERMISSIONS = new Set(['media', 'clipboard-sanitized-write', 'geolocation']);

const EVENTS: Record<HostEvent, (handler: () => void) => unknown> = {
  ready: (handler) => app.whenReady().then(handler),
  // A second start may be reported before the first is ready, so the handler waits for that.
  secondStart: (handler) => app.on('second-instance', () => void app.whenReady().then(handler)),
  // Listening to this event also turns off Electron's default of quitting with the last window.
  allWindowsClosed: (handler) => app.on('window-all-closed', handler),
  activate: (handler) => app.on('activate', handler),
};

const updater: Updater = {
  check() {
    log.transports.file.level = 'info';
    autoUpdater.logger = log;
    autoUpdater.checkForUpdates().catch((error) => log.error('The update check failed.', error));
  },
  onDownloaded: (handler) => autoUpdater.on('update-downloaded', handler),
  quitAndInstall: () => autoUpdater.quitAndInstall(),
};

/**
 * If the frame is already gone, the address is empty and undefined === null gives false, so the
 * sender does not count as a top frame.
 */
function senderOf({ senderFrame }: Pick<IpcMainEvent, 'senderFrame'>): Sender {
  return { address: senderFrame?.url ?? '', isTopFrame: senderFrame?.parent === null };
}

function limitPermissions(pagesUrl: string): void {
  session.defaultSession.setPermissionRequestHandler((_page, permission, answer, { requestingUrl }) =>
    answer(permission === 'fullscreen' || (OWN_PERMISSIONS.has(permission) && isOwnPage(requestingUrl, pagesUrl))),
  );
}

export function createElectronHost(): ShellHost {
  const applicationFolder = join(app.getAppPath(), 'dist');
  // The separator gives the URL its closing slash, on which the prefix comparison in isOwnPage
  // relies.
  const pagesUrl = pathToFileURL(join(applicationFolder, 'www') + sep).href;
  const shownWindows = new Set<HostWindow>();
  // Electron removes a tray icon that nothing refers to.
  let tray: Tray | undefined;
  app.once('ready', () => limitPermissions(pagesUrl));

  return {
    platform: process.platform,
    pagesUrl,
    updater,
    setApplicationId: (id) => app.setAppUserModelId(id),
    takeSingleInstanceLock: () => app.requestSingleInstanceLock(),
    on: (event, handler) => EVENTS[event](handler),
    quit: () => app.quit(),
    relaunch() {
      app.relaunch();
      // `relaunch` only arranges the new start. The program has to end for it to happen, and
      // `exit` does so without asking the windows.
      app.exit(0);
    },
    createWindow(options) {
      const browserWindow = createBrowserWindow(options, applicationFolder);
      const window = asHostWindow(browserWindow);
      // Hidden windows stay out of the set, so they are neither reloaded nor taken for the main
      // window.
      if (options.shown) shownWindows.add(window);
      browserWindow.once('closed', () => shownWindows.delete(window));
      return window;
    },
    // A copy in order of creation: the oldest shown window comes first, and a window closing
    // during a loop does not alter the list.
    windows: () => [...shownWindows],
    onRequest(handler) {
      ipcMain.on(BLOCKING_REQUEST, (event, request) => {
        // The page stays blocked until `returnValue` is set, so the handler must settle with a
        // reply and never reject.
        void handler(request, senderOf(event)).then((reply) => (event.returnValue = reply));
      });
      ipcMain.handle(REQUEST, (event, request) => handler(request, senderOf(event)));
    },
    // The given headers are spread last and replace equal names. Electron keeps one listener for
    // this event, so a second call replaces the first.
    setRequestHeaders: (urls, headers) =>
      session.defaultSession.webRequest.onBeforeSendHeaders({ urls }, ({ requestHeaders }, proceed) =>
        proceed({ requestHeaders: { ...requestHeaders, ...headers } }),
      ),
    openExternal: (address) => shell.openExternal(address),
    async showMessageBox(box) {
      // The box comes unasked: dismissing it, and the Enter of whoever scans just then, count as its last button.
      const last = box.buttons.length - 1;
      return (await dialog.showMessageBox({ ...box, defaultId: last, cancelId: last })).response;
    },
    createTray({ icon, tooltip, menu, onDoubleClick }) {
      tray = new Tray(join(applicationFolder, icon));
      tray.setToolTip(tooltip);
      tray.setContextMenu(Menu.buildFromTemplate(menu));
      tray.on('double-click', onDoubleClick);
    },
    spool,
    log: (message, detail = '') => log.info(message, detail),
  };
}
