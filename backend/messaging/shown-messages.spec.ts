/*
 * Checks what `messageSent` hands to the printing function: the words and links of an ordinary
 * mail, and the time taken by long, repetitive ones.
 */
import { expect, it } from 'vitest';
import { useBackend } from '../testing/test-backend';
import { messageSent, showMessages } from './shown-messages';

const backend = useBackend();

async function printed(Copy: string): Promise<string> {
  let text = '';
  showMessages((shown) => (text = shown));
  const context = await backend.context();
  // Printing waits for a commit, so the call needs a transaction around it; `text` is filled by
  // the time that returns.
  context.db.transaction(() => messageSent(context, { Recipient: 'ann@example.com', Subject: 'Ready', Copy }));
  showMessages(undefined);
  return text;
}

it('prints the words and links of a mail', async () => {
  const mail = `<html><title>Ready</title><style>p { color: red }</style>
    <p>Dear   <b>Ann</b> &amp; Bo,</p><div>Your order is ready.<br/>Pay <a class="b" href="https://x.example/1">here</a></div></html>`;
  expect(await printed(mail)).toBe(
    'To ann@example.com: Ready\nDear Ann & Bo,\nYour order is ready.\nPay here: https://x.example/1',
  );
});

it.each(['<style>', '<a href="', '<', '<b></b>', ' ', '&a'])(
  'prints a mail full of %j in little time',
  async (piece) => {
    const start = performance.now();
    // The piece is repeated up to about 200,000 characters. The closing tag at the end makes
    // `readable` take the copy for HTML and run `textOf` on it.
    await printed(`${piece.repeat(200_000 / piece.length)}</p>`);
    expect(performance.now() - start).toBeLessThan(5000);
  },
);
