import type { Page, Request } from '@playwright/test';
import { PinPad } from '../pages/pin-pad';
import { Shell } from '../pages/shell';
import { Till } from '../pages/till';
import { TransactionDialog } from '../pages/transaction-dialog';
import type { Daybook } from './daybook';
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
  /has been marked paid by card but|No answer came, so the card|The card refund (of .* went through|did not return a result)/;
const INTERRUPTED_CARD = /The window closed during a card (?:payment|refund) of (\S+)/;
const INTERRUPTED_VOID = /(?:The window closed|The connection failed) while (\S+) was being voided/;
const OVERPAID = /([\d.]+) (?:was changed on another device. It )?is now overpaid/;
const COUNTER_FAILED = /counter transaction failed/;

/** One window of a register. It outlives its page, which is replaced when the browser is started again. */
export class TillWindow {
  page!: Page;
  /** Of the sale that was last on the pay page. */
  ticket = '';
  /** Of the earlier sales that the cashier is working on. */
  numbers: string[] = [];
  onCall: ((call: string) => void) | undefined;
  #lastOnTerminal: TerminalRequest | undefined;

  /** @param interrupted the register's terminal requests that were their window's last before it died */
  constructor(
    readonly name: string,
    private readonly book: Daybook,
    private readonly interrupted: TerminalRequest[],
  ) {}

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

  show(page: Page): void {
    this.page = page;
    page.on('request', (request) => this.#noteCall(request));
    page.on('dialog', (alert) => {
      this.write(`alert "${alert.message()}"`);
      alert.accept().catch(() => undefined);
    });
  }

  async load(): Promise<void> {
    await this.page.goto('/app/pin', { waitUntil: 'commit', timeout: 120_000 });
    this.noteDeath();
  }

  noteDeath(): void {
    if (this.#lastOnTerminal) this.interrupted.push(this.#lastOnTerminal);
    this.#lastOnTerminal = undefined;
  }

  noteUnverified(): void {
    if (this.#lastOnTerminal) this.#excuse(this.#lastOnTerminal);
  }

  noteSighting({ kind, text }: Sighting): void {
    if (kind === 'summary') return this.#noteSummary(text);
    this.write(`told "${text}"`);
    if (CARD_WARNING.test(text)) this.noteUnverified();

    const amount = Math.abs(amountAfter(INTERRUPTED_CARD, text));
    for (const request of this.interrupted) {
      if (request.amount === amount) this.#excuse(request);
    }
    const unfinished = COUNTER_FAILED.test(text) ? this.numbers.at(0) : INTERRUPTED_VOID.exec(text)?.[1];
    if (unfinished) this.book.unfinishedVoids.add(unfinished);
    const overpaid = OVERPAID.exec(text)?.[1];
    if (overpaid) this.book.overpaid.add(overpaid);
  }

  write(what: string): void {
    this.book.write(this.name, what);
  }

  #excuse({ transactionId, amount, numbers }: TerminalRequest): void {
    for (const key of [chargeKey(transactionId, amount), ...numbers]) this.book.unverified.add(key);
  }

  #noteSummary(text: string): void {
    const sale = {
      ticket: this.ticket,
      number: /Summary of ([\d.]+)/.exec(text)?.[1] ?? '',
      total: amountAfter(/Total ?(-?\$[\d,]+\.\d\d)/, text),
      due: text.includes('Change:') ? 0 : amountAfter(/Total due: ?(-?\$[\d,]+\.\d\d)/, text),
    };
    this.book.shown.push(sale);
    this.write(`summary ${JSON.stringify(sale)}`);
  }

  #noteCall(request: Request): void {
    if (!request.url().endsWith('/proxy/route')) return;
    const { method, url } = request.postDataJSON() as { method: string; url: string };
    const { pathname, searchParams } = new URL(url, request.url());
    const call = `${method} ${pathname.slice(1)}`;
    if (TERMINAL_CALL.test(call)) {
      const transactionId = searchParams.get('transactionId') ?? '';
      this.#lastOnTerminal = {
        transactionId,
        amount: Number(searchParams.get('amount')),
        numbers: transactionId.startsWith('Batch') ? this.numbers : [],
      };
      this.write(`${call} ${JSON.stringify(this.#lastOnTerminal)}`);
    } else if (method !== 'GET') {
      this.write(call);
    }
    this.onCall?.(call);
  }
}

function amountAfter(pattern: RegExp, text: string): number {
  return Number(pattern.exec(text)?.[1].replace(/[$,]/g, ''));
}
