/*
 * Stands in for the operating system in tests of the shell. Calls from the shell end up in public
 * lists and fields, while the handlers it registers wait on one internal emitter until a test
 * raises their event. Windows are recording objects too, and stay listed after they close.
 * Printing is the exception to mere recording: spooled bytes really travel over TCP to a listener.
 */
import type { SystemPrinter } from '@core/desktop/desktop-channel';
import { EventEmitter } from 'node:events';
import type { HostEvent, MessageBox, RequestHandler, ShellHost, TrayOptions, WindowOptions } from '../host/shell-host';
import { sendOverTcp } from '../printing/tcp';
import type { PrinterListener } from './printer-listener';
import { RecordingWindow } from './recording-window';

/** A machine that notes what the shell asks of it, and lets a test play the user, the system and the updater. */
export class RecordingHost implements ShellHost {
  platform = 'linux';
  /**
   * Set it to false before the shell starts to play a second process, which is refused the lock.
   */
  isFirstInstance = true;

  /** What happened to the process: "quit", "relaunch", "install update" and the like. */
  readonly commands: string[] = [];
  /**
   * In order of creation, with hidden and closed windows included; `windows` gives the shell's
   * narrower view.
   */
  readonly createdWindows: RecordingWindow[] = [];
  readonly openedLinks: string[] = [];
  /**
   * Calling `choose` with a button's label answers the box, which stays open until then.
   */
  readonly messageBoxes: (MessageBox & { choose(button: string): void })[] = [];
  readonly logged: string[] = [];
  tray?: TrayOptions;
  headerRule?: { addressPatterns: string[]; headers: Record<string, string> };
  answer?: RequestHandler;

  /**
   * Carries the updater's event beside the host's own, so `raise` serves both.
   */
  readonly #events = new EventEmitter();
  readonly #queues = new Map<string, { displayName: string; printer: PrinterListener }>();

  readonly updater = {
    check: () => this.commands.push('check for updates'),
    onDownloaded: (handler: () => void) => this.#events.on('updateDownloaded', handler),
    quitAndInstall: () => this.commands.push('install update'),
  };

  constructor(readonly pagesUrl = 'file:///opt/Till%20App/www/') {}

  /**
   * Handlers run before this returns, in the order they were registered. Without a handler,
   * nothing happens.
   */
  raise(event: HostEvent | 'updateDownloaded'): void {
    this.#events.emit(event);
  }

  /** Adds a queue to the system's printers. What is spooled to it arrives at the listener. */
  installPrinter({ name, displayName }: SystemPrinter, printer: PrinterListener): void {
    this.#queues.set(name, { displayName, printer });
  }

  clickTray(label: string): void {
    // Separators have no label and are filtered out first. A missing tray or label leads to the
    // error below, so a misspelt label cannot pass as a click.
    const entry = this.tray?.menu.filter((entry) => 'label' in entry).find((entry) => entry.label === label);
    if (!entry) throw new Error(`The tray has no entry "${label}".`);
    entry.click();
  }

  createWindow(options: WindowOptions): RecordingWindow {
    const window = this.makeWindow(options);
    this.createdWindows.push(window);
    return window;
  }

  /**
   * Apart from `createWindow`, so a subclass can supply another kind of window and still have it
   * listed.
   */
  protected makeWindow(options: WindowOptions): RecordingWindow {
    return new RecordingWindow(options, this.listPrinters);
  }

  /**
   * An arrow function, because it is handed to the windows and must keep its `this` there.
   */
  listPrinters = () => Promise.resolve([...this.#queues].map(([name, { displayName }]) => ({ name, displayName })));
  windows = () => this.createdWindows.filter((window) => window.options.shown && !window.isClosed);
  setApplicationId = (id: string) => this.commands.push(`application id ${id}`);
  takeSingleInstanceLock = () => this.isFirstInstance;
  on = (event: HostEvent, handler: () => void) => this.#events.on(event, handler);
  /**
   * Only noted: windows stay open and the caller runs on.
   */
  quit = () => this.commands.push('quit');
  relaunch = () => this.commands.push('relaunch');
  onRequest = (handler: RequestHandler) => (this.answer = handler);
  createTray = (tray: TrayOptions) => (this.tray = tray);
  /**
   * The error the shell passes along is not kept.
   */
  log = (message: string) => this.logged.push(message);

  setRequestHeaders(addressPatterns: string[], headers: Record<string, string>): void {
    this.headerRule = { addressPatterns, headers };
  }

  openExternal(address: string): Promise<void> {
    this.openedLinks.push(address);
    return Promise.resolve();
  }

  showMessageBox(box: MessageBox): Promise<number> {
    return new Promise((resolve) =>
      this.messageBoxes.push({ ...box, choose: (button) => resolve(box.buttons.indexOf(button)) }),
    );
  }

  /**
   * An unknown queue rejects the promise instead of throwing at the call.
   */
  async spool(name: string, bytes: Uint8Array, timeoutMs: number): Promise<void> {
    const queue = this.#queues.get(name);
    if (!queue) throw new Error(`There is no queue "${name}".`);
    await sendOverTcp(queue.printer.address, bytes, timeoutMs);
  }
}
