/*
 * Checks which addresses leave the application, and in what form. The desktop bridge is replaced
 * by a channel whose `sendSync` only records payloads in `opened`, so no outside program starts.
 * Clicks go through `handleClick`, while the last test calls `openUrl` directly and switches from
 * the desktop shell to the browser halfway.
 */
import { TestBed } from '@angular/core/testing';
import { environment } from '@www/environments/environment';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { DesktopBridge } from '../desktop/desktop-bridge';
import type { DesktopRequest } from '../desktop/desktop-channel';
import { LinkOpener } from './link-opener';

let opened: unknown[];

beforeEach(() => {
  opened = [];
  const channel = { sendSync: ({ payload }: DesktopRequest) => opened.push(payload) };
  TestBed.configureTestingModule({ providers: [{ provide: DesktopBridge, useValue: { channel } }] });
  environment.isDesktopApp = true;
});

afterEach(() => {
  environment.isDesktopApp = false;
  vi.restoreAllMocks();
});

/** Clicks a word inside a link, in a dialog that listens for the click as well. */
function click(href: string): void {
  const dialog = document.createElement('div');
  const link = dialog.appendChild(Object.assign(document.createElement('a'), { href, target: '_blank' }));
  // Both pass the same click on. The first handler prevents its default, so the second returns
  // early and one address is recorded, not two.
  for (const listener of [link, dialog]) {
    listener.addEventListener('click', (event) => TestBed.inject(LinkOpener).handleClick(event));
  }
  link.appendChild(document.createElement('b')).click();
}

// The scheme decides, not text elsewhere: `http` in a query or `https.exe` as a file name opens
// nothing. The file address loses `/C:` and keeps `#top`.
it.each([
  ['https://shop.example/a?b=1', ['https://shop.example/a?b=1']],
  ['mailto:ann@shop.example', ['mailto:ann@shop.example']],
  ['file:///C:/help/terms#top', [`${location.origin}/help/terms#top`]],
  ['ms-msdt:/id?http', []],
  ['smb://evil.example/https.exe', []],
])('a click on %s hands the desktop shell %j', (href, addresses) => {
  click(href);
  expect(opened).toEqual(addresses);
});

it('hands over no file and no script address', () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  const linkOpener = TestBed.inject(LinkOpener);
  // Only `handleClick` moves a file address to the web host. Passed straight to `openUrl`, it
  // keeps its scheme and is refused.
  linkOpener.openUrl('file:///C:/Windows/calc.exe');
  environment.isDesktopApp = false;
  linkOpener.openUrl('javascript:steal()');
  linkOpener.openUrl('/help');

  expect(opened).toEqual([]);
  expect(open.mock.calls).toEqual([[`${location.origin}/help`, '_blank', 'noopener']]);
});
