import type { DesktopHost } from '@core/desktop/desktop-channel';

export const BLOCKING_REQUEST = 'blocking-request';
export const REQUEST = 'request';

export type NoticeListener = (event: unknown, text: string) => void;

/** The page's end of the host's message channel. */
export interface PageChannel {
  sendSync(channel: string, message: unknown): unknown;
  invoke(channel: string, message: unknown): Promise<unknown>;
  on(channel: string, listener: NoticeListener): unknown;
  off(channel: string, listener: NoticeListener): unknown;
}

/** The page may send requests and listen for notices. It never gets the channel itself, or its events. */
export function createBridge(channel: PageChannel, platform: string): DesktopHost {
  return {
    platform,
    sendSync: (request) => channel.sendSync(BLOCKING_REQUEST, request),
    send: (request) => channel.invoke(REQUEST, request),
    on(notice, handler) {
      const listener: NoticeListener = (_event, text) => handler(text);
      channel.on(notice, listener);
      return () => void channel.off(notice, listener);
    },
  };
}
