import { PinPad } from '../pages/pin-pad';
import { Shell } from '../pages/shell';
import { Till } from '../pages/till';
import { TransactionDialog } from '../pages/transaction-dialog';
import { CUSTOMERS } from './back-office';
import type { CashMove, Daybook, ShownSale } from './daybook';
import { DeviceWindow } from './device-window';
import type { Sighting } from './screen';

export interface TerminalRequest {
  transactionId: string;
  amount: number;
  /** A batch names no transaction to the terminal. */
  numbers: string[];
}

/** What a charge goes by in the daybook. */
export function chargeKey(reference: string, amount: number): string {
  return reference.startsWith('Batch') ? `${reference} of ${amount}` : reference;
}

export const TERMINAL_CALL = /^POST PaymentProcessors\/Process/;

/** The warnings that need no answer. "Unable to verify the payment" counts only once it is answered "Not paid". */
const CARD_WARNING =
  /has been marked paid by card but|No answer came, so the card|The card refund (of .* went through|did not return a result)|The card payment did not return a result/;
const INTERRUPTED_CARD = /The window closed during a card (?:payment|refund) of (\S+)/;
const INTERRUPTED_VOID = /(?:The window closed|The connection failed) while (\S+) was being voided/;
const OVERPAID = /(\d[\w.]*) (?:was changed on another device. It )?is now overpaid/;
const CONTESTED = /((?:\d[\w.]*, )*\d[\w.]*) (?:was changed|was also \w+|has been \w+) on another device/;
const CASH_STANDS = /Payment added|marked paid successfully|Transaction voided/;
/** Told of a payment before it is taken, or after: either way the books need not have it. */
const OVERTAKEN = /Nothing is owing on it any more/;
const GIVEN_BACK = /(\$[\d,.]+) by Cash was not recorded, and must be (?:given|taken) back/g;
const COUNTER_FAILED = /counter transaction failed/;

export class TillWindow extends DeviceWindow {
  /** Of the sale on the pay page. */
  ticket = '';
  /** What its last summary page showed. */
  sold: ShownSale | undefined;
  /** Of the earlier sales that the cashier is working on. */
  numbers: string[] = [];
  /** The last that was to be voided. The toast of a failure comes late, and does not name it. */
  voided = '';
  #lastOnTerminal: TerminalRequest | undefined;
  /** Those of the sale in hand. The last may still be refused. */
  #cash: CashMove[] = [];

  /** @param interrupted the register's terminal requests that were their window's last before it died */
  constructor(
    name: string,
    book: Daybook,
    private readonly interrupted: TerminalRequest[],
  ) {
    super(name, book, '/app/pin');
  }

  /** The one that it stands at. */
  get register(): string {
    return this.name.replace(/ \d+$/, '');
  }

  get till(): Till {
    return new Till(this.page);
  }

  get shell(): Shell {
    return new Shell(this.page);
  }

  get pinPad(): PinPad {
    return new PinPad(this.page);
  }

  get dialog(): TransactionDialog {
    return new TransactionDialog(this.page);
  }

  noteTakenBack(number: string): void {
    this.book.takenBack.add(number);
  }

  /** Before a press that may move money. The till's answer to the one before it has come, or never will. */
  noteCash(amount: number): void {
    const move = { register: this.register, amount, isSure: false };
    this.#cash.push(move);
    if (amount) this.book.cash.push(move);
  }

  /** The till has told that the last payment stands. */
  noteCashStands(): void {
    Object.assign(this.#cash.at(-1) ?? {}, { isSure: true });
  }

  override noteDeath(): void {
    super.noteDeath();
    this.ticket = '';
    // What was not saved yet is taken again, and the customer pays once.
    for (const move of this.#cash) move.isSure = false;
    this.#cash = [];
    if (this.#lastOnTerminal) this.interrupted.push(this.#lastOnTerminal);
    this.#lastOnTerminal = undefined;
  }

  noteUnverified(): void {
    if (this.#lastOnTerminal) this.#excuse(this.#lastOnTerminal);
  }

  override noteSighting(sighting: Sighting): void {
    const { kind, text } = sighting;
    if (kind === 'summary') return this.#noteSummary(text);
    super.noteSighting(sighting);
    if (CARD_WARNING.test(text)) this.noteUnverified();
    if (CASH_STANDS.test(text)) this.noteCashStands();
    if (OVERTAKEN.test(text)) this.#cash.pop();
    for (const [told] of text.matchAll(GIVEN_BACK)) this.#noteCashBack(amountAfter(/(\$[\d,.]+)/, told));
    for (const contested of CONTESTED.exec(text)?.[1].split(', ') ?? []) this.book.contested.add(contested);

    const amount = Math.abs(amountAfter(INTERRUPTED_CARD, text));
    for (const request of this.interrupted) {
      if (request.amount === amount) this.#excuse(request);
    }
    const unfinished = COUNTER_FAILED.test(text) ? this.voided : INTERRUPTED_VOID.exec(text)?.[1];
    if (unfinished) this.book.unfinishedVoids.add(unfinished);
    const overpaid = OVERPAID.exec(text)?.[1];
    if (overpaid) this.book.overpaid.add(overpaid);
    const overspent = CUSTOMERS.find((name) => text.includes(`${name} has spent more`));
    if (overspent) {
      this.book.overspent.add(overspent);
      this.book.count('balances overspent');
    }
  }

  /** The cashier does as they are told. */
  #noteCashBack(amount: number): void {
    const move = this.#cash.findLast((own) => Math.abs(own.amount) === amount);
    Object.assign(move ?? {}, { amount: 0, isSure: true });
  }

  #excuse({ transactionId, amount, numbers }: TerminalRequest): void {
    for (const key of [chargeKey(transactionId, amount), ...numbers]) this.book.unverified.add(key);
  }

  #noteSummary(text: string): void {
    const sale = (this.sold = {
      ticket: this.ticket,
      number: /Summary of ([\w.]+)/.exec(text)?.[1] ?? '',
      total: amountAfter(/Total ?(-?\$[\d,]+\.\d\d)/, text),
      due: text.includes('Change:') ? 0 : amountAfter(/Total due: ?(-?\$[\d,]+\.\d\d)/, text),
    });
    this.book.shown.push(sale);
    this.noteCashStands();
    this.#cash = [];
    // The next may be that of a sale which its window has left on the way to its save.
    this.ticket = '';
    this.write(`summary ${JSON.stringify(sale)}`);
  }

  protected override noteCall(call: string, query: URLSearchParams): void {
    if (!TERMINAL_CALL.test(call)) return super.noteCall(call, query);
    const transactionId = query.get('transactionId') ?? '';
    this.#lastOnTerminal = {
      transactionId,
      amount: Number(query.get('amount')),
      numbers: transactionId.startsWith('Batch') ? this.numbers : [],
    };
    this.write(`${call} ${JSON.stringify(this.#lastOnTerminal)}`);
  }
}

function amountAfter(pattern: RegExp, text: string): number {
  return Number(pattern.exec(text)?.[1].replace(/[$,]/g, ''));
}
