/*
 * Builds Electron windows from the shell's own options and wraps each in the narrower HostWindow
 * interface. Commands pass through one guard that drops them once the window is destroyed, while
 * event registrations and the two queries go straight to the page. For keys and navigations, the
 * handler's return value decides what Electron does next.
 */
import { BrowserWindow } from 'electron';
import log from 'electron-log/main';
import { join } from 'node:path';
import type { HostWindow, WindowOptions } from './shell-host';

export function createBrowserWindow(options: WindowOptions, applicationFolder: string): BrowserWindow {
  const window = new BrowserWindow({
    width: options.width,
    height: options.height,
    show: options.shown,
    frame: options.framed ?? true,
    autoHideMenuBar: true,
    ...(options.background && { backgroundColor: options.background }),
    ...(options.title && { title: options.title }),
    ...(options.icon && { icon: join(applicationFolder, options.icon) }),
    webPreferences: {
      contextIsolation: true,
      sandbox: true,
      nodeIntegration: false,
      // The only plug-in is the PDF viewer.
      plugins: true,
      ...(options.bridged && { preload: join(applicationFolder, 'preload.cjs') }),
    },
  });
  window.removeMenu();
  return window;
}

export function asHostWindow(window: BrowserWindow): HostWindow {
  const page = window.webContents;
  // Timers and replies can outlive a window, and a destroyed one throws at every touch.
  const whileOpen =
    <Args extends unknown[]>(command: (...args: Args) => unknown) =>
    (...args: Args) => {
      // The check runs at each call, not when the wrapper is made. The command's result is
      // dropped, so a caller cannot tell a skipped command from one that ran.
      if (!window.isDestroyed()) command(...args);
    };

  return {
    load: whileOpen((address) => page.loadURL(address).catch((error) => log.info('A load was cut short.', error))),
    onceLoaded: (handler) => page.once('did-finish-load', handler),
    reload: whileOpen(() => window.reload()),
    maximise: whileOpen(() => window.maximize()),
    setAlwaysOnTop: whileOpen((on) => window.setAlwaysOnTop(on)),
    setKiosk: whileOpen((on) => window.setKiosk(on)),
    close: whileOpen(() => window.close()),
    notify: whileOpen((notice) => page.send(notice, notice)),
    // This has to return a number, so it is not guarded: call it only while the window is open.
    getZoomLevel: () => page.getZoomLevel(),
    setZoomLevel: whileOpen((level) => page.setZoomLevel(level)),
    onKey: (handler) =>
      page.on('before-input-event', (event, { type, key, control, meta }) => {
        // Key releases never reach the handler, so one press is handled once, unless the key
        // repeats.
        if (type === 'keyDown' && handler({ key, control, command: meta })) event.preventDefault();
      }),
    onZoomChanged: (handler) => page.on('zoom-changed', (_event, direction) => handler(direction)),
    onOpenRequest: (handler) =>
      page.setWindowOpenHandler(({ url }) => {
        // Electron needs the answer below synchronously, so the handler runs only after it has
        // been given.
        setImmediate(handler, url);
        return { action: 'deny' };
      }),
    onBeforeNavigation: (handler) =>
      page.on('will-navigate', (event) => {
        if (!handler(event.url)) event.preventDefault();
      }),
    listPrinters: () => page.getPrintersAsync(),
  };
}
