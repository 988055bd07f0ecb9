/*
 * Runs the dialog in which a transaction is paid, put on account, collected or given a layby
 * instalment, and then saved. Clicks that take money or save go through `#whileBusy`, and
 * `#settle` fixes the exit, applies it and calls `#save`. That first catches up with other tills,
 * then stores, and ends in the summary or closes the dialog. The working transaction is shared
 * through `SettlementState` and changed in place, so the signals notice a change only after
 * `redraw`. Selected actions and the change due wait until the dialog is destroyed.
 */
import { Component, computed, effect, inject, type OnDestroy, untracked } from '@angular/core';
import { MatDialogRef, MatDialogState } from '@angular/material/dialog';
import { LockHolds } from '@core/access/lock-holds';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { InterruptedWork } from '@core/dialogs/interrupted-work';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Payment } from '@model/transaction/payment';
import { KIT } from '@shared/kit';
import { DroppedSales } from '@www/counter/sale/payments/dropped-sales';
import { Refusals } from '@www/counter/saved-transaction/actions/refusals';
import { interruptedPayment } from '@www/payments/gate/charge-saver';
import { NewerVersion, type Standing } from '@www/payments/gate/newer-version';
import { SpendableBalances } from '@www/payments/gate/spendable-balances';
import { ActionChecklist } from '../register-actions/action-checklist';
import { ChosenActions } from '../register-actions/chosen-actions';
import { OpenSummaries } from '../summary/open-summaries';
import { ChangeDue } from '../tender/change-due';
import { TenderPad } from '../tender/tender-pad';
import { PaymentRows } from './payment-rows';
import { SettlementPayments } from './settlement-payments';
import { EMPTY_RESULT, type SettlementResult } from './settlement-request';
import { addStatusesFor, applyCollection, type Exit, hasCollection } from './settlement-rules';
import { SettlementSaver } from './settlement-saver';
import { SettlementState } from './settlement-state';

/** The dialog that `Settlement` opens. */
@Component({
  selector: 'settle-transaction',
  imports: [ActionChecklist, KIT, PaymentRows, TenderPad],
  // A summary page may be open beneath it, and has notes of its own.
  providers: [ChosenActions, OpenSummaries, SettlementPayments, SettlementState],
  templateUrl: './settle-transaction.html',
  styleUrl: './settle-transaction.scss',
})
export class SettleTransactionComponent implements OnDestroy {
  protected readonly state = inject(StateProvider);
  protected readonly settlement = inject(SettlementState);
  protected readonly payments = inject(SettlementPayments);
  readonly #balances = inject(SpendableBalances);
  readonly #changeDue = inject(ChangeDue);
  readonly #chosen = inject(ChosenActions);
  readonly #dialog = inject<MatDialogRef<unknown, SettlementResult>>(MatDialogRef);
  readonly #dialogs = inject(DialogProvider);
  readonly #dropped = inject(DroppedSales);
  readonly #factory = inject(ModelFactory);
  readonly #interrupted = inject(InterruptedWork);
  readonly #newerVersion = inject(NewerVersion);
  readonly #refusals = inject(Refusals);
  readonly #saver = inject(SettlementSaver);
  readonly #summaries = inject(OpenSummaries);
  readonly #toasts = inject(ToastProvider);

  protected collectionNotes = '';

  constructor() {
    // The lock closes every dialog, and would take the money that is not saved yet with it.
    const lock = inject(LockHolds);
    // What `hold` returns is called before the next run of the effect and when the dialog is
    // destroyed, so a hold cannot outlive the dialog. `untracked` keeps signals that `hold` may
    // read from triggering the effect.
    effect((onCleanup) => {
      if (this.settlement.busy() || this.settlement.pending) onCleanup(untracked(() => lock.hold()));
    });
    // The getter reads the transaction signal, which fires on every `redraw`. The computed lets
    // only a change of the answer through; without it each redraw would end the warning and start
    // a new one.
    const holdsUnsavedMoney = computed(() => this.settlement.holdsUnsavedMoney);
    effect((onCleanup) => {
      if (holdsUnsavedMoney()) onCleanup(untracked(() => this.#warnIfInterrupted()));
    });
    // Not awaited, so the dialog can be used while the balances load.
    void this.#balances.refresh(this.settlement.transaction.Customer).then(() => this.settlement.redraw());
  }

  /** By any road: the lock closes the dialog too, once the sale is saved. */
  ngOnDestroy(): void {
    const { transaction, settlementSaved } = this.settlement;
    this.#chosen.runSelectedActions(transaction);
    // A collection closes the dialog straight from `#save`, before `settlementSaved` is set, so no
    // change is announced on that road.
    if (settlementSaved()) this.#changeDue.show(transaction.totalChangeDue);
  }

  protected paymentMethodClicked(paymentMethodId: string): Promise<void> {
    return this.#whileBusy(async () => {
      // `#isUpToDate` may itself settle or close the dialog, so a false answer ends this click.
      if (!this.settlement.showTender || !(await this.#isUpToDate())) return;
      const taken = await this.payments.take(paymentMethodId);
      // A refused payment gives undefined. A partial one leaves the exit unset, so that tendering
      // can go on.
      if (!taken?.isFull) return;
      const { transaction, windowPayments } = this.settlement;
      if (transaction.SubscriberId) transaction.processSubscription(windowPayments.at(-1)?.Amount ?? 0);
      await this.#settle('paid');
    });
  }

  protected removeTender(payment: Payment): void {
    if (this.settlement.busy() || !this.settlement.canRemoveTenders) return;
    this.payments.remove(payment);
    this.settlement.redraw();
  }

  protected async onAccountClicked(): Promise<void> {
    if (this.settlement.transaction.Customer) return this.#whileBusy(() => this.#settle('onAccount'));
    this.#toasts.toast('Select a customer before putting a transaction on account. Use "More options" to add one.');
  }

  protected async complete(): Promise<void> {
    if (this.settlement.showComplete) await this.#whileBusy(() => this.#settle('collected'));
  }

  /**
   * After a failed save the exit is already set and `#settle` would return at once, so the retry
   * goes straight to `#save`. A layby instalment has no exit yet and needs `#settle`. In the
   * remaining case only the closing is left.
   */
  protected finish(): Promise<void> {
    return this.#whileBusy(async () => {
      const { settlement } = this;
      if (settlement.unsaved()) return this.#save();
      if (settlement.partialLaybyInstalment) return this.#settle('layby');
      this.#closeSaved();
    });
  }

  protected async cancel(): Promise<void> {
    const { transaction, pending, tendered } = this.settlement;
    if (transaction.HasUnsavedCardPayment) {
      this.#toasts.toast(
        'This transaction has card payment(s). Settle or save the transaction to keep them, or refund them first.',
      );
    } else if (
      !pending ||
      (await this.#confirmDiscard(this.settlement.hasCollection && !tendered ? 'collection' : 'payment'))
    ) {
      this.#dialog.close(EMPTY_RESULT);
      void this.#dropped.followUp(transaction);
    }
  }

  protected moreOptions(): void {
    this.#dialog.close({ ...EMPTY_RESULT, openedPayPage: true });
  }

  async #settle(exit: Exit): Promise<void> {
    const { settlement } = this;
    // The first exit wins. `#isReadyToSave` clears it again when a newer version leaves money
    // owing.
    if (settlement.exit()) return;
    settlement.exit.set(exit);
    this.#applyExit();
    await this.#save();
  }

  /**
   * Can run twice in one settlement: from `#settle`, and from `#isReadyToSave` once another till's
   * version has come in. The collection is therefore checked afresh each time, and units that
   * already have a row are passed over.
   */
  #applyExit(): void {
    const { data, exit, transaction } = this.settlement;
    if (transaction.isWithdrawn) return;
    if (hasCollection(data)) applyCollection(data, this.collectionNotes, this.#factory);
    addStatusesFor(exit(), transaction);
  }

  /** Until the function that it gives is called. */
  #warnIfInterrupted(): () => void {
    // The promise stays open until the returned function is called, so the warning lasts exactly
    // as long as the effect that asked for it.
    const { promise, resolve } = Promise.withResolvers<void>();
    void this.#interrupted.during(interruptedPayment([this.settlement.transaction]), () => promise);
    return resolve;
  }

  /** Closes the dialog when another till has deleted the transaction, or has taken it back with no payment here to record. */
  async #catchUp(): Promise<Standing> {
    const { settlement } = this;
    // `windowPayments` must be read before the catch-up, while `previousPayments` still fits the
    // list. Read afterwards, it would count another till's payment as taken here.
    const { transaction, windowPayments } = settlement;
    const standing = await this.#newerVersion.catchUp(transaction);
    if (standing === 'over')
      this.#dialog.close({ ...EMPTY_RESULT, transaction: transaction.IsVoided ? transaction : null });
    const own = standing === 'voided' ? transaction.unsavedPayments : windowPayments;
    // The payments of this window are the last in the list, so all before them are previous. With
    // two saved payments and one taken here, a further one from another till makes four: three are
    // now previous, and `windowPayments` still gives the one.
    settlement.previousPayments = transaction.Payments.slice(0, transaction.Payments.length - own.length);
    settlement.redraw();
    if (standing === 'over' || settlement.tendered || !transaction.isWithdrawn) return standing;
    this.#refusals.takenBack(transaction);
    this.#dialog.close({ ...EMPTY_RESULT, transaction });
    return 'over';
  }

  /** Whether the amount that the cashier sees is still the one that is owing. */
  async #isUpToDate(): Promise<boolean> {
    const { amount } = this.settlement;
    // `amount` follows the live transaction, so the figure is copied before the catch-up can
    // change it.
    const dueBefore = amount.due;
    const standing = await this.#catchUp();
    if (standing === 'over' || standing === 'unsent') return false;
    // If 50 was owing and it is now 30, the click is not carried out, and the cashier decides
    // again on the new amount.
    if (standing !== 'voided' && amount.due === dueBefore) return true;
    // Nothing more can be tendered, and what has been must still be saved.
    if (this.settlement.tendered && (standing === 'voided' || amount.due <= 0)) await this.#settle('paid');
    return false;
  }

  /** False when a newer version owes more than has been paid, so that the tendering goes on. */
  async #isReadyToSave(): Promise<boolean> {
    const { settlement } = this;
    const standing = await this.#catchUp();
    // Only a changed transaction needs its exit looked at again. Of the other standings, 'over'
    // alone stops the save.
    if (standing !== 'changed') return standing !== 'over';
    // Say 100 was owing and paid, and the newer version costs 120. The 20 left must be tendered,
    // which `showTender` allows only without an exit.
    if (settlement.exit() === 'paid' && settlement.amount.due > 0) {
      settlement.exit.set(undefined);
      settlement.unsaved.set(false);
      return false;
    }
    // An instalment can meet another till's that leaves nothing owing.
    if (settlement.tendered && settlement.amount.due <= 0) settlement.exit.set('paid');
    this.#applyExit();
    return true;
  }

  async #save(): Promise<void> {
    const { settlement } = this;
    // `#applyExit` has changed the transaction in place, and this announces it.
    settlement.redraw();
    if (!(await this.#isReadyToSave())) return;
    // Read after the catch-up: if that found the transaction withdrawn, `hasCollection` is now
    // false and nothing counts as handed over.
    const { hasCollection: collected, wasCompleted } = settlement;
    const isSaved = await this.#saver.save(settlement.transaction, { collected, wasCompleted });
    // Starts again from the catch-up. This test must come first, because the string is truthy and
    // would pass for a successful save below.
    if (isSaved === 'overtaken') return this.#save();
    settlement.unsaved.set(!isSaved);
    if (!isSaved) return;
    if (settlement.exit() === 'collected') return this.#closeSaved();
    settlement.settlementSaved.set(true);
    // The actions are worked out from the stored transaction, and must be there before their
    // selected ids are handed to the summary.
    this.#chosen.refreshActions(settlement.transaction);
    const { transaction: sale } = settlement;
    await this.#summaries.open({ sale, actionIds: this.#chosen.selectedIds(), changeDue: sale.totalChangeDue });
  }

  /**
   * The caller gets a newly filled transaction and the working one is left as it is, because
   * `ngOnDestroy` still reads its `totalChangeDue` after the close.
   */
  #closeSaved(): void {
    const { transaction, hasCollection: collected, tendered: paid, exit } = this.settlement;
    // The change has been handed over: the caller's copy must not announce it again.
    const lastSaved = filled(this.#factory.createTransaction(), { ...transaction, totalChangeDue: 0 });
    this.#dialog.close({
      transaction: lastSaved,
      collected,
      paid,
      onAccount: exit() === 'onAccount',
      openedPayPage: false,
    });
  }

  #confirmDiscard(what: string): Promise<boolean> {
    const text = `The ${what} recorded in this window has not been saved. Close without saving it?`;
    return this.#dialogs.confirm({ title: `Cancel ${what}?`, text, yes: 'Close without saving', no: 'Keep' });
  }

  /** Nothing starts while something else runs, or once the dialog is on its way out. */
  async #whileBusy(work: () => Promise<void>): Promise<void> {
    if (this.settlement.busy() || this.#dialog.getState() !== MatDialogState.OPEN) return;
    this.settlement.busy.set(true);
    try {
      await work();
    } finally {
      // Runs after a failure too. Otherwise the dialog would ignore further clicks and go on
      // holding the lock.
      this.settlement.busy.set(false);
      this.settlement.redraw();
    }
  }
}
