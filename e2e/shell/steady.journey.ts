/*
 * Checks that the controls on a screen keep their places when the connection drops and returns.
 * SCREENS names each screen with its device and the steps that lead to it, and the loop at the end
 * makes one test of every entry. A test opens the screen, records the places once they are steady,
 * and compares them offline and again online. The helpers that open screens build on each other:
 * the summary goes through the pay page, and that through the item grid.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '../fixtures';
import type { Shell } from '../pages/shell';
import type { Till } from '../pages/till';

interface Counter {
  page: Page;
  shell: Shell;
  till: Till;
}

interface Screen {
  /**
   * Also the key into VIEWS, so a new kind of device needs a size there.
   */
  on: 'phone' | 'till';
  open: (counter: Counter) => Promise<unknown>;
}

const VIEWS = { phone: { width: 375, height: 740 }, till: { width: 1280, height: 800 } };

const grid = async ({ till }: Counter) => {
  await till.cart.chooseCustomer('Alice Morgan');
  await till.grid.pick('Shirt');
};
const payPage = async (counter: Counter) => {
  await grid(counter);
  // At the phone's width the cart has to be shown first, as its pay button is out of reach behind
  // the grid.
  if (counter.page.viewportSize()?.width === VIEWS.phone.width)
    await counter.page.getByRole('button', { name: 'Show the cart' }).click();
  await counter.till.cart.pay();
  await counter.till.pay.amount.waitFor();
};
const summary = async (counter: Counter) => {
  await payPage(counter);
  await counter.till.pay.cash();
  await counter.till.summary.title.waitFor();
};

/** Every screen that stays when the line drops. */
const SCREENS: Record<string, Screen> = {
  'the item grid': { on: 'till', open: grid },
  "a phone's item grid": { on: 'phone', open: grid },
  "a phone's main menu": {
    on: 'phone',
    open: ({ shell }) => shell.toolbar.getByRole('button', { name: 'Menu', exact: true }).click(),
  },
  "a phone's store menu": { on: 'phone', open: ({ shell }) => shell.choose() },
  "a customer's editor": {
    on: 'till',
    open: async ({ page, till }) => {
      await till.cart.chooseCustomer('Alice Morgan');
      await till.cart.customerMenu('Edit Alice Morgan');
      await page.getByRole('combobox', { name: 'Contact type' }).waitFor();
    },
  },
  'the pay page': { on: 'till', open: payPage },
  "a phone's pay page": { on: 'phone', open: payPage },
  'the pay page of a delivery': {
    on: 'phone',
    open: async (counter) => {
      await counter.till.cart.saleMenu('Transaction type', 'Pickup & Delivery');
      await payPage(counter);
    },
  },
  'the summary': { on: 'till', open: summary },
  "a phone's summary": { on: 'phone', open: summary },
};

/** Where each thing that can be tapped stands, but for toasts, which come and go. */
function places(page: Page): Promise<string[]> {
  // The callback runs inside the browser and cannot use variables of this module. It returns plain
  // strings, which can be passed back and compared.
  return page.evaluate(() =>
    [...document.querySelectorAll<HTMLElement>('button, a, input, textarea, [role=combobox]')]
      .filter(
        (control) =>
          control.checkVisibility({ visibilityProperty: true }) && !control.closest('mat-snack-bar-container'),
      )
      .map((control) => {
        const { x, y, width, height } = control.getBoundingClientRect();
        const name = control.ariaLabel ?? control.innerText.replaceAll('\n', ' ');
        // Rounded to whole pixels, so that a shift of a fraction does not count. A button "Pay" at
        // 10.4, 20.6 with a size of 100 by 40 becomes: button "Pay" at 10,21,100,40.
        return `${control.localName} "${name}" at ${[x, y, width, height].map(Math.round).join()}`;
      }),
  );
}

/** Once they stand still. */
async function settled(page: Page): Promise<string[]> {
  // The old list is turned into text before the new one is assigned within the same comparison.
  // Starting from an empty list, a page with controls needs at least two equal readings, half a
  // second apart.
  let last: string[] = [];
  await expect
    .poll(async () => JSON.stringify(last) === JSON.stringify((last = await places(page))), { intervals: [500] })
    .toBe(true);
  return last;
}

test.use({ company: { stores: 2, cardMethods: true } });

for (const [name, { on, open }] of Object.entries(SCREENS)) {
  test(`on ${name}, nothing moves when the line drops and returns`, async ({ page, backend, signIn, shell, till }) => {
    await page.setViewportSize(VIEWS[on]);
    await backend.patch('Registers', 'Front counter', { AllocationOnPayPage: true, ShowSetDueOnCalendar: true });
    await signIn();
    await open({ page, shell, till });
    const before = await settled(page);

    await backend.goDown();
    await expect(shell.offlineBanner).toBeVisible();
    // Lists what is new or has moved. From A and B to A alone yields nothing, so a control may
    // vanish while offline, but the last check wants the full list back in the same order.
    const moved = (await settled(page)).filter((place) => !before.includes(place));
    expect(moved).toEqual([]);

    await backend.comeBack();
    await expect(shell.offlineBanner).toBeHidden();
    expect(await settled(page)).toEqual(before);
  });
}
