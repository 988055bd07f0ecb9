/*
 * Drives the real shell from its page: the tests send requests through the page's bridge, open
 * links, click the tray or raise an event, then look at what the host recorded, what a printer or
 * server received, or what the page holds. A request blocks the page until the shell replies, and
 * a refusal comes back as a text that starts with "Error: ", not as a throw.
 */
import type { DesktopHost, DesktopRequest } from '@core/desktop/desktop-channel';
import type { Frame, Page } from '@playwright/test';
import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { expect, test } from './fixtures';

/** The page's global, for the functions below that run in it. */
declare const desktopHost: DesktopHost;

const FAILURE = /^Error: /;

/**
 * The request enters the page as JSON text and is parsed there, so it can hold only what JSON can
 * carry.
 */
function ask(from: Page | Frame, request: DesktopRequest): Promise<unknown> {
  return from.evaluate((json) => desktopHost.sendSync(JSON.parse(json) as DesktopRequest), JSON.stringify(request));
}

/** Stores a row under each of `added`, and gives all the keys of the session table. */
function sessionKeys(page: Page, added: number[] = []): Promise<IDBValidKey[]> {
  return page.evaluate(async (keys) => {
    const opening = indexedDB.open('LocalDb', 50);
    // Runs only when the browser has no database of this version yet; otherwise the table is used
    // as it stands.
    opening.onupgradeneeded = () =>
      opening.result.createObjectStore('Local', { keyPath: 'Key' }).createIndex('Value', 'Value');
    await new Promise((resolve) => (opening.onsuccess = resolve));
    const table = opening.result.transaction('Local', 'readwrite').objectStore('Local');
    for (const Key of keys) table.put({ Key, Value: '' });
    // Asked for after the puts and in the same transaction, so the new keys are among the result,
    // which is read once the transaction has completed.
    const reading = table.getAllKeys();
    await new Promise((resolve) => (table.transaction.oncomplete = resolve));
    // A connection left open could block a later upgrade or removal of the database.
    opening.result.close();
    return reading.result;
  }, added);
}

// A page that no guard leads away from, so that the interface itself navigates and stores nothing meanwhile.
test.beforeEach(async ({ page }) => {
  await page.goto('/no/such/page');
  await expect(page.getByRole('heading', { name: 'Page not found' })).toBeVisible();
});

test('the window prints, and is answered in time when the printer is off @main', async ({ page, printer }) => {
  const job: DesktopRequest = { name: 'print', payload: [printer.address, [{ CutLine: true }], 2, null, 0] };
  expect(await ask(page, job)).toBe(true);
  await expect.poll(printer.hexJobs).toEqual(['1B 40 1D 56 00']);

  await printer.switchOff();
  // The blocking call freezes the window, so a dead printer must give its failure within five
  // seconds. The kiosk request then shows that the bridge still answers.
  const sentAt = Date.now();
  expect(await ask(page, job)).toMatch(FAILURE);
  expect(Date.now() - sentAt).toBeLessThan(5000);
  expect(await page.evaluate(() => desktopHost.send({ name: 'setKiosk', payload: true }))).toBe(true);
});

test('a relayed request reaches a local server with its headers and body', async ({ page }) => {
  const server = createServer().listen(0, '127.0.0.1').unref();
  await once(server, 'listening');
  // Set up before the request is sent, because `once` misses an event that has already fired.
  const arrival = once(server, 'request') as Promise<[IncomingMessage, ServerResponse]>;
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/orders`;

  // The relay answers true while the server still holds its response, which ends only further
  // down, so it does not wait for that response.
  expect(await ask(page, { name: 'PUT', payload: [address, '{"id":7}', '[{"Key":"X-Key","Value":"k"}]'] })).toBe(true);

  const [request, response] = await arrival;
  expect([request.method, request.headers['x-key'], await text(request)]).toEqual(['PUT', 'k', '{"id":7}']);
  response.end();
  server.close();
});

test('a file link, a foreign page and a request from a frame are refused', async ({ page, desktop }) => {
  expect(await ask(page, { name: 'openExternal', payload: 'file:///bin/sh' })).toMatch(FAILURE);
  // Each call reaches the host synchronously, so the opened links can be compared at once, without
  // polling.
  await page.evaluate(() => ['file:///bin/sh', 'https://help.example/'].forEach((address) => window.open(address)));
  expect(desktop.openedLinks).toEqual(['https://help.example/']);

  await page.evaluate(() => document.body.insertAdjacentHTML('beforeend', '<iframe src="/reset.js"></iframe>'));
  await expect.poll(() => page.frames().at(-1)?.url()).toContain('reset.js');
  // Index 0 is the main frame and 1 the added one. Both have the bridge, so the refusal must come
  // from the shell's look at the sender.
  expect(await ask(page.frames()[1], { name: 'restart' })).toMatch(FAILURE);
  expect(desktop.commands).not.toContain('relaunch');

  await expect(page.goto('https://foreign.example/')).rejects.toThrow('ERR_ABORTED');
  await expect(page).toHaveURL('/no/such/page');
});

test('"Logout" in the tray removes the credentials and nothing else', async ({ page, desktop }) => {
  await sessionKeys(page, [...Array(20).keys()]);

  // Waiting starts before the click, or a quick reload could be over before anyone listens.
  const reloaded = page.waitForEvent('load');
  desktop.clickTray('Logout');
  await reloaded;

  // Keys 0 to 19 went in; 0, 1, 3, 5, 6, 12 and 18 are gone and the other thirteen stay.
  await expect.poll(() => sessionKeys(page)).toEqual([2, 4, 7, 8, 9, 10, 11, 13, 14, 15, 16, 17, 19]);
  await expect.poll(() => page.context().pages()).toEqual([page]);
});

test('a downloaded update shows the box and reaches the window', async ({ page, desktop }) => {
  // The handle refers to the live array in the page, so each poll below sees notices pushed after
  // this call returned.
  const notices = await page.evaluateHandle(() => {
    const received: string[] = [];
    desktopHost.on('updateDownloaded', (notice) => received.push(notice));
    return received;
  });

  desktop.raise('updateDownloaded');

  await expect.poll(() => notices.jsonValue()).toEqual(['updateDownloaded']);
  expect(desktop.messageBoxes).toMatchObject([{ title: 'Vendaro Update', buttons: ['Restart', 'Later'] }]);
});
