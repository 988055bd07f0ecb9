// Runs in the page, ahead of the application. Times are taken here, so that the driver's own delays never count.

const PATIENCE_MS = 60_000;

const freezes: { at: number; lasted: number }[] = [];
new PerformanceObserver((tasks) => {
  for (const task of tasks.getEntries()) freezes.push({ at: task.startTime, lasted: task.duration });
}).observe({ type: 'longtask' });

performance.setResourceTimingBufferSize(10_000);

const textOf = (selector: string) => document.querySelector(selector)?.textContent;

/** Gives the time at which the first frame that shows the change has been painted. */
function painted(hasChanged: () => boolean): Promise<number> {
  return new Promise((resolve, reject) => {
    const giveUpAt = performance.now() + PATIENCE_MS;
    // A new resize observer is called after every animation callback of the frame, so after Angular has rendered.
    const lookAtFrame = () => {
      const observer = new ResizeObserver(() => {
        observer.disconnect();
        if (hasChanged()) void scheduler.postTask(() => resolve(performance.now()), { priority: 'user-blocking' });
        else if (performance.now() > giveUpAt) reject(new Error('The page did not change.'));
        else requestAnimationFrame(lookAtFrame);
      });
      observer.observe(document.documentElement);
    };
    requestAnimationFrame(lookAtFrame);
  });
}

function changeOf(selector: string): Promise<number> {
  const before = textOf(selector);
  return painted(() => (textOf(selector) ?? before) !== before);
}

function nextEvent(type: string): Promise<number> {
  return new Promise((resolve) => addEventListener(type, (e) => resolve(e.timeStamp), { capture: true, once: true }));
}

let lap = Promise.resolve(NaN);

const probe = {
  /** Times from the next event of this type until the element has appeared, or shows another text. */
  startLap(eventType: string, selector: string): void {
    lap = Promise.all([nextEvent(eventType), changeOf(selector)]).then(([start, end]) => end - start);
  },

  lap: () => lap,

  /** Waits until a button with the text is on screen and enabled. */
  async press(selector: string, text: string): Promise<void> {
    const find = () =>
      [...document.querySelectorAll<HTMLButtonElement>(selector)].find(
        (button) => !button.disabled && button.textContent.includes(text),
      );
    await painted(() => !!find());
    find()?.click();
  },

  /** Presses the key as soon as it is painted, and gives the time since the navigation when the display shows it. */
  async firstKeyPress(key: string, display: string): Promise<number> {
    await painted(() => !!document.querySelector(key));
    const shown = changeOf(display);
    document.querySelector<HTMLElement>(key)?.click();
    return shown;
  },

  /** Gives the time since the navigation at which the element is on screen. */
  shown: (selector: string) => painted(() => !!document.querySelector(selector)),

  /** Once no dialog is in the way: enters the PIN, taps the tile, and gives the time since the navigation of its line. */
  async firstLine(pin: string, tile: string): Promise<number> {
    await painted(() => !document.querySelector('[role=dialog]'));
    for (const key of [...pin, 'OK']) await probe.press('pin-pad .keys button', key);
    await probe.press('button.tile', tile);
    return probe.shown('ul[aria-label=Lines] > li');
  },

  /** The scripts that the page had asked for by a time since the navigation. */
  scriptsBefore(time: number): string[] {
    const asked = performance.getEntriesByType('resource').filter(({ startTime }) => startTime < time);
    return [...new Set(asked.map(({ name }) => name).filter((address) => address.endsWith('.js')))];
  },

  /** The longest task of the main thread since a time of the wall clock. Those under 50 ms are not reported. */
  longestFreeze(since: number): number {
    const later = freezes.filter(({ at, lasted }) => performance.timeOrigin + at + lasted >= since);
    return Math.max(0, ...later.map(({ lasted }) => lasted));
  },

  /** Settles when nothing has held the main thread for this long. */
  async quiet(forMs: number): Promise<void> {
    let since: number;
    do {
      // Not `Date.now()`: when the machine's clock is put back, no task would ever lie before it.
      since = performance.timeOrigin + performance.now();
      await new Promise((resolve) => setTimeout(resolve, forMs));
      // Chromium may hold the call back for minutes, until something is drawn.
      await new Promise((resolve) => requestIdleCallback(resolve, { timeout: forMs }));
    } while (probe.longestFreeze(since));
  },
};

declare global {
  interface Window {
    probe: typeof probe;
  }
}
window.probe = probe;

export {};
