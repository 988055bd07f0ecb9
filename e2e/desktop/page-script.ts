// Stands in for the preload script: the real bridge, over a channel that a plain browser can offer.
import { DESKTOP_HOST_GLOBAL } from '@core/desktop/desktop-channel';
import { createBridge, type NoticeListener, type PageChannel } from '@desktop/host/bridge';
import { NOTICE_EVENT, OPEN_WINDOW, SHELL_URL } from './test-channel';

/** A synchronous request holds the page exactly as a blocking message to the shell does. */
function sendSync(channel: string, message: unknown): unknown {
  const request = new XMLHttpRequest();
  request.open('POST', `${SHELL_URL}${channel}?ngsw-bypass`, false);
  request.send(JSON.stringify({ message }));
  return JSON.parse(request.responseText);
}

const subscriptions = new Map<NoticeListener, string>();
const channel: PageChannel = {
  sendSync,
  invoke: (name, message) => Promise.resolve().then(() => sendSync(name, message)),
  on: (notice, listener) => subscriptions.set(listener, notice),
  off: (_notice, listener) => subscriptions.delete(listener),
};

addEventListener(NOTICE_EVENT, (event) => {
  const { detail } = event as CustomEvent<string>;
  for (const [listener, notice] of subscriptions) if (notice === detail) listener(event, detail);
});

// Every frame gets the bridge, so that the shell's own check of the sender is what gets tested.
Object.assign(window, { [DESKTOP_HOST_GLOBAL]: createBridge(channel, 'linux') });

window.open = (address) => {
  sendSync(OPEN_WINDOW, address ? new URL(address, document.baseURI).href : 'about:blank');
  return null;
};

addEventListener('click', (event) => {
  const link = event.target instanceof Element ? event.target.closest<HTMLAnchorElement>('a[target$=blank]') : null;
  if (!link || event.defaultPrevented) return;
  event.preventDefault();
  window.open(link.href);
});
