import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { escapeHtml } from '@core/utilities/escape-html';
import { getUnique } from '@core/utilities/lists';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { roundToCents, sumOf } from '@model/transaction/line-amounts';
import type { Payment } from '@model/transaction/payment';
import type { Transaction } from '@model/transaction/transaction';
import { firstValueFrom } from 'rxjs';
import { isHandedOver, isUnsavedCharge } from './payment-verdict';

/** What the cashier is told when money and its transaction have come apart: always the amount, and what to do. */
@Injectable({ providedIn: 'root' })
export class MoneyAdvice {
  readonly #dialogs = inject(DialogProvider);
  readonly #utilities = inject(UtilitiesProvider);

  /** Says nothing when the change touches neither the money nor an edit. */
  changed(sale: Transaction, { dueBefore, isEditable }: { dueBefore: number; isEditable: boolean }): void {
    const advice = [
      roundToCents(sale.TotalDue) !== roundToCents(dueBefore) && this.#balanceOf(sale),
      isEditable &&
        (sale.wasTakenBack
          ? 'It has been returned, and cannot be edited any more. Its payments and new lines were kept.'
          : 'Its payments and new lines were kept. Check it, and make any other change again.'),
    ];
    if (advice.some(Boolean)) this.#tellChange(sale, advice);
  }

  /** @param taken the payments that were taken for it here */
  voided(sale: Transaction, taken: Payment[]): void {
    this.#tellChange(sale, ['It has been voided.', ...this.#givingBack(taken, 'is recorded on it')]);
  }

  /** Ends only once it has been read: nothing else will hold the reference. */
  async deleted({ TransactionIds, unsavedPayments }: Transaction): Promise<void> {
    const text = [
      `${TransactionIds} was deleted on another device.`,
      ...this.#givingBack(unsavedPayments, 'cannot be saved'),
    ];
    let isRead = false;
    while (!isRead)
      isRead = await firstValueFrom(this.#dialogs.showWarning('Transaction deleted', escapeHtml(text.join(' '))));
  }

  /** For a payment that the back-end has put together with another till's. */
  overpaid({ TransactionIds }: Transaction, due: number): void {
    const text = `${TransactionIds} is now overpaid by ${this.#money(due)}, which must be given back.`;
    this.#dialogs.showWarning('Transaction changed', escapeHtml(text));
  }

  /** For a balance that was spent here and elsewhere at the same time, or while offline. */
  overspent({ TransactionIds, Customer }: Transaction, kind: 'credit' | 'points', balance: number): void {
    const [name, amount] =
      kind === 'credit'
        ? ['in-store credit', this.#utilities.formatCurrency(balance, true)]
        : ['loyalty points', `${balance} points`];
    const text = `${Customer?.DisplayName} has spent more ${name} than there was (transaction ${TransactionIds}): the balance is now ${amount}.`;
    this.#dialogs.showWarning('Balance overspent', escapeHtml(text));
  }

  /** For payments that were taken offline, after the transaction had been voided. They are recorded on it. */
  paidLate(sale: Transaction, taken: Payment[]): void {
    const payments = taken.map((payment) => {
      const [moved, back] = payment.Amount < 0 ? ['given back', 'taken back'] : ['taken', 'given back'];
      return `${this.#money(payment.Amount)} by ${payment.PaymentMethod?.Name}${referenceOf([payment])}, ${moved} here while offline, must be ${back}.`;
    });
    this.#tellChange(sale, ['It has been voided.', ...payments]);
  }

  /** For money that was given back offline, when another till had given some back too. */
  refundedLate(stored: Transaction, amount: number): void {
    const due = roundToCents(stored.TotalDue);
    this.#tellChange(stored, [
      `${this.#money(amount)} was given back here while offline. Please check that the customer has not been refunded twice.`,
      due > 0 && `${this.#money(due)} is now owing on it.`,
    ]);
  }

  /** For an edit that was made offline, when another till's had been stored before it. */
  editedLate(stored: Transaction, own: Transaction): void {
    const lines = own.TransactionDetails.map(({ Quantity, Item }) => `${Quantity} × ${Item?.Name}`).join(', ');
    const fields = own.ExtraDataArray.flatMap(({ Name, Value }) =>
      Value && typeof Value === 'string' ? `, ${Name}: ${Value}` : [],
    );
    this.#tellChange(stored, [
      'That change stands, with the payments and new lines from here.',
      `Edited here while offline, it was: ${lines}, ${this.#money(own.TotalCalculatedIncludingTax)} in all${own.Notes && `, "${own.Notes}"`}${fields.join('')}.`,
      'Check it, and make any other change again.',
    ]);
  }

  /** For payments that the cashier has cancelled with their sale. */
  cancelled(taken: Payment[]): void {
    // Cards that have been refunded need no word.
    const isEven = !roundToCents(sumOf(taken.filter(isUnsavedCharge), ({ Amount }) => Amount));
    const open = isEven ? taken.filter((payment) => !isUnsavedCharge(payment)) : taken;
    const text = this.#givingBack(open, 'cannot be saved').join(' ');
    if (text) this.#dialogs.showWarning('Payment cancelled', escapeHtml(text));
  }

  /** For a sale that was cancelled because its save seemed to fail. */
  storedAfterAll({ TransactionIds, TotalPaid }: Transaction): void {
    const paid = `${this.#money(TotalPaid)} ${TotalPaid < 0 ? 'paid out' : 'paid'}`;
    const text = `${TransactionIds} was saved after all, with ${paid}. Do not enter it again. If it should not stand, correct it in the history.`;
    this.#dialogs.showWarning('Transaction saved', escapeHtml(text));
  }

  mayBeStored(): void {
    const text =
      'The cancelled transaction may have been saved all the same. Please check the history, and any in-store credit that it returns, before entering it again.';
    this.#dialogs.showWarning('Transaction may be saved', text);
  }

  /** Only the cashier gives a payment up: a log-out closes every dialog. */
  async savesAgain(payments: Payment[], mayBeStored: boolean): Promise<boolean> {
    const [title, text, leave] = mayBeStored
      ? [
          'Payment may be saved',
          `No answer came when the ${this.#describe(payments)} was saved. Save again once the connection is back: nothing is stored twice. Take no money again, and give none back, before you have checked the history.`,
          'Leave it',
        ]
      : [
          'Payment not saved',
          `The card ${this.#describe(payments, ' went through')} but could not be saved. Do not charge the card again. Left unsaved, it must be given back.`,
          'Leave unsaved',
        ];
    const answer = await firstValueFrom(this.#dialogs.showYesNo(title, escapeHtml(text), 'Save again', leave));
    return answer ?? this.savesAgain(payments, mayBeStored);
  }

  /** For a charge that is to be taken off its sale. Answers what to do, if anything. */
  async deletes(charge: Payment, refundable: number): Promise<'refund' | 'delete' | undefined> {
    const wentThrough = `The card ${this.#describe([charge], ' went through')}.`;
    const refund = `Refund ${this.#money(refundable)}`;
    if (isUnsavedCharge(charge)) {
      const question = { title: 'Refund the card payment?', text: escapeHtml(wentThrough), yes: refund };
      return (await this.#dialogs.confirm(question)) ? 'refund' : undefined;
    }
    const fate =
      charge.Amount < 0
        ? 'takes nothing back, and the till would give the money out again'
        : 'refunds nothing: the till asks for the money again, and this charge can no longer be refunded';
    const text = `${wentThrough} Deleting it here ${fate}.`;
    const question = (yes: string, no: string, cancel?: string) =>
      firstValueFrom(this.#dialogs.showYesNo('Delete a card payment?', escapeHtml(text), yes, no, cancel));
    if (!refundable) return (await question('Delete', 'Cancel')) ? 'delete' : undefined;
    const answer = await question(refund, 'Delete only', 'Cancel');
    return answer === undefined ? answer : answer ? 'refund' : 'delete';
  }

  #tellChange({ TransactionIds }: Transaction, advice: (string | false)[]): void {
    const text = [`${TransactionIds} was changed on another device.`, ...advice].filter(Boolean).join(' ');
    this.#dialogs.showWarning('Transaction changed', escapeHtml(text));
  }

  #balanceOf({ TotalDue, unsavedPayments }: Transaction): string {
    const due = roundToCents(TotalDue);
    if (due > 0) return `${this.#money(due)} is still owing.`;
    if (due === 0 || !unsavedPayments.length) return 'Nothing is owing on it any more.';
    return `It is now overpaid by ${this.#money(due)}, which must be given back.`;
  }

  #givingBack(payments: Payment[], fateOfCharge: string): string[] {
    const charges = payments.filter(isUnsavedCharge);
    // A balance is only spent by a payment that is recorded.
    const others = payments.filter(({ PaymentMethod: method }) => method && isHandedOver(method));
    return [
      ...(charges.length ? [`The card ${this.#describe(charges)} ${fateOfCharge}, and must be given back.`] : []),
      ...others.map(
        ({ Amount, PaymentMethod }) =>
          `${this.#money(Amount)} by ${PaymentMethod?.Name} was not recorded, and must be ${Amount < 0 ? 'taken' : 'given'} back.`,
      ),
    ];
  }

  #describe(charges: Payment[], verb = ''): string {
    const total = sumOf(charges, ({ Amount }) => Amount);
    return `${total < 0 ? 'refund' : 'payment'} of ${this.#money(total)}${verb}${referenceOf(charges)}`;
  }

  #money(amount: number): string {
    return this.#utilities.formatCurrency(Math.abs(amount), true);
  }
}

function referenceOf(charges: Payment[]): string {
  const references = getUnique(charges.flatMap(({ ProcessorRef }) => ProcessorRef || [])).join(', ');
  return references && ` (reference ${references})`;
}
