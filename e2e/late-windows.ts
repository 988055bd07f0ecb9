import type { Page } from '@playwright/test';

/**
 * As Safari does: a window opens at a press, and from a short timer that was set there, but no longer once the back-end has
 * answered. Gives what is printed. To be called before the page is opened.
 */
export async function refuseLateWindows(page: Page): Promise<{ printed: () => Promise<string[]> }> {
  await page.addInitScript(() => {
    const [openWindow, startTimer] = [window.open.bind(window), window.setTimeout.bind(window)];
    const printed: string[] = [];
    let isPressed = false;
    const duringPress = (work: () => void) => {
      isPressed = true;
      work();
      queueMicrotask(() => startTimer(() => (isPressed = false)));
    };
    for (const press of ['click', 'keydown']) addEventListener(press, () => duringPress(() => undefined), true);
    window.setTimeout = ((work: () => void, delay = 0, ...rest: []) =>
      startTimer(isPressed && delay <= 1000 ? () => duringPress(work) : work, delay, ...rest)) as typeof setTimeout;
    window.open = (...request) => {
      const opened = isPressed ? openWindow(...request) : null;
      if (opened) opened.print = () => printed.push(opened.document.body.innerText);
      return opened;
    };
    Object.assign(window, { printed });
  });
  return { printed: () => page.evaluate(() => (window as unknown as { printed: string[] }).printed) };
}
