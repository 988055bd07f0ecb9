/** What the interface and the desktop shell agree on. The shell imports this file too. */

/** The global under which the shell's preload script offers its `DesktopHost`. */
export const DESKTOP_HOST_GLOBAL = 'desktopHost';

export type RelayMethod = 'GET' | 'POST' | 'PUT' | 'DELETE';

/** Payloads are plain JSON data: copy an entity with `getObjectCopy` before sending it. */
export type DesktopRequest =
  | {
      name: 'print';
      payload: [
        printerName: string,
        printLines: object[],
        printerInterface: number,
        extraData: { poundMode?: number } | null,
        printerType: number,
      ];
    }
  | { name: 'openDrawer'; payload: [printerName: string, printerInterface: number] }
  | { name: 'openExternal'; payload: string }
  | { name: 'setKiosk'; payload: boolean }
  | { name: 'reloadWindows' | 'installUpdate'; payload: '' }
  | { name: 'restart'; payload?: undefined }
  | { name: RelayMethod; payload: [url: string, body: string, headersJson: string] };

export interface SystemPrinter {
  name: string;
  displayName: string;
}

/** A failure is a text that begins with "Error"; a list holds the printers to choose from when one is missing. */
export type DesktopReply = true | null | string | SystemPrinter[];

export type DesktopNotice = 'updateDownloaded';

/** A handler that fails in the shell answers with a description of the failure; nothing throws. */
export interface DesktopChannel {
  /** Holds the interface's thread until the shell has answered. */
  sendSync(request: DesktopRequest): unknown;
  send(request: DesktopRequest): Promise<unknown>;
  /** Returns the function that stops the listening. */
  on(notice: DesktopNotice, handler: (text: string) => void): () => void;
}

export interface DesktopHost extends DesktopChannel {
  readonly platform?: string;
}
