/** Lets the browser paint and take input. Unlike a timer, a message is not held back in a hidden tab. */
export function nextTask(): Promise<unknown> {
  const { port1, port2 } = new MessageChannel();
  return new Promise((resolve) => {
    port1.onmessage = resolve;
    port2.postMessage(null);
  }).finally(() => port1.close());
}

/** The rows, `size` at a time, with a turn for the screen in between: for work that would freeze it in one go. */
export async function* inSlices<Row>(rows: readonly Row[], size: number): AsyncGenerator<Row[]> {
  for (let start = 0; start < rows.length; start += size) {
    if (start > 0) await nextTask();
    yield rows.slice(start, start + size);
  }
}
