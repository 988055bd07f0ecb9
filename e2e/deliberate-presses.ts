import { setTimeout as delay } from 'node:timers/promises';
import { type BrowserContext, expect, type Locator, type Page } from '@playwright/test';

type Action = (this: Locator, ...parameters: unknown[]) => Promise<void>;
type Fill = Locator['fill'];

const PRESSES = [
  'click',
  'tap',
  'press',
  'check',
  'uncheck',
  'setChecked',
  'dblclick',
  'hover',
  'setInputFiles',
] as const;
declare global {
  interface Document {
    /** The field that a journey has typed into last. */
    typedInto?: Element;
  }
}

/** Whoever is quicker is a scanner. */
const KEY_MS = 65;
/** Nobody types more than this: it is pasted. */
const TYPED_LENGTH = 60;
/** Until then the page may still show what the last step has changed. */
const DRAWN_AFTER_MS = 20;

let areLocatorsTaught = false;
/** What was pressed last on each page. */
const pressed = new WeakMap<Page, string>();

/**
 * A journey presses as quickly as a program does, and the double-tap guard has to let it. Only whoever presses the same
 * button again looks up first. Text is typed at a person's pace.
 * @param options `types`: whether `fill` takes as long as a person does, which no measured time may include
 */
export function pressDeliberately(context: BrowserContext, options = { types: true }): void {
  const teach = (page: Page) => teachLocators(page, options);
  context.pages().forEach(teach);
  context.on('page', teach);
}

/** The next press stands alone, as after a scroll. Waiting would not do: a journey may have stopped the clock. */
export async function liftFinger(page: Page): Promise<void> {
  await page.evaluate(() => dispatchEvent(new PointerEvent('pointercancel')));
}

function teachLocators(page: Page, { types }: { types: boolean }): void {
  if (areLocatorsTaught) return;
  areLocatorsTaught = true;
  const actions = Object.getPrototypeOf(page.locator('html')) as Record<string, Action>;
  for (const name of PRESSES) actions[name] = quick(actions[name], { byKey: name === 'press' });
  if (types) actions['fill'] = typed(actions['fill']) as Action;
}

/**
 * Text goes where the focus is, key by key, as a person's does. Only text fields are emptied first, and a field that is
 * corrected at once: what is typed into a number field has to replace what stood there.
 */
function typed(set: Fill): Fill {
  return async function (this: Locator, text, options) {
    const field = await this.evaluate(
      (element) => {
        const { type = '', value } = element as Partial<HTMLInputElement>;
        const isCorrected = element === document.activeElement && element === document.typedInto;
        document.typedInto = element;
        return {
          isNative: /^(date|time|datetime-local|month|week|color|range)$/.test(type),
          isNumber: element.role === 'spinbutton' || type === 'number',
          isEmpty: !value,
          isCorrected,
        };
      },
      undefined,
      options,
    );
    if (field.isNative) return set.call(this, text, options);

    await expect(this).toBeEditable(options);
    // A menu that is just closing takes the focus back.
    await expect(this.page().locator('.mat-menu-panel-exit-animation')).toHaveCount(0);
    // Whoever types has seen the field. An empty one may lie under its label.
    await liftFinger(this.page());
    await this.click({ ...options, force: field.isEmpty });
    const { keyboard } = this.page();
    if (!field.isEmpty && (!field.isNumber || field.isCorrected)) await keyboard.press('ControlOrMeta+A');
    if (!text) await keyboard.press('Delete');
    else if (text.length > TYPED_LENGTH) await keyboard.insertText(text);
    else await keyboard.type(text, { delay: KEY_MS });
  };
}

function quick(press: Action, { byKey }: { byKey: boolean }): Action {
  return async function (...parameters) {
    await delay(DRAWN_AFTER_MS);
    const page = this.page();
    // By keyboard, people come to a control with Tab, and the guard starts afresh.
    const standsAlone = byKey || pressed.get(page) === String(this);
    pressed.set(page, String(this));
    // A page that is just giving way to the next one takes its last press along.
    if (standsAlone) await liftFinger(page).catch(() => undefined);
    await press.apply(this, parameters);
  };
}
