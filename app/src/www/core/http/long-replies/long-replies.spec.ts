/*
 * Checks that a long reply read in pieces gives the same value as JSON.parse on the whole text.
 * The first tests run the scanner and the reader alone, handing the marks of each chunk from one
 * to the other. The last two go through the interceptor, first with a fake worker that replays
 * prepared messages, then against the test back-end.
 */
import { HttpClient, HttpContext, HttpEventType, provideHttpClient, withInterceptors } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { setUpDevice } from '@www/testing/test-session';
import * as fc from 'fast-check';
import { firstValueFrom, toArray } from 'rxjs';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { IS_LONG, longReplies } from './long-replies';
import { ReplyReader } from './reply-reader';
import { ReplyScanner } from './reply-scanner';
import type { WorkerMessage } from './reply-worker';

function readInPieces(text: string, size: number): unknown {
  const bytes = new TextEncoder().encode(text);
  // A threshold of half a chunk lets even these short texts be cut between rows, which the default
  // of 48 kB would not do.
  const scanner = new ReplyScanner(size / 2);
  const reader = new ReplyReader();
  for (let at = 0; at < bytes.length; at += size) {
    const chunk = bytes.subarray(at, at + size);
    reader.read(chunk, scanner.scan(chunk));
  }
  return reader.end();
}

describe('a reply in pieces', () => {
  // Binary strings bring quotes, backslashes and characters of several bytes, so a cut may fall
  // inside an escape or a character.
  const value = fc.jsonValue({ maxDepth: 3, stringUnit: 'binary' });
  const reply = fc.oneof(value, fc.array(value), fc.dictionary(fc.string(), fc.oneof(value, fc.array(value))));

  it('is what JSON.parse gives, wherever it is cut', async () => {
    await fc.assert(
      fc.property(reply, fc.integer({ min: 1, max: 40 }), fc.constantFrom(0, 1), (sent, pieceSize, indent) => {
        const text = JSON.stringify(sent, null, indent);
        // Compared with the parsed text and not with `sent`, because JSON.stringify writes -0 as
        // 0.
        expect(readInPieces(text, pieceSize)).toEqual(JSON.parse(text));
      }),
      { numRuns: 300, seed: 1 },
    );
  });

  it('is null when it is empty, and refused when it is broken', () => {
    expect(readInPieces('', 1)).toBeNull();
    // In the last text the scanner takes the brace for the end of the list, so the row 1 still
    // parses; what fails is the frame left over, `{"a":[0}`.
    for (const text of ['[{"a":1},{"a":', '[1,,2]', '{"a":[1}']) expect(() => readInPieces(text, 5)).toThrow();
  });
});

it('has a worker fetch it, and tells of each piece', async () => {
  await setUpDevice({}, [provideHttpClient(withInterceptors([longReplies]))]);
  const scanner = new ReplyScanner();
  // Far below 48 kB, so the comma after the first row gets no mark, and both rows are parsed
  // together at the closing bracket.
  const pieces = ['{"Collection":[{"Id":1},', '{"Id":2}]}'].map((text) => new TextEncoder().encode(text));
  const messages: WorkerMessage[] = [
    ...pieces.map((chunk) => ({ kind: 'chunk' as const, chunk, marks: scanner.scan(chunk) })),
    { kind: 'answered', status: 200, statusText: 'OK' },
  ];
  class FetchingWorker {
    onmessage?: (event: { data: WorkerMessage }) => void;
    terminate = vi.fn();
    postMessage(): void {
      for (const data of messages) this.onmessage?.({ data });
    }
  }
  vi.stubGlobal('Worker', FetchingWorker);
  onTestFinished(() => void vi.unstubAllGlobals());

  const options = { context: new HttpContext().set(IS_LONG, true), observe: 'events' } as const;
  const events = await firstValueFrom(TestBed.inject(HttpClient).get('/list', options).pipe(toArray()));
  // No `Sent` event comes first, as the interceptor does not call `next` here.
  expect(events).toMatchObject([
    { type: HttpEventType.DownloadProgress },
    { type: HttpEventType.DownloadProgress },
    { body: { Collection: [{ Id: 1 }, { Id: 2 }] } },
  ]);
});

it('has the page fetch it where no worker loads, as here, and tells of a refusal', async () => {
  const { backend } = await setUpDevice({}, [provideHttpClient(withInterceptors([longReplies]))]);
  const token = await backend.token();
  const call = (url: string, isLong: boolean) =>
    firstValueFrom(
      TestBed.inject(HttpClient).post(
        `${backend.host}/proxy/route`,
        { url, method: 'GET' },
        { headers: { Authorization: `Bearer ${token}` }, context: new HttpContext().set(IS_LONG, isLong) },
      ),
    );

  const contacts = await call('/Contacts/GetAll?revision=0', true);
  expect(contacts).toEqual(await call('/Contacts/GetAll?revision=0', false));
  // Two empty lists would be equal as well, so at least one row must be there.
  expect(contacts).toMatchObject({ Collection: expect.arrayContaining([expect.anything()]) as unknown });
  await expect(call('/Nowhere', true)).rejects.toMatchObject({ status: 404 });
});
