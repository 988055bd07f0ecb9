import { setTimeout as delay } from 'node:timers/promises';
import type { BrowserContext, Locator, Page } from '@playwright/test';

type Action = (this: Locator, ...parameters: unknown[]) => Promise<void>;

const PRESSES = [
  'click',
  'tap',
  'check',
  'uncheck',
  'setChecked',
  'dblclick',
  'hover',
  'fill',
  'setInputFiles',
] as const;
/** Until then the page may still show what the last step has changed. */
const DRAWN_AFTER_MS = 20;

let areLocatorsTaught = false;

/**
 * A journey is quicker than any hand: it would press what the page is about to draw anew, and the double-tap guard may
 * take two of its steps for one double tap. Every press of a locator therefore stands alone. `page.mouse`,
 * `page.touchscreen` and the second half of `dblclick` meet the guard as it is.
 */
export function pressDeliberately(context: BrowserContext): void {
  context.pages().forEach(teachLocators);
  context.on('page', teachLocators);
}

/** The next press stands alone, as after a scroll. Waiting would not do: a journey may have stopped the clock. */
export async function liftFinger(page: Page): Promise<void> {
  await page.evaluate(() => dispatchEvent(new PointerEvent('pointercancel')));
}

function teachLocators(page: Page): void {
  if (areLocatorsTaught) return;
  areLocatorsTaught = true;
  const actions = Object.getPrototypeOf(page.locator('html')) as Record<string, Action>;
  for (const name of PRESSES) actions[name] = standingAlone(actions[name]);
}

function standingAlone(press: Action): Action {
  return async function (...parameters) {
    await delay(DRAWN_AFTER_MS);
    // A page that is just giving way to the next one takes its last press along.
    await liftFinger(this.page()).catch(() => undefined);
    await press.apply(this, parameters);
  };
}
