/** Starts a run of actions and waits for its end. Answers what `start` did: whether the transaction needs saving. */
export async function untilDone(start: (onDone: () => void) => boolean): Promise<boolean> {
  let needsSave = false;
  await new Promise<void>((onDone) => {
    needsSave = start(onDone);
  });
  return needsSave;
}
