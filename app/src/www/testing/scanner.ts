export interface KeySender {
  send(
    command: 'Input.dispatchKeyEvent',
    key: { type: 'keyDown' | 'keyUp'; key: string; text?: string; timestamp: number },
  ): Promise<unknown>;
}

/** Types the code into whatever has the focus, 5 ms a key, however busy the machine is. */
export async function scan(browser: KeySender, code: string): Promise<void> {
  let timestamp = Date.now() / 1000;
  for (const key of [...code, 'Enter']) {
    const text = key === 'Enter' ? '\r' : key;
    await browser.send('Input.dispatchKeyEvent', { type: 'keyDown', key, text, timestamp: (timestamp += 0.005) });
    await browser.send('Input.dispatchKeyEvent', { type: 'keyUp', key, timestamp });
  }
}
