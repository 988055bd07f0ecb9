/*
 * Answers the requests that the interface sends to the desktop shell. A message passes the check
 * of its sender, then that of its envelope, and goes to the handler with its name, which parses
 * the payload before acting. Printing goes to a Printer that the handlers share, web requests to
 * the relay and the rest to the host. Errors thrown on the way are turned into a reply and logged.
 */
import { mayOpenOutside } from '@core/device/outside-address';
import { z } from 'zod';
import { isOwnPage } from './addresses';
import type { DesktopReply, DesktopRequest, RelayMethod } from '@core/desktop/desktop-channel';
import type { ShellHost, RequestHandler, Sender } from './host/shell-host';
import { jobLine } from './printing/job-line';
import { Printer } from './printing/printer';
import { relay } from './relay';

type Handler = (payload: unknown) => DesktopReply | Promise<DesktopReply>;

const text = z
  .string()
  .nullish()
  .transform((value) => value ?? '');
/**
 * Accepts 2 and "2" alike. A missing value or null becomes 0, and text that is no number is
 * refused.
 */
const choice = z.coerce.number().default(0);
/**
 * Malformed extra data falls back to mode 0, so it does not keep a receipt from printing.
 */
const extraData = z.object({ poundMode: choice }).catch({ poundMode: 0 });

const envelope = z.object({ name: z.string(), payload: z.unknown().optional() });
/**
 * Further entries are tolerated, as the interface also sends a printer type. The drawer's payload
 * has no such allowance.
 */
const printPayload = z.tuple([text, z.array(jobLine), choice, extraData.optional()], z.unknown());
const drawerPayload = z.tuple([text, choice]);
const relayPayload = z.tuple([z.string(), text, text]);

function createHandlers(host: ShellHost): Record<DesktopRequest['name'], Handler> {
  const printer = new Printer(host);
  // The page gets true once the relay has accepted the request. A later failure reaches only the
  // log, whereas an error thrown at once becomes the reply.
  const relayAs = (method: RelayMethod) => (payload: unknown) => {
    const [address, body, headersJson] = relayPayload.parse(payload);
    relay({ method, address, body, headersJson }, (error) => host.log('A relayed request failed.', error.message));
    return true as const;
  };

  return {
    print(payload) {
      const [printerName, lines, printerInterface, extra] = printPayload.parse(payload);
      return printer.print({ printerName, printerInterface }, lines, extra?.poundMode);
    },
    openDrawer(payload) {
      const [printerName, printerInterface] = drawerPayload.parse(payload);
      return printer.openDrawer({ printerName, printerInterface });
    },
    async openExternal(payload) {
      const address = z.string().parse(payload);
      if (!mayOpenOutside(address)) throw new Error('Only web, e-mail and phone addresses can be opened.');
      await host.openExternal(new URL(address).href);
      return null;
    },
    setKiosk(payload) {
      const mainWindow = host.windows().at(0);
      if (!mainWindow) throw new Error('There is no window.');
      mainWindow.setKiosk(z.boolean().parse(payload));
      return true;
    },
    reloadWindows() {
      for (const window of host.windows()) window.reload();
      return true;
    },
    installUpdate() {
      host.updater.quitAndInstall();
      return null;
    },
    restart() {
      host.relaunch();
      return null;
    },
    GET: relayAs('GET'),
    POST: relayAs('POST'),
    PUT: relayAs('PUT'),
    DELETE: relayAs('DELETE'),
  };
}

/**
 * The order matters: a SyntaxError is also an Error and would otherwise be quoted. An empty
 * message gives way to the error's name, so the reply has some text.
 */
function describe(error: unknown): string {
  if (error instanceof z.ZodError) return `The request is malformed. ${z.prettifyError(error)}`;
  // The parser quotes the text it stumbled over, and headers hold keys.
  if (error instanceof SyntaxError) return 'The headers are not JSON.';
  return error instanceof Error ? error.message || error.name : String(error);
}

/** The window is frozen until its request is answered, so every failure becomes a reply. */
export function createDispatcher(host: ShellHost): RequestHandler {
  // Built once, so all requests share one Printer. Unlike an object, a Map finds nothing under
  // inherited names such as 'constructor'.
  const handlers = new Map(Object.entries(createHandlers(host)));

  function carryOut(request: unknown, sender: Sender) {
    if (!sender.isTopFrame || !isOwnPage(sender.address, host.pagesUrl)) {
      throw new Error("Only the application's own pages may send requests.");
    }
    const { name, payload } = envelope.parse(request);
    const handler = handlers.get(name);
    if (!handler) throw new Error(`There is no request "${name}".`);
    return handler(payload);
  }

  return async function messageReceived(request, sender) {
    if (!request) return 'Error, no arguments';
    try {
      // Without this await, a handler's rejection would bypass the catch and the page would get no
      // reply text.
      return await carryOut(request, sender);
    } catch (error) {
      const failure = `Error: ${describe(error)}`;
      host.log('A request failed.', failure);
      return failure;
    }
  };
}
