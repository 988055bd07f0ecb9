/*
 * Sends requests to the dispatcher as a window would and checks the reply, what the recording host
 * noted and what reached the test printer. Printing and relaying use real local connections, so
 * the tests cover the whole way from the payload to the bytes or the HTTP request. Each test
 * starts with a new host and printer, and each request with a new dispatcher, so no state passes
 * between tests.
 */
import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { createDispatcher } from './dispatcher';
import { PrinterListener } from './testing/printer-listener';
import { RecordingHost } from './testing/recording-host';

/**
 * Wants some text after the colon, so a failure without an explanation does not pass.
 */
const FAILURE = /^Error: \S/;
/**
 * The route after the # is no part of the path, so it has no bearing on whether the page is an own
 * one.
 */
const OWN_PAGE = { address: 'file:///opt/Till%20App/www/index.html#/app/transact/cart', isTopFrame: true };
const FRONT = { name: 'front_queue', displayName: 'Front counter' };
const CUT = [{ CutLine: true }];

let host: RecordingHost;
let printer: PrinterListener;

/**
 * Reads `host` at the time of the call, since it is replaced before each test. A payload that is
 * left out arrives as undefined.
 */
const ask = (name: string, payload?: unknown, sender = OWN_PAGE) => createDispatcher(host)({ name, payload }, sender);

beforeEach(async () => {
  host = new RecordingHost();
  printer = await PrinterListener.start();
});

afterEach(async () => {
  // Belongs here and not in the test that fakes the timers, so that they are restored even if that
  // test fails halfway.
  vi.useRealTimers();
  await printer.switchOff();
});

describe('printing', () => {
  it.each([0, 1, 2, 3])('prints and opens the drawer on printer interface %i', async (printerInterface) => {
    host.installPrinter(FRONT, printer);
    // Interface 0 takes the display name and 1 the system name. For 2 and 3 the list has no entry,
    // so the network address is used.
    const name = [FRONT.displayName, FRONT.name][printerInterface] ?? printer.address;

    expect(await ask('print', [name, [{ Init: true }, { Text: '£' }], printerInterface, { poundMode: 1 }, 1])).toBe(
      true,
    );
    expect(await ask('openDrawer', [name, printerInterface])).toBe(true);
    // Polled because the listener may note a job only after the reply has come. Printing and
    // opening the drawer arrive as two jobs.
    await expect
      .poll(printer.hexJobs)
      .toEqual(['1B 40 1B 32 1B 33 17 1B 32 1B 61 00 1D 21 00 1B 4D 00 1B 52 00 1B 2D 00 9C', '1B 70 30 0A 0A']);
  });

  it('sends an empty job for no lines', async () => {
    expect(await ask('print', [printer.address, [], 2, null, 0])).toBe(true);
    await expect.poll(printer.hexJobs).toEqual(['']);
  });

  it("answers an unknown display name with the system's printers, through a window that it closes", async () => {
    expect(await ask('print', ['Gone', CUT, 0, null, 0])).toEqual([]);
    host.installPrinter(FRONT, printer);
    // The printer is installed now, but interface 0 looks for display names, so its system name is
    // still unknown and the reply offers the list.
    expect(await ask('openDrawer', [FRONT.name, 0])).toEqual([FRONT]);

    expect(printer.jobs).toEqual([]);
    expect(host.createdWindows).toMatchObject(Array(2).fill({ options: { shown: false }, isClosed: true }));
  });

  it('answers with a failure when the printer is off, unknown, unnamed or never listed', async () => {
    await printer.switchOff();
    expect(await ask('print', [printer.address, CUT, 2, null, 0])).toMatch(FAILURE);
    // Unlike on interface 0, an unknown name here gives a failure and no list to choose from.
    expect(await ask('print', ['Gone', CUT, 1, null, 0])).toMatch(FAILURE);
    expect(await ask('openDrawer', [null, 2])).toMatch(FAILURE);

    // Faked only from here on, because the requests above go over real connections.
    vi.useFakeTimers();
    host.listPrinters = () => new Promise(() => undefined);
    // Kept as a promise: the list of printers never comes, so awaiting the reply before moving the
    // clock would hang.
    const reply = ask('print', ['Front', CUT, 0, null, 0]);
    await vi.advanceTimersByTimeAsync(5000);
    expect(await reply).toMatch(FAILURE);
  });
});

describe('the relay', () => {
  async function relayed(method: string, body: string, headers?: object[]) {
    // Port 0 lets the system choose a free port, which is known once the server is listening.
    const server = createServer().listen(0, '127.0.0.1');
    onTestFinished(() => void server.close());
    await once(server, 'listening');
    const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/hook?a=1`;

    expect(await ask(method, [address, body, headers ? JSON.stringify(headers) : ''])).toBe(true);
    // The server is listened to only after the reply, and answers later still. This works because
    // the dispatcher replies without waiting for the relayed request.
    const [request, response] = (await once(server, 'request')) as [IncomingMessage, ServerResponse];
    const received = { method: request.method, url: request.url, headers: request.headers, body: await text(request) };
    response.end();
    return received;
  }

  it.each(['GET', 'POST', 'PUT', 'DELETE'])('sends a body with %s, as JSON by default', async (method) => {
    const sent = { method, url: '/hook?a=1', body: '{"name":"Zoë"}', headers: { 'content-type': 'application/json' } };
    expect(await relayed(method, sent.body)).toMatchObject(sent);
  });

  // X-Key and x-key count as one name, so 'new' replaces 'old'. The given content type likewise
  // replaces the JSON default.
  it("keeps the template's content type and the last header of a name", async () => {
    const { headers } = await relayed('POST', 'a', [
      { Key: 'content-type', Value: 'text/plain' },
      { Key: 'X-Key', Value: 'old' },
      { Key: 'x-key', Value: 'new' },
    ]);
    expect(headers).toMatchObject({ 'content-type': 'text/plain', 'x-key': 'new' });
  });

  it('sets no content type without a body', async () => {
    expect((await relayed('POST', '')).headers).not.toHaveProperty('content-type');
  });

  it('only logs a refused connection', async () => {
    // Leaves an address where nothing listens any more. The page still gets true, and only the log
    // shows the failure. The printer is switched off again after the test, so that call must bear
    // repeating.
    await printer.switchOff();
    expect(await ask('GET', [`http://${printer.address}/`, '', ''])).toBe(true);
    await expect.poll(() => host.logged).toEqual(['A relayed request failed.']);
  });
});

describe('the other requests', () => {
  it('sets kiosk mode on the main window, reloads all, installs and restarts', async () => {
    // The window created first is the main one. Kiosk mode must reach it alone, while reloading
    // reaches both.
    const [main, second] = [1, 2].map(() => host.createWindow({ width: 1, height: 1, shown: true }));
    const replies = [await ask('setKiosk', false), await ask('setKiosk', true), await ask('reloadWindows', '')];
    await ask('installUpdate', '');
    await ask('restart');

    expect(replies).toEqual([true, true, true]);
    expect([main.commands, second.commands]).toEqual([['kiosk false', 'kiosk true', 'reload'], ['reload']]);
    expect(host.commands).toEqual(['install update', 'relaunch']);
  });

  it('opens web, e-mail and phone links, and says when the system cannot', async () => {
    const links = ['http://a.example/', 'https://a.example/b?c', 'mailto:a@b.example', 'tel:+123'];
    for (const link of links) expect(await ask('openExternal', link)).toBeNull();
    expect(host.openedLinks).toEqual(links);

    // Replaces the method on this test's host only.
    host.openExternal = () => Promise.reject(new Error('No browser'));
    expect(await ask('openExternal', links[0])).toBe('Error: No browser');
  });
});

describe('refusals', () => {
  it('answers a request without content', async () => {
    expect(await createDispatcher(host)(undefined, OWN_PAGE)).toBe('Error, no arguments');
  });

  // 'constructor' exists on every plain object and must still not be found as a request. Kiosk
  // mode fails because no window was created. Bad addresses and headers must be refused before the
  // relay starts, since later failures are only logged.
  it.each([
    ['constructor', ''],
    ['setKiosk', true],
    ['print', ['Front', 'no list', 2, null, 0]],
    ['print', ['Front', [{ Font: 'large' }], 2, null, 0]],
    ['openDrawer', 'Front'],
    ['openExternal', 'file:///bin/sh'],
    ['openExternal', '\\\\server\\share\\run.exe'],
    ['openExternal', 'ms-msdt:/id'],
    ['GET', ['no address', '', '']],
    ['GET', ['file:///etc/passwd', '', '']],
    ['POST', ['http://127.0.0.1:9/', '', 'not JSON']],
    ['POST', ['http://127.0.0.1:9/', '', '[{"Key":"A","Value":"b\\r\\nC: d"}]']],
  ])('answers %s with %j by a failure', async (name, payload) => {
    expect(await ask(name, payload)).toMatch(FAILURE);
    expect(host.openedLinks).toEqual([]);
  });

  // Each sender misses in one way: an embedded frame, no address, another scheme, host or folder,
  // a folder whose name merely begins alike, or a way out through '..', plain or encoded.
  it.each([
    { ...OWN_PAGE, isTopFrame: false },
    ...[
      '',
      'https://connect.example/opt/Till%20App/www/index.html',
      'file:///home/me/Downloads/page.html',
      'file://server/opt/Till%20App/www/index.html',
      'file:///opt/Till%20App/www-other/index.html',
      'file:///opt/Till%20App/www/../../page.html',
      'file:///opt/Till%20App/www/..%2F..%2Fpage.html',
      'file:///opt/Till%20App/www/..%5Cpage.html',
    ].map((address) => ({ address, isTopFrame: true })),
  ])('does nothing for the sender %j', async (sender) => {
    // Restart needs no payload, so only the sender can be the reason for the failure.
    expect(await ask('restart', undefined, sender)).toMatch(FAILURE);
    expect(host.commands).toEqual([]);
  });
});
