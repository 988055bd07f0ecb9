/*
 * Decides what the desktop program does at each system event, while the host it is given does the
 * actual work. Starting takes the single-instance lock, registers handlers and waits for `ready`,
 * which opens the first window, the update check and the tray. Windows are all made through one
 * method that attaches the rules for links and navigation before anything loads. No window is
 * remembered here: the main one is looked up in the host's list whenever it is needed.
 */
import { mayOpenOutside } from '@core/device/outside-address';
import { isContactAddress, isOwnPage } from './addresses';
import { createDispatcher } from './dispatcher';
import type { ShellHost, HostWindow, WindowOptions } from './host/shell-host';
import { handleZoomKeys } from './zoom';

const ON_TOP_MS = 300;
/**
 * Used for two separate waits: from the click on "Logout" to the main window's reload, and from
 * the reset page's load to the closing of its window.
 */
const LOG_OUT_MS = 1000;
const VIDEO_PLAYER = ['*://*.youtube.com/*', '*://*.youtube-nocookie.com/*'];

export interface ShellBrand {
  appName: string;
  appNameLower: string;
  domain: string;
}

/** The desktop program: its windows, tray and updates. */
export class Shell {
  constructor(
    private readonly host: ShellHost,
    private readonly brand: ShellBrand,
  ) {}

  /**
   * Call it once, before the host reports `ready`. The lock comes before the handlers, so a second
   * process quits without opening a window.
   */
  start(): void {
    const { host } = this;
    // The installer gives its shortcuts the same id, which keeps pinned taskbar entries working across updates.
    if (host.platform === 'win32') host.setApplicationId(this.brand.appName);
    if (!host.takeSingleInstanceLock()) return host.quit();

    host.onRequest(createDispatcher(host));
    // Raised in the process that holds the lock when the program is started again.
    host.on('secondStart', () => this.createWindow());
    host.on('allWindowsClosed', () => {
      if (host.platform !== 'darwin') host.quit();
    });
    host.on('ready', () => this.open());
  }

  /**
   * The first window in the host's list, so the next one takes over when it closes. The host must
   * leave hidden windows out, or the reset window could be taken for it.
   */
  private get mainWindow(): HostWindow | undefined {
    return this.host.windows().at(0);
  }

  private open(): void {
    const { host } = this;
    // The player refuses to play without a referrer, and local files send none.
    host.setRequestHeaders(VIDEO_PLAYER, { Referer: `https://${this.brand.domain}/` });
    this.createWindow();
    host.updater.check();
    host.updater.onDownloaded(() => void this.offerUpdate());
    this.createTray();
    // Registered only now, so that an activation before `ready` cannot open a window.
    host.on('activate', () => {
      if (!this.mainWindow) this.createWindow();
    });
  }

  private createWindow(): void {
    const window = this.openInterface(`${this.host.pagesUrl}index.html`);
    // This relies on the handler running for the first load only; if it ran for each load, its own
    // reload would set it off again without end.
    window.onceLoaded(() => {
      window.reload();
      window.maximise();
    });
  }

  private openInterface(address: string): HostWindow {
    const window = this.openPage(address, { shown: true, bridged: true, icon: this.brandImage('favicon.png') });
    handleZoomKeys(window, this.host);
    return window;
  }

  private createResetWindow(): void {
    const window = this.openPage(`${this.host.pagesUrl}reset.html`, { shown: false });
    // The wait starts at the load, which gives the page's script time to delete the stored
    // credentials before its window goes.
    window.onceLoaded(() => setTimeout(() => window.close(), LOG_OUT_MS));
  }

  /** Nothing but the application's own pages ever loads in one of its windows. */
  private openPage(address: string, options: Pick<WindowOptions, 'shown' | 'bridged' | 'icon'>): HostWindow {
    const { host } = this;
    const frame = { width: 800, height: 600, background: '#ffffff', title: this.brand.appName };
    const window = host.createWindow({ ...frame, ...options });
    // One of the application's own pages gets a new window with the same zoom keys and link rules.
    // A permitted outside address goes to the system, and the rest is dropped silently.
    window.onOpenRequest((target) => {
      if (isOwnPage(target, host.pagesUrl)) this.openInterface(target);
      else if (mayOpenOutside(target)) this.openExternal(target);
    });
    // The result says whether the navigation may go on in this window. A contact address is handed
    // to the system first.
    window.onBeforeNavigation((target) => {
      if (isContactAddress(target)) this.openExternal(target);
      return isOwnPage(target, host.pagesUrl);
    });
    // Loading comes last, so the handlers above already hold for the first page.
    window.load(address);
    return window;
  }

  private openExternal(address: string): void {
    this.host.openExternal(address).catch((error) => this.host.log('A link could not be opened.', error));
  }

  private async offerUpdate(): Promise<void> {
    const { appName } = this.brand;
    // Not awaited yet: the window is to hear of the update while the box is still open.
    const answer = this.host.showMessageBox({
      type: 'info',
      title: `${appName} Update`,
      message: `${appName} updated`,
      detail: `A new version has been downloaded. Restart ${appName} to apply the updates.`,
      buttons: ['Restart', 'Later'],
    });
    this.mainWindow?.notify('updateDownloaded');
    // 0 is the position of "Restart" in `buttons`, so reordering them changes what this installs.
    if ((await answer) === 0) this.host.updater.quitAndInstall();
  }

  private createTray(): void {
    const { appName } = this.brand;
    this.host.createTray({
      icon: this.brandImage('favicon-32x32.png'),
      tooltip: appName,
      menu: [
        { label: 'Logout', click: () => this.logOut() },
        { label: 'Reload', click: () => this.host.windows().forEach((window) => window.reload()) },
        { label: `Open ${appName}`, click: () => this.bringToFront() },
        { type: 'separator' },
        { label: 'Exit', click: () => this.host.quit() },
      ],
      onDoubleClick: () => this.bringToFront(),
    });
  }

  private logOut(): void {
    // Looked up at the click, so the delayed reload goes to the window that was the main one then.
    const window = this.mainWindow;
    this.createResetWindow();
    setTimeout(() => window?.reload(), LOG_OUT_MS);
  }

  /** Systems refuse a plain request for the focus; a moment on top of all other windows does it. */
  private bringToFront(): void {
    // Kept in a constant, so the timer takes the top position from the same window it was given
    // to, even if another has become the main one within 300 ms.
    const window = this.mainWindow;
    if (!window) return;
    window.maximise();
    window.setAlwaysOnTop(true);
    setTimeout(() => window.setAlwaysOnTop(false), ON_TOP_MS);
  }

  /**
   * For the brand "kemrith", "favicon.png" becomes "assets/images/brands/kemrith/favicon.png".
   */
  private brandImage(name: string): string {
    return `assets/images/brands/${this.brand.appNameLower}/${name}`;
  }
}
