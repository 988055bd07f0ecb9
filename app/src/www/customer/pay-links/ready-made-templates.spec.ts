/*
 * Rings up sales of many kinds and renders them with the templates of a new shop: on paper, by
 * email and on the public page. Each result is read back as its whole text and the amounts of its
 * lines, which are added up and held against the total it states and the one the sale has
 * calculated. A bulk invoice gets the same treatment by rows and columns. The templates and
 * payment methods come from the store in the state, so a test session has to be signed in first.
 */
import { TestBed } from '@angular/core/testing';
import { StateProvider } from '@core/state/state-provider';
import { TransactionType } from '@core/state/transaction-type';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { roundToCents } from '@model/transaction/line-amounts';
import { CUSTOMER, GST, line, STATE_TAX } from '@model/transaction/testing/shop';
import type { Transaction } from '@model/transaction/transaction';
import { sanitizeHtml } from '@shared/html/safe-html-pipe';
import { invoiceEmail, transactionEmail } from '@www/messaging/email/email-content';
import { PrintServiceProvider } from '@www/print/print-service-provider';
import { signInTestSession } from '@www/testing/test-session';
import { beforeEach, expect, it } from 'vitest';
import { LinkedDocument } from './linked-document';
import { LinkedTransaction, TransactionExtService } from './transaction/linked-transaction';

// What a new shop prints, mails and shows is added up, as a customer with a pencil would.

const taxed = { TransactionDetailTaxes: [GST] };
const plusTax = { TransactionDetailTaxes: [STATE_TAX] };
const shirt = line(9, taxed);
const tie = line(5.5, taxed, { Name: 'Tie' });
const grouped = { ...taxed, GroupId: 1 };

interface Sale {
  lines: object[];
  fields?: object;
  type?: TransactionType;
  /** Amounts by method, in turn. */
  paid?: [string, number][];
}

/**
 * Shirt and tie come to 9 + 5.50 = 14.50, from which the payments follow: 10% off takes 1.45 and
 * leaves 13.05, and 5 off leaves 9.50, for which 10 is handed over. A key serves as the failure
 * message and, in the later tests, to pick a sale.
 */
const SALES: Record<string, Sale> = {
  'paid in cash': { lines: [shirt, tie], paid: [['Cash', 14.5]] },
  'paid with a note': { lines: [shirt, tie], paid: [['Cash', 20]] },
  'on account': { lines: [shirt, tie] },
  'paid in part': { lines: [shirt, tie], paid: [['Card', 4.5]] },
  'paid by two methods, with change': { lines: [shirt, tie], paid: [['Card', 10], ['Cash', 5]] }, // prettier-ignore
  'with 10% off': { lines: [shirt, tie], fields: { SurchargeDiscountPercentage: -10 }, paid: [['Cash', 13.05]] },
  'with a third off': { lines: [shirt, tie], fields: { SurchargeDiscountPercentage: -33.33 } },
  'with $5 off': { lines: [shirt, tie], fields: { SurchargeDiscountAmount: -5 }, paid: [['Cash', 10]] },
  'for free': { lines: [shirt], fields: { SurchargeDiscountPercentage: -100 } },
  'express, at 20% more': { lines: [shirt, tie], fields: { SurchargeDiscountPercentage: 20 } },
  'with a cheaper line': { lines: [line(7.65, { ...taxed, OriginalPrice: 9 }), tie] },
  'of several pieces': { lines: [line(9, { ...taxed, Quantity: 3 }), tie] },
  'by weight': { lines: [line(7, { ...taxed, Amount: 1.35 }, { SoldBy: 1, UnitText: 'kg' }), tie] },
  'with add-ons': {
    lines: [
      line(9, grouped, { AllowAddOns: true }),
      line(2, { ...grouped, Quantity: 2 }, { Name: 'Starch', IsAddOn: true }),
      tie,
    ],
    fields: { SurchargeDiscountPercentage: -10 },
  },
  'taken back': { lines: [line(9, { ...taxed, Quantity: -1 })], paid: [['Cash', -9]] },
  exchanged: { lines: [line(9, { ...taxed, Quantity: -1 }), line(12, taxed)], paid: [['Cash', 3]] },
  quoted: { lines: [shirt, tie], type: TransactionType.Quote, fields: { SurchargeDiscountPercentage: -10 } },
  booked: { lines: [shirt], type: TransactionType.Booking },
  'picked up': { lines: [shirt, tie], type: TransactionType.PickupDelivery, paid: [['Card', 14.5]] },
  'without tax': { lines: [line(9), line(5.5)] },
  'plus tax': { lines: [line(9, plusTax), line(5.5, plusTax)], paid: [['Cash', 20]] },
  'plus tax, with 10% off': {
    lines: [line(9, plusTax), line(5.5, plusTax)],
    fields: { SurchargeDiscountPercentage: -10 },
  },
};

let state: StateProvider;
beforeEach(async () => {
  // LinkedTransaction injects its listener as soon as it is created, so something must be provided
  // for it, though no test here listens.
  await signInTestSession({}, [
    { provide: TransactionExtService, useValue: {} },
    { provide: LinkedDocument, useClass: LinkedTransaction },
  ]);
  // Read again for each test, since TestBed gives each one a new injector.
  state = TestBed.inject(StateProvider);
});

/**
 * The totals are worked out once the lines and fields are in place, and before the payments are
 * added. The fields are spread last, so a sale can override whatever is set above them.
 */
function ringUp({ lines, fields, type = TransactionType.Invoice, paid = [] }: Sale): Transaction {
  const factory = TestBed.inject(ModelFactory);
  const sale = filled(factory.createTransaction(type), {
    TransactionDetails: lines,
    TransactionType: type,
    Customer: CUSTOMER,
    ...fields,
  });
  sale.refreshCalculations();
  for (const [name, amount] of paid) {
    const method = state.Store?.PaymentMethods.find(({ Name }) => Name === name);
    if (method) sale.addPayment(amount, method, { persist: false });
  }
  return sale;
}

interface Sheet {
  text: string;
  /**
   * One amount for each line that counts towards the sum; on paper the marked members of a group
   * are left out.
   */
  lines: number[];
}

/**
 * Takes an amount at the end of a row, with the minus on either side of the dollar sign, and apart
 * from it the caret that marks a group member: `-$1,234.50^` gives `-$1,234.50` and `^`.
 */
const MONEY = /(-?\$-?[\d,]+\.\d\d)(\^?)$/;
/**
 * Both `-$9.00` and `$-9.00` become -9, and no text becomes 0.
 */
const amountOf = (text = '') => Number(text.replace(/[$,]/g, ''));
/**
 * Throws, so that a missing template is reported by its name and not as a sum that is off.
 */
const named = <Row extends { Name?: string }>(rows: Row[] | undefined, name: string): Row => {
  const row = rows?.find(({ Name }) => Name === name);
  if (!row) throw new Error(`A new shop has no template "${name}"`);
  return row;
};

function printed(sale: Transaction): Sheet {
  const template = named(state.Store?.PrintTemplates, 'Receipt');
  const texts = TestBed.inject(PrintServiceProvider)
    .replaceTags(template, sale)
    .map(({ Text }) => Text ?? '');
  // The sale's lines are in the text just before the last one that starts with dashes.
  const details = texts.slice(texts.findLastIndex((text) => text.startsWith('---')) - 1)[0].split(/\r?\n/);
  // A member of a group is marked, since its head shows the sum.
  const amounts = details.map((row) => MONEY.exec(row.trimEnd())).filter((match) => match && !match[2]);
  return { text: texts.join('\n'), lines: amounts.map((match) => amountOf(match?.[1])) };
}

function shown(html: string): Sheet {
  // The sheet must be attached to the page, because `innerText` leaves out hidden parts and breaks
  // rows only for elements that are rendered.
  const sheet = document.body.appendChild(document.createElement('div'));
  sheet.innerHTML = sanitizeHtml(html);
  const cells = sheet.querySelectorAll<HTMLElement>('.trdetail :is(.tritem, .tradditem) > td:last-child');
  // Has to be read before the sheet is removed, for the same reason.
  const read = { text: sheet.innerText, lines: [...cells].map((cell) => amountOf(cell.innerText)) };
  sheet.remove();
  return read;
}

const mailed = (sale: Transaction) =>
  shown(transactionEmail(sale, { template: named(state.Store?.EmailTemplates, 'Receipt') }).Copy ?? '');

function onPage(sale: Transaction): Sheet {
  // The linked document fills its template from the transaction in the state, so the sale has to
  // be put there first.
  state.putInHand({ currentTransaction: sale }, state.inHand());
  return shown(TestBed.inject(LinkedDocument).fill(named(state.Store?.PageTemplates, 'Order page')));
}

/** The amount after the label. A page leaves out what comes to nothing. */
function figure({ text }: Sheet, ...labels: string[]): number {
  // The first row in the text that starts with one of the labels counts; the order of the labels
  // does not matter.
  const row = text.split('\n').find((written) => labels.some((label) => written.trim().startsWith(`${label}`)));
  // A label that is not found reads as 0, which lets the sums below hold for sales without a
  // discount or a payment.
  return amountOf(MONEY.exec(row?.trimEnd() ?? '')?.[1] ?? '0');
}

it.each(Object.entries({ printed, mailed, onPage }))('a sale of any kind adds up as %s', (_, render) => {
  for (const [kind, entry] of Object.entries(SALES)) {
    const sale = ringUp(entry);
    const sheet = render(sale);
    const read = (...labels: string[]) => figure(sheet, ...labels);
    const [total, discount] = [read('Total'), read('Discount or surcharge')];
    const lines = sheet.lines.reduce((sum, amount) => sum + amount, 0);
    // A tax that is added to the prices is discounted with them.
    const isAdded = !!sale.TransactionDetails[0].TransactionDetailTaxes.some((tax) => !tax.IsInclusive);
    // With tax inside the prices, the discount is simply added: 14.50 - 1.45 = 13.05. With tax on
    // top, the lines are first scaled by the share that the discount leaves, and the tax row is
    // added then. A total of 90 after a discount of -10 gives 90 / (90 + 10) = 0.9; without a
    // discount the share is 1.
    const reckoned = isAdded ? lines * (total / (total - discount)) + read('Includes GST') : lines + discount;

    // Soft expectations let the loop go on, so one run names each kind of sale that is off.
    expect.soft(total, kind).toBe(roundToCents(sale.TotalCalculatedIncludingTax));
    expect.soft(roundToCents(reckoned), kind).toBe(total);
    if (discount) expect.soft(roundToCents(read('Before discount or surcharge') + discount), kind).toBe(total);
    // A quote asks for no payment, so it has no balance to compare. The two labels cover the
    // different wordings of the templates.
    if (entry.type !== TransactionType.Quote)
      expect.soft(roundToCents(total - read('Paid')), kind).toBe(read('Balance', 'Still to pay'));
  }
});

it('names the change, and calls a quote a quote', () => {
  const [paid, quote] = [ringUp(SALES['paid with a note']), ringUp(SALES['quoted'])];
  // 20 handed over for 14.50 leaves 5.50.
  for (const render of [printed, mailed]) expect(figure(render(paid), 'Change given')).toBe(5.5);
  for (const render of [printed, mailed, onPage]) {
    expect(render(quote).text).toContain('Quote');
    expect(render(quote).text).not.toMatch(/to pay|receipt|Pay online/i);
  }
});

it('a bulk invoice adds up', () => {
  const factory = TestBed.inject(ModelFactory);
  // These four bring a discount, an open balance, a negative total and a tax on top into one
  // invoice.
  const Transactions = ['with 10% off', 'paid in part', 'taken back', 'plus tax, with 10% off'].map((kind) =>
    ringUp(SALES[kind]),
  );
  const invoice = filled(factory.createInvoice(), { Id: 3, Transactions });
  const { Copy = '' } = invoiceEmail(invoice, { template: named(state.Store?.EmailTemplates, 'Invoice') });
  const table = new DOMParser().parseFromString(Copy, 'text/html').querySelectorAll('.trsummary tr');
  // The first row holds the titles, by which `column` finds its cells, so the columns may change
  // places.
  const [titles, ...rows] = [...table].map((row) => [...row.children].map((cell) => cell.textContent));
  const column = (title: string) => rows.map((row) => amountOf(row[titles.indexOf(title)]));
  const sumOfColumn = (title: string) => roundToCents(column(title).reduce((sum, amount) => sum + amount, 0));

  const [taxes, paid, due] = [column('Tax'), column('Total paid'), column('Total due')];
  expect(column('Total')).toEqual(column('Total Pre-tax').map((amount, row) => roundToCents(amount + taxes[row])));
  // For the sale paid in part this is 10 due + 4.50 paid = 14.50. Rounding removes what adding
  // floating-point numbers leaves behind.
  expect(column('Total')).toEqual(due.map((amount, row) => roundToCents(amount + paid[row])));
  const sheet = shown(Copy);
  // The dollar sign keeps this label from matching rows such as "Total paid" or "Total due".
  expect(figure(sheet, 'Total $')).toBe(sumOfColumn('Total'));
  expect(figure(sheet, 'Paid')).toBe(sumOfColumn('Total paid'));
  expect(figure(sheet, 'To pay')).toBe(sumOfColumn('Total due'));
});
