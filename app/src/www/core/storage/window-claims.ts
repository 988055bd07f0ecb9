type Unlock = () => void;

/** Long enough for a window that is busy drawing. One that the system has put to sleep does not answer. */
const ANSWER_MS = 200;

const held = new Map<string, Promise<Unlock | undefined>>();

/** Marks something on this device as this window's, until it is released or the window dies. False when another window has it. */
export async function claim(name: string): Promise<boolean> {
  const request = held.get(name) ?? (navigator.locks ? lock(name) : askOtherWindows(name));
  held.set(name, request);
  if (await request) return true;
  held.delete(name);
  return false;
}

export function release(name: string): void {
  void held.get(name)?.then((unlock) => unlock?.());
  held.delete(name);
}

function lock(name: string): Promise<Unlock | undefined> {
  return new Promise((resolve, reject) => {
    const keep = (granted: Lock | null) =>
      granted ? new Promise<void>((unlock) => resolve(unlock)) : resolve(undefined);
    navigator.locks.request(`claim/${name}`, { ifAvailable: true }, keep).catch(reject);
  });
}

interface Message {
  asks?: number;
  refuses?: number;
}

/** A page served over plain HTTP has no Web Locks. Of windows that ask at the same moment, the smallest number gets it. */
export async function askOtherWindows(name: string): Promise<Unlock | undefined> {
  const channel = new BroadcastChannel(`claim/${name}`);
  const own = Math.random();
  let isOwner = false;
  const isTaken = await new Promise<boolean>((resolve) => {
    channel.onmessage = ({ data: { asks, refuses } }: MessageEvent<Message>) => {
      if (refuses === own) resolve(true);
      if (asks === undefined) return;
      if (isOwner || own < asks) channel.postMessage({ refuses: asks });
      else resolve(true);
    };
    channel.postMessage({ asks: own });
    setTimeout(() => {
      isOwner = true;
      resolve(false);
    }, ANSWER_MS);
  });
  if (!isTaken) return () => channel.close();
  channel.close();
  return undefined;
}
