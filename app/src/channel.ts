/** What the interface and the desktop shell say to each other. Both sides import this file, so it imports nothing. */

export type RelayMethod = 'GET' | 'POST' | 'PUT' | 'DELETE';

/** The payload of each request. Payloads are plain JSON data. */
export interface DesktopPayloads extends Record<RelayMethod, [url: string, body: string, headersJson: string]> {
  print: [printerName: string, lines: object[], printerInterface: number, extraData: unknown, printerType: number];
  openDrawer: [printerName: string, printerInterface: number];
  openUrl: string;
  kiosk: boolean;
  reload: '';
  installUpdate: '';
  restart: undefined;
}

export type DesktopRequestName = keyof DesktopPayloads;

export interface DesktopRequest<Name extends DesktopRequestName = DesktopRequestName> {
  name: Name;
  payload: DesktopPayloads[Name];
}

export interface SystemPrinter {
  name: string;
  displayName: string;
}

/** A failure is a text that begins with "Error"; a list holds the printers to choose from when one is missing. */
export type DesktopReply = true | null | string | SystemPrinter[];

/** What the shell sends to a page: its own notices, and the replies to non-blocking requests. */
export interface ShellMessages {
  notice: 'updateDownloaded';
  reply: DesktopReply;
}

/** The only way out of a desktop window. The page finds it as `window[BRIDGE_NAME]`. */
export interface ShellBridge {
  /** "darwin", "win32" or "linux". */
  readonly platform: string;
  /** Holds the page until the shell answers. With `blocking: false` it gives null, and a "reply" message follows. */
  send(request: DesktopRequest, options?: { blocking: boolean }): DesktopReply;
  /** Returns the function that stops listening. */
  listen<Kind extends keyof ShellMessages>(kind: Kind, handler: (message: ShellMessages[Kind]) => void): () => void;
}

export const BRIDGE_NAME = 'desktopShell';
