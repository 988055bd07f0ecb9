import { PRESS_IGNORED } from '@core/device/double-tap-guard';
import type { BrowserContext, Locator, Page } from '@playwright/test';

type Action = (this: Locator, ...parameters: unknown[]) => Promise<void>;

const SINGLE_PRESSES = ['click', 'tap', 'check', 'uncheck', 'setChecked'] as const;

const ignoredPresses = new WeakMap<Page, number>();
let areLocatorsTaught = false;

/**
 * A journey is quicker than any hand, so the double-tap guard may take two of its steps for one double tap. A locator's
 * press that the guard has ignored is therefore made again, as a person would. `page.mouse`, `page.touchscreen` and the
 * second half of `dblclick` meet the guard as it is.
 */
export function pressDeliberately(context: BrowserContext): void {
  const watch = (page: Page) => {
    teachLocators(page);
    page.on('console', (message) => {
      if (message.text() === PRESS_IGNORED) ignoredPresses.set(page, (ignoredPresses.get(page) ?? 0) + 1);
    });
  };
  context.pages().forEach(watch);
  context.on('page', watch);
}

/** The next press stands alone, as after a scroll. Waiting would not do: a journey may have stopped the clock. */
export async function liftFinger(page: Page): Promise<void> {
  await page.evaluate(() => dispatchEvent(new PointerEvent('pointercancel')));
}

function teachLocators(page: Page): void {
  if (areLocatorsTaught) return;
  areLocatorsTaught = true;
  const actions = Object.getPrototypeOf(page.locator('html')) as Record<string, Action>;
  for (const name of SINGLE_PRESSES) actions[name] = repeatedIfIgnored(actions[name]);
  actions['dblclick'] = standingAlone(actions['dblclick']);
}

function repeatedIfIgnored(press: Action): Action {
  return async function (...parameters) {
    const before = ignoredPresses.get(this.page());
    const wasIgnored = () => ignoredPresses.get(this.page()) !== before;
    try {
      await press.apply(this, parameters);
    } catch (error) {
      // `check` notices by itself that nothing has happened.
      if (!wasIgnored()) throw error;
    }
    if (wasIgnored()) await standingAlone(press).apply(this, parameters);
  };
}

function standingAlone(press: Action): Action {
  return async function (...parameters) {
    await liftFinger(this.page());
    await press.apply(this, parameters);
  };
}
