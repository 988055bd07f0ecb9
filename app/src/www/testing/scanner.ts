export interface KeySender {
  send(
    command: 'Input.dispatchKeyEvent',
    key: { type: 'keyDown' | 'keyUp'; key: string; text?: string; timestamp: number },
  ): Promise<unknown>;
}

/** Types into whatever has the focus, 5 ms a key, however busy the machine is. A line's end is Enter. */
export async function typeLikeScanner(browser: KeySender, codes: string): Promise<void> {
  let timestamp = Date.now() / 1000;
  for (const character of codes) {
    const [key, text] = character === '\n' ? ['Enter', '\r'] : [character, character];
    await browser.send('Input.dispatchKeyEvent', { type: 'keyDown', key, text, timestamp: (timestamp += 0.005) });
    await browser.send('Input.dispatchKeyEvent', { type: 'keyUp', key, timestamp });
  }
}
