import { HttpClient, HttpContext, provideHttpClient, withInterceptors } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { setUpDevice } from '@www/testing/test-session';
import * as fc from 'fast-check';
import { firstValueFrom } from 'rxjs';
import { describe, expect, it } from 'vitest';
import { IS_LONG, longReplies } from './long-replies';
import { ReplyReader } from './reply-reader';
import { ReplyScanner } from './reply-scanner';

function readInPieces(text: string, size: number): unknown {
  const bytes = new TextEncoder().encode(text);
  const scanner = new ReplyScanner(size / 2);
  const reader = new ReplyReader();
  for (let at = 0; at < bytes.length; at += size) {
    const chunk = bytes.subarray(at, at + size);
    reader.read(chunk, scanner.scan(chunk));
  }
  return reader.end();
}

describe('a reply in pieces', () => {
  const value = fc.jsonValue({ maxDepth: 3, stringUnit: 'binary' });
  const reply = fc.oneof(value, fc.array(value), fc.dictionary(fc.string(), fc.oneof(value, fc.array(value))));

  it('is what JSON.parse gives, wherever it is cut', async () => {
    await fc.assert(
      fc.property(reply, fc.integer({ min: 1, max: 40 }), fc.constantFrom(0, 1), (sent, pieceSize, indent) => {
        const text = JSON.stringify(sent, null, indent);
        expect(readInPieces(text, pieceSize)).toEqual(JSON.parse(text));
      }),
      { numRuns: 300, seed: 1 },
    );
  });

  it('is null when it is empty, and refused when it is broken', () => {
    expect(readInPieces('', 1)).toBeNull();
    for (const text of ['[{"a":1},{"a":', '[1,,2]', '{"a":[1}']) expect(() => readInPieces(text, 5)).toThrow();
  });
});

it('fetches through a worker what the page would fetch itself, and tells of a refusal', async () => {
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
  expect(contacts).toMatchObject({ Collection: expect.arrayContaining([expect.anything()]) as unknown });
  await expect(call('/Nowhere', true)).rejects.toMatchObject({ status: 404 });
});
