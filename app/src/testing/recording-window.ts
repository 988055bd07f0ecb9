/*
 * Takes the place of a real window in tests. Actions are written to a list in the order they come,
 * and each handler the shell registers is kept in a field that the test calls to play the event.
 * Nothing happens by itself: a load, for instance, finishes only when the test says so.
 */
import type { DesktopNotice, SystemPrinter } from '@core/desktop/desktop-channel';
import type { HostWindow, KeyPress, WindowOptions } from '../host/shell-host';

/** A window that shows nothing. It notes what the shell does to it, and lets a test raise its events. */
export class RecordingWindow implements HostWindow {
  readonly commands: string[] = [];
  /**
   * The host's `windows` leaves the window out once this is true.
   */
  isClosed = false;
  zoomLevel = 0;

  /**
   * These stay undefined until the shell registers a handler, hence the optional calls in tests.
   */
  finishLoad?: () => void;
  press?: (press: KeyPress) => boolean;
  changeZoom?: (direction: string) => void;
  requestWindow?: (address: string) => void;
  mayNavigate?: (address: string) => boolean;

  constructor(
    readonly options: WindowOptions,
    readonly listPrinters: () => Promise<SystemPrinter[]>,
  ) {}

  load(address: string) {
    this.commands.push(`load ${address}`);
  }

  reload() {
    this.commands.push('reload');
  }

  notify(notice: DesktopNotice) {
    this.commands.push(`notify ${notice}`);
  }

  close() {
    this.isClosed = true;
  }

  maximise = () => this.commands.push('maximise');
  setAlwaysOnTop = (on: boolean) => this.commands.push(`on top ${on}`);
  setKiosk = (on: boolean) => this.commands.push(`kiosk ${on}`);
  getZoomLevel = () => this.zoomLevel;
  /**
   * Takes any level unchecked, so a limit seen in a test comes from the zoom code.
   */
  setZoomLevel = (level: number) => (this.zoomLevel = level);

  /**
   * A later handler replaces the earlier one, and it runs as often as the test calls it, not just
   * once.
   */
  onceLoaded: HostWindow['onceLoaded'] = (handler) => (this.finishLoad = handler);
  onKey: HostWindow['onKey'] = (handler) => (this.press = handler);
  onZoomChanged: HostWindow['onZoomChanged'] = (handler) => (this.changeZoom = handler);
  onOpenRequest: HostWindow['onOpenRequest'] = (handler) => (this.requestWindow = handler);
  onBeforeNavigation: HostWindow['onBeforeNavigation'] = (handler) => (this.mayNavigate = handler);
}
