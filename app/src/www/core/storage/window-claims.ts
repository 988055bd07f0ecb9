type Unlock = () => void;

/** Long enough for a window that is busy drawing. One that the system has put to sleep does not answer. */
const ANSWER_MS = 500;

const HELD_BEFORE = 'heldBeforeReload';

const held = new Map<string, Promise<Unlock | undefined>>();
addEventListener('pagehide', () => sessionStorage.setItem(HELD_BEFORE, [...held.keys()].join()));

/** Whether this window worked on it before it was loaded anew. */
export function wasHeldHere(name: string): boolean {
  return !!sessionStorage.getItem(HELD_BEFORE)?.includes(name);
}

export function isHeldHere(name: string): boolean {
  return held.has(name);
}

/** Takes over what a dead window may have left, until it is released or this one dies. False when another window has it. */
export async function claim(name: string): Promise<boolean> {
  const request = held.get(name) ?? (navigator.locks ? lock(name) : askOtherWindows(name));
  held.set(name, request);
  if (await request) return true;
  held.delete(name);
  return false;
}

/** Keeps other windows from taking over what this one works on. Nothing is asked, so the work can begin at once. */
export async function hold(name: string): Promise<void> {
  if (navigator.locks) await claim(name);
  else if (!held.has(name)) held.set(name, Promise.resolve(refuseOthers(channelFor(name))));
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
  const channel = channelFor(name);
  const own = Math.random();
  const isTaken = await new Promise<boolean>((resolve) => {
    channel.onmessage = ({ data: { asks, refuses } }: MessageEvent<Message>) => {
      if (asks && own < asks) channel.postMessage({ refuses: asks });
      else if (asks || refuses === own) resolve(true);
    };
    channel.postMessage({ asks: own });
    // In two halves, so that a window that has frozen meanwhile still hears its answers.
    setTimeout(() => setTimeout(() => resolve(false), ANSWER_MS / 2), ANSWER_MS / 2);
  });
  if (!isTaken) return refuseOthers(channel);
  channel.close();
  return undefined;
}

function refuseOthers(channel: BroadcastChannel): Unlock {
  channel.onmessage = ({ data: { asks } }: MessageEvent<Message>) => asks && channel.postMessage({ refuses: asks });
  return () => channel.close();
}

function channelFor(name: string): BroadcastChannel {
  return new BroadcastChannel(`claim/${name}`);
}
