const held = new Map<string, Promise<(() => void) | undefined>>();

/**
 * Marks something on this device as this window's, until it is released or the window dies. False when another window
 * has it. A page served over plain HTTP has no Web Locks, and takes itself for the only window.
 */
export async function claim(name: string): Promise<boolean> {
  if (!navigator.locks) return true;
  const request = held.get(name) ?? lock(name);
  held.set(name, request);
  if (await request) return true;
  held.delete(name);
  return false;
}

export function release(name: string): void {
  void held.get(name)?.then((unlock) => unlock?.());
  held.delete(name);
}

function lock(name: string): Promise<(() => void) | undefined> {
  return new Promise((resolve, reject) => {
    const keep = (granted: Lock | null) =>
      granted ? new Promise<void>((unlock) => resolve(unlock)) : resolve(undefined);
    navigator.locks.request(`claim/${name}`, { ifAvailable: true }, keep).catch(reject);
  });
}
