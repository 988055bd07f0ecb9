/*
 * Presses controls that put something else in their own place, and checks that an impatient second
 * press does no harm there. Each entry of a table leads up to one such press and says what a
 * single press should give; one shared test touches twice and checks that result both before and
 * after the second touch. Two further journeys cover the keyboard after a part payment, and a
 * quick cashier whose presses must all count. That last one uses its own way of finding the first
 * moment at which a control can be pressed.
 */
import { PRESS_IGNORED } from '@core/device/double-tap-guard';
import type { TestCompany } from '@backend/testing/controls-client';
import type { CompanyOptions } from '@backend/testing/controls-types';
import type { Locator, Page } from '@playwright/test';
import { expect, test } from '../../fixtures';
import { CloseRegisterPage } from '../../pages/close-register';
import { Shell } from '../../pages/shell';
import type { Till } from '../../pages/till';
import { TransactionDialog } from '../../pages/transaction-dialog';
import { books } from '../checkout/sales';
import { addOrder, ALICE } from '../saved-transaction/fixtures';
import { PHONE, type Spot, spotOn, touch } from './thumb';

/**
 * Touch is on here as well, so the desk layout can be pressed with a finger too.
 */
const DESK = { viewport: { width: 1280, height: 800 }, hasTouch: true };
/** Whoever sees nothing happen presses again, and often just as it does. */
const IMPATIENT_MS = 900;
/** By then a second press has begun its work. */
const BEGUN_MS = 300;
/**
 * The height in pixels from the top of the screen to which the terminal's button is scrolled, so
 * that the second press falls where the button for cancelling comes up.
 */
const CANCEL_PAYMENT_AT = 510;

interface Place {
  page: Page;
  backend: TestCompany;
  till: Till;
}

/** A press that puts something else in its own place, where a second one would do harm. */
interface Press {
  /**
   * It becomes the title of a describe block around a test with a fixed name, so two entries may
   * not share one: Playwright rejects duplicate titles in a file.
   */
  name: string;
  /** Default a phone. */
  view?: typeof DESK;
  company?: CompanyOptions;
  /** Goes as far as the press, and gives what is pressed. */
  begin: (place: Place) => Promise<Locator>;
  /** Where it is pressed, as parts of its width and height. Default the middle. */
  at?: Spot;
  /** What one press leads to. */
  expectOnce: (place: Place) => Promise<void>;
}

async function toPayPage({ page, till }: Place, item: string, customer?: string): Promise<void> {
  if (customer) await till.cart.chooseCustomer(customer);
  await till.grid.pick(item);
  const toCart = page.getByRole('button', { name: 'Show the cart' });
  // Only a layout that has this button needs the step; where the button is not visible, the sale
  // goes straight on to paying. The look does not wait, so it has to come after the item was
  // picked.
  if (await toCart.isVisible()) await toCart.click();
  await till.cart.pay();
}

async function openOrder({ page, backend }: Place, order: Parameters<typeof addOrder>[1]): Promise<TransactionDialog> {
  await addOrder(backend, order);
  const dialog = new TransactionDialog(page);
  await dialog.open(ALICE);
  return dialog;
}

/** Scrolls until the control stands at this height. */
async function bringTo(control: Locator, height: number): Promise<void> {
  await control.evaluate((element, height) => {
    const { top, bottom } = element.getBoundingClientRect();
    let frame = element.parentElement;
    // Climbs to the nearest ancestor whose content is taller than its box, which is taken to be
    // the one that scrolls. If there is none, nothing moves.
    while (frame && frame.scrollHeight <= frame.clientHeight) frame = frame.parentElement;
    // Scrolling down moves the control up by the same distance. With its middle at 600 and a
    // wanted height of 510, the frame scrolls by 90. Near either end of the content the scroll
    // stops short.
    frame?.scrollBy(0, (top + bottom) / 2 - height);
  }, height);
}

/**
 * Kept apart from the list because the Enter test further down goes through the same steps.
 */
const PART_PAYMENT: Press = {
  name: '"Cash" for a part',
  async begin(place) {
    await toPayPage(place, 'Jacket');
    await place.till.pay.amount.fill('5');
    return place.till.pay.method('Cash');
  },
  async expectOnce({ backend, till }) {
    // The jacket costs 16.00, so 11.00 is left after 5. No sale is stored yet, and a second press
    // that counted would pay the rest and store one.
    await expect(till.pay.amount).toHaveValue('11.00');
    expect(await books(backend)).toEqual([]);
  },
};

const PRESSES: Press[] = [
  PART_PAYMENT,
  {
    name: '"Card" for a part of an order',
    async begin(place) {
      const dialog = await openOrder(place, {});
      await dialog.choose('Pay');
      await place.till.settlement.amount.fill('5');
      return place.till.settlement.method('Card');
    },
    async expectOnce({ backend, till }) {
      // The order must still hold no payment after the part was entered. A second press that
      // counted would pay what is still due.
      await expect(till.settlement.due).toHaveText('$14.50');
      expect(await books(backend)).toMatchObject([{ paid: [] }]);
    },
  },
  {
    name: '"Mark collected"',
    at: { x: 0.5, y: 0.8 },
    async begin(place) {
      const lines = [{ item: 'Shirt' }];
      // The order is ready but is paid on collection, so marking it collected asks for the money
      // first.
      const dialog = await openOrder(place, { lines, state: 'ready', payOnCollection: true });
      await dialog.root.getByRole('button', { name: 'Collect Shirt', exact: true }).click();
      return place.page.getByRole('menuitem', { name: 'Mark collected' });
    },
    async expectOnce({ backend, till }) {
      await expect(till.settlement.due).toHaveText('$6.50');
      expect(await books(backend)).toMatchObject([{ paid: [] }]);
    },
  },
  {
    name: '"Pay"',
    // What comes up there lies between two buttons.
    at: { x: 0.5, y: 0.8 },
    async begin({ page, till }) {
      await till.cart.chooseCustomer(ALICE);
      await till.grid.pick('Shirt');
      await page.getByRole('button', { name: 'Show the cart' }).click();
      return till.cart.payButton;
    },
    async expectOnce({ backend, till }) {
      await expect(till.pay.amount).toHaveValue('6.50');
      expect(await books(backend)).toEqual([]);
    },
  },
  {
    name: '"Close register"',
    async begin({ page, backend }) {
      await backend.addOrder({ lines: [{ item: 'Shirt' }], state: 'paid' });
      await new Shell(page).visit('tools/closeregister');
      return new CloseRegisterPage(page).closeButton;
    },
    async expectOnce({ page, backend }) {
      // Only the requests that create a closure count; others to the same path are left out.
      const closures = async () => (await backend.calls('RegisterClosures')).filter(({ method }) => method === 'POST');
      await expect.poll(closures).toHaveLength(1);
      await expect(new CloseRegisterPage(page).closeButton).toBeEnabled();
      // A second press that got through could send another closure or open a dialog, and both are
      // ruled out.
      await expect(page.getByRole('dialog')).toHaveCount(0);
    },
  },
  {
    name: '"On account"',
    view: DESK,
    async begin(place) {
      await toPayPage(place, 'Shirt', ALICE);
      return place.till.pay.button('On account');
    },
    async expectOnce({ page, till }) {
      await expect(till.summary.title).toBeVisible();
      await expect(page.getByRole('dialog')).toHaveCount(0);
    },
  },
  {
    name: '"Mark all done!"',
    view: DESK,
    async begin(place) {
      const dialog = await openOrder(place, { state: 'paid' });
      await dialog.root.getByRole('button', { name: 'Transaction actions' }).click();
      return place.page.getByRole('menuitem', { name: 'Mark all done!' });
    },
    async expectOnce({ page }) {
      // One press only brings up this button. Had the second reached it, the step would have been
      // confirmed without anyone choosing to.
      await expect(page.getByRole('button', { name: 'Mark done', exact: true })).toBeVisible();
    },
  },
  {
    name: '"Finish" with change to give',
    async begin(place) {
      await toPayPage(place, 'Shirt');
      // Cash of 50 for a shirt at 6.50 leaves change of 43.50, and the dialog that says so must
      // outlast the second press.
      await place.till.pay.cash(50);
      return place.page.getByRole('button', { name: 'Finish' });
    },
    async expectOnce({ page }) {
      await expect(page.getByRole('dialog').filter({ hasText: 'Total change due: $43.50' })).toBeVisible();
    },
  },
  {
    name: '"Pay terminal"',
    company: { cardMethods: true },
    async begin(place) {
      // The terminal is told to stay in progress, so the payment neither succeeds nor fails while
      // the second press lands. It has to be told before the payment starts.
      await place.backend.scriptTerminal({ outcome: 'inProgress' });
      await toPayPage(place, 'Shirt');
      const method = place.till.pay.method('Pay terminal');
      await bringTo(method, CANCEL_PAYMENT_AT);
      return method;
    },
    async expectOnce({ page }) {
      await expect(page.getByRole('button', { name: 'Cancel payment' })).toBeEnabled();
    },
  },
];

for (const { name, view = PHONE, company, begin, at, expectOnce } of PRESSES) {
  test.describe(name, () => {
    // Spreading an absent company gives an empty object, so an entry without options runs with
    // none.
    test.use({ ...view, company: { ...company } });

    test('pressed again, does not act on what it has brought up', async ({ page, backend, signIn, till }) => {
      await signIn();
      const place = { page, backend, till };
      const control = await begin(place);
      const again = await touch(control, await spotOn(control, at));
      // Waits until the first press has had its effect. The second touch would otherwise land on
      // the old control and prove nothing.
      await expectOnce(place);
      await again(IMPATIENT_MS);
      // The result already holds at this point, so checking it at once would pass before a harmful
      // press had shown its effect.
      await page.waitForTimeout(BEGUN_MS);
      await expectOnce(place);
    });
  });
}

test('after a part payment an Enter pays nothing, and digits are the next amount', async ({
  page,
  backend,
  signIn,
  till,
}) => {
  await signIn();
  const place = { page, backend, till };
  // Pressing a key on a locator focuses the control first, so this Enter works the Cash button
  // from the keyboard.
  await (await PART_PAYMENT.begin(place)).press('Enter');
  await PART_PAYMENT.expectOnce(place);
  // This Enter goes to whatever has the focus after the part payment, and must not pay the rest.
  await page.keyboard.press('Enter');
  await PART_PAYMENT.expectOnce(place);

  // No field is chosen first. The digit must reach the amount and replace the 11.00 in it, not be
  // added to its end.
  await page.keyboard.type('6', { delay: 100 });
  await expect(till.pay.amount).toHaveValue('6');
});

for (const [device, view] of Object.entries({ phone: PHONE, desk: DESK })) {
  test.describe(`on a ${device}`, () => {
    test.use(view);

    test('a cashier who presses each thing as soon as it shows loses no press', async ({
      page,
      backend,
      signIn,
      pinPad,
      shell,
      till,
    }) => {
      let lost = 0;
      // Counts each press that the guard has turned away; the comparison gives 1 for its message
      // and 0 for any other.
      page.on('console', (message) => (lost += Number(message.text() === PRESS_IGNORED)));
      const press = async (control: Locator) => {
        // The function is sent to the page as source text, so it may use nothing from this file.
        const { x, y } = await control.evaluate(whenInReach);
        // The raw touchscreen and mouse press at once. Playwright's own tap and click on a locator
        // would first wait for it to stand still, and that delay would hide lost presses.
        await (device === 'phone' ? page.touchscreen.tap(x, y) : page.mouse.click(x, y));
      };
      const button = (name: string | RegExp) => page.getByRole('button', { name }).first();
      const sell = async (items: string[], pay: Locator) => {
        for (const item of items) await press(till.grid.tile(item));
        if (device === 'phone') await press(button('Show the cart'));
        await press(till.cart.payButton);
        await press(pay);
        await press(button('Finish'));
        // The sale is over only when the tiles are back, so the next one does not start on the
        // page that is closing.
        await till.grid.tile('Shirt').waitFor();
      };
      await signIn();
      await sell(['Shirt', 'Shirt', 'Trousers'], till.pay.method('Cash'));
      await sell(['Jacket', 'Skirt'], till.pay.method('Card'));

      await press(button('Calendar'));
      await press(page.getByRole('menuitem', { name: 'Transactions due' }));
      for (let weeks = 0; weeks < 5; weeks++) await press(button('Next week'));
      await press(page.locator('calendars').getByRole('button', { name: 'Back' }));

      await press(button('Switch user'));
      for (const key of [...backend.users.owner.pin, 'OK'])
        await press(pinPad.root.getByRole('button', { name: key, exact: true }));
      await shell.waitUntilOpen();

      expect(lost).toBe(0);
      // Two shirts at 6.50 and trousers at 12.00 make 25; a jacket at 16.00 and a skirt at 12.50
      // make 28.50. A lost or doubled tap on a tile would change these sums.
      expect(await books(backend)).toMatchObject([{ paid: [25] }, { paid: [28.5] }]);
    });
  });
}

/** Its middle, in the first frame in which a press there would reach it. */
function whenInReach(control: Element): Promise<{ x: number; y: number }> {
  return new Promise((resolve) => {
    const look = () => {
      const { x, y, width, height } = control.getBoundingClientRect();
      const middle = { x: x + width / 2, y: y + height / 2 };
      const isOff = control.matches(':disabled, [aria-disabled=true]');
      // The topmost element at the middle may be the control or something inside it, such as an
      // icon. If something covers the control, or its middle lies outside the viewport, the look
      // is repeated on the next frame. Nothing scrolls it into view, so a control below the edge
      // would be waited for until the test times out.
      if (!isOff && control.contains(document.elementFromPoint(middle.x, middle.y))) resolve(middle);
      else requestAnimationFrame(look);
    };
    look();
  });
}
