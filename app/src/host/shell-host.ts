import type { DesktopNotice, DesktopReply, SystemPrinter } from '@core/desktop/desktop-channel';

export interface WindowOptions {
  width: number;
  height: number;
  shown: boolean;
  framed?: boolean;
  background?: string;
  title?: string;
  /** Relative to the application folder. */
  icon?: string;
  /** Loads the bridge before the page's own scripts. */
  bridged?: boolean;
}

export interface KeyPress {
  key: string;
  control: boolean;
  command: boolean;
}

/** Always isolated from the host, and without a menu. Once it is closed, its commands do nothing. */
export interface HostWindow {
  load(address: string): void;
  onceLoaded(handler: () => void): void;
  reload(): void;
  maximise(): void;
  setAlwaysOnTop(on: boolean): void;
  setKiosk(on: boolean): void;
  close(): void;
  notify(notice: DesktopNotice): void;
  getZoomLevel(): number;
  setZoomLevel(level: number): void;
  /** The handler swallows the key by returning true. */
  onKey(handler: (press: KeyPress) => boolean): void;
  onZoomChanged(handler: (direction: string) => void): void;
  /** A page never gets a window of its own making: the shell opens the address, or does not. */
  onOpenRequest(handler: (address: string) => void): void;
  /** The handler allows the top frame to leave for the address by returning true. */
  onBeforeNavigation(handler: (address: string) => boolean): void;
  listPrinters(): Promise<SystemPrinter[]>;
}

export interface Sender {
  address: string;
  isTopFrame: boolean;
}

/** Answers blocking and non-blocking requests alike, and never rejects. */
export type RequestHandler = (request: unknown, sender: Sender) => Promise<DesktopReply>;

export interface MessageBox {
  type: 'info';
  title: string;
  message: string;
  detail: string;
  buttons: string[];
}

export type TrayEntry = { label: string; click: () => void } | { type: 'separator' };

export interface TrayOptions {
  /** Relative to the application folder. */
  icon: string;
  tooltip: string;
  menu: TrayEntry[];
  onDoubleClick: () => void;
}

export interface Updater {
  /** A failure goes to the updater's own log. */
  check(): void;
  onDownloaded(handler: () => void): void;
  quitAndInstall(): void;
}

export type HostEvent = 'ready' | 'secondStart' | 'allWindowsClosed' | 'activate';

/** Everything that the shell needs of the machine it runs on. */
export interface ShellHost {
  readonly platform: string;
  /** The address of the folder that holds the application's pages, with its closing slash. */
  readonly pagesUrl: string;
  readonly updater: Updater;

  setApplicationId(id: string): void;
  takeSingleInstanceLock(): boolean;
  on(event: HostEvent, handler: () => void): void;
  quit(): void;
  /** Schedules a new start and exits at once. */
  relaunch(): void;

  createWindow(options: WindowOptions): HostWindow;
  /** Oldest first, without the hidden ones. */
  windows(): HostWindow[];
  onRequest(handler: RequestHandler): void;
  setRequestHeaders(addressPatterns: string[], headers: Record<string, string>): void;

  openExternal(address: string): Promise<void>;
  /** Gives the index of the chosen button. */
  showMessageBox(box: MessageBox): Promise<number>;
  createTray(options: TrayOptions): void;
  /** Hands raw bytes to one of the system's printer queues. */
  spool(queue: string, bytes: Uint8Array, timeoutMs: number): Promise<void>;
  log(message: string, detail?: unknown): void;
}
