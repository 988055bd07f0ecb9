import { CloseRegisterPage } from '../pages/close-register';
import { CUSTOMERS } from './back-office';
import { type Cashier, ON_ACCOUNT, type Tender } from './cashier';

// Each job is begun here; `Cashier.carryOn` then takes the payments and answers the questions.

const GOODS = { layout: 'Shop', items: ['Lint roller', 'Garment bag', 'Cedar hanger', 'Wool wash'] };
const CLEANING = { layout: 'Dry cleaning', items: ['Shirt', 'Trousers', 'Blouse', 'Skirt'] };

export const WAYS_TO_PAY: Tender[][] = [
  [{ method: 'Cash' }],
  [{ method: 'Pay terminal' }],
  [{ method: ON_ACCOUNT }],
  [{ method: 'Store credit', amount: 2 }, { method: 'Countertop terminal' }],
  [{ method: 'Pay terminal', amount: 3 }, { method: 'Loyalty points' }],
  [{ method: 'Cash', amount: 100 }],
  [{ method: 'Countertop terminal', amount: 4 }, { method: 'Store credit' }],
  [{ method: 'Loyalty points', amount: 1 }, { method: 'Member card' }],
  [{ method: 'Pay terminal', amount: 2 }, { method: ON_ACCOUNT }],
];

const NEED_NO_CUSTOMER = ['Cash', 'Pay terminal', 'Countertop terminal'];

/** Gives whether the sale is work for the shop, which is then processed and collected. */
export async function ringUp(cashier: Cashier, tenders: Tender[]): Promise<{ isWork: boolean }> {
  const { random } = cashier;
  const { till } = cashier.window;
  const needsCustomer = tenders.some(({ method }) => !NEED_NO_CUSTOMER.includes(method));
  const isWork = tenders.some(({ method }) => method === ON_ACCOUNT) || random.chance(0.4);
  const { layout, items } = isWork ? CLEANING : GOODS;
  const customer = random.pick(CUSTOMERS);
  const basket = Array.from({ length: random.between(1, 3) }, () => random.pick(items));

  if (needsCustomer) await till.cart.chooseCustomer(customer);
  for (const item of basket) {
    if (!(await till.grid.tile(item).isVisible())) await till.grid.showLayout(layout);
    await till.grid.tile(item).click();
  }
  await till.cart.lines.first().waitFor();
  cashier.tenders = [...tenders];
  return { isWork };
}

export const FOLLOW_UPS = {
  process: { entry: 'Mark all done!', methods: [] },
  collect: { entry: 'Mark all collected!', methods: ['Cash', 'Pay terminal', 'Countertop terminal', 'Store credit'] },
  void: { entry: 'Void', methods: [] },
  return: { entry: 'Refund / Return', methods: ['Cash', 'Pay terminal', 'Store credit'] },
};

export type FollowUp = keyof typeof FOLLOW_UPS;

/** Finds an earlier sale by the number on its summary, and picks the action from its menu. */
export async function followUp(cashier: Cashier, kind: FollowUp, number: string): Promise<void> {
  const { window, random } = cashier;
  const { dialog, page, shell, till } = window;
  const { entry, methods } = FOLLOW_UPS[kind];
  cashier.tenders = methods.length ? [{ method: random.pick(methods) }] : [];
  if (kind === 'void') window.voiding = number;

  await shell.goTo(`transactionhistory/search/${number}`);
  await dialog.root.waitFor();
  await dialog.choose(entry);
  const question = page.locator('mat-dialog-container').filter({ hasNot: dialog.root });
  await (kind === 'return' ? till.cart.lines : question).first().waitFor();
}

export async function closeRegister({ window }: Cashier): Promise<void> {
  const { page, shell } = window;
  await shell.open('Tools');
  await page.getByRole('link', { name: 'Close register' }).click();
  await new CloseRegisterPage(page).closeButton.click();
  await shell.toast('Register closed successfully.').waitFor();
}
