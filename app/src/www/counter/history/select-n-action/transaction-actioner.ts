import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { ExtraFieldTarget } from '@core/utilities/field-lists';
import { TriggerAction } from '@model/templates/trigger-action';
import type { Transaction } from '@model/transaction/transaction';
import { EntryFormDialogProvider } from '@shared/entry-form/entry-form-dialog-provider';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { BatchActionsService } from '@www/counter/transaction-list/batch/batch-actions-service';
import { CardCharges } from '@www/counter/transaction-list/batch/card-charges';
import { runToEnd } from '@www/counter/transaction-list/batch/run-actions';
import { ActionsProvider } from '@www/messaging/actions/actions-provider';
import { firstValueFrom } from 'rxjs';
import { type Choices, selectedActionIds, triggersOf } from './action-choices';
import { Feedback } from './feedback';
import { RunPayments } from './run-payments';

/** Does the chosen things to one transaction. Several may be under way at once. */
@Injectable()
export class TransactionActioner {
  readonly #payments = inject(RunPayments);
  readonly #feedback = inject(Feedback);
  readonly #saved = inject(SavedTransactions);
  readonly #actions = inject(ActionsProvider);
  readonly #batch = inject(BatchActionsService);
  readonly #charges = inject(CardCharges);
  readonly #entryForms = inject(EntryFormDialogProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #log = inject(LogProvider);

  /** Answers whether its changes were stored. The user has heard and read of every failure. */
  async actionTransaction(sale: Transaction, choices: Choices): Promise<boolean> {
    const wasOwing = sale.TotalDue > 0;
    let failure = 'Could not take payment for';
    let isStored = false;
    try {
      const isPaid =
        choices.markPaid && (await this.#payments.markTransactionPaid(sale, choices.selectedPaymentMethod));
      const isFieldSet = await this.#setExtraFieldTransaction(sale, choices);
      failure = 'Could not action';

      const collects = choices.markCollected && sale.CollectionTracking && !sale.FullyCollected;
      const isWorkedOn = this.#recordWork(sale, choices);
      if (isPaid && wasOwing) sale.addPaidOrCompletedStatusUponFullPayment();
      if (isPaid || isFieldSet || isWorkedOn) {
        await this.#save(sale, { cloudOnly: true });
        this.#toasts.toast(`Transaction ${sale.TransactionIds} actioned.`);
      }
      isStored = true;
      if (choices.executeAutomatedActions) await this.#runAutomatedActions(sale, choices, collects);
      this.#feedback.play('actioned');
    } catch (error) {
      this.#log.handleError(error);
      this.#feedback.refuse(`${failure} ${sale.TransactionIds}.`);
    }
    return isStored;
  }

  async #setExtraFieldTransaction(sale: Transaction, choices: Choices): Promise<boolean> {
    const field = choices.setExtraField ? choices.selectedExtraField : undefined;
    const owner = field?.Target === ExtraFieldTarget.Customer ? sale.Customer : sale;
    const slot = owner?.ExtraDataArray.find(({ Name }) => Name === field?.Name);
    if (!field || !slot) return false;

    const ask = () => firstValueFrom(this.#entryForms.showExtraFieldDialog(field, slot.Value as string | undefined));
    const value = choices.extraFieldValue || (await ask());
    sale.setExtraField(value, slot);
    return !!value;
  }

  #recordWork(sale: Transaction, { markDone, markCollected }: Choices): boolean {
    const processes = markDone && sale.ProgressTracking;
    const collects = markCollected && sale.CollectionTracking;
    if (processes) sale.markProcessed(100);
    if (collects) sale.markCollected('');
    return processes || collects;
  }

  async #runAutomatedActions(sale: Transaction, choices: Choices, wasCollected: boolean): Promise<void> {
    if (await this.#executeActions(sale, choices)) await this.#save(sale, { cloudOnly: false });
    if (!wasCollected) return;
    const triggers = [TriggerAction.ITEM_COLLECTION, TriggerAction.TRANSACTION_COMPLETION];
    await firstValueFrom(this.#batch.runCollectionActions([sale], triggers));
  }

  /** Answers, when they have ended, whether the actions changed the transaction. */
  async #executeActions(sale: Transaction, choices: Choices): Promise<boolean> {
    const ids = selectedActionIds(choices);
    if (ids.length > 0) {
      return runToEnd(this.#actions, sale, () =>
        this.#actions.processTransactionActions(sale, ids, triggersOf(choices)),
      );
    }
    this.#toasts.toast('No actions selected.');
    return false;
  }

  async #save(sale: Transaction, options: { cloudOnly: boolean }): Promise<void> {
    const charge = sale.HasUnsavedCardPayment ? sale.unsavedPayments.at(-1) : undefined;
    const saved = await this.#charges.record(charge, () => this.#saved.submit(sale, options));
    if (!saved) throw new Error(`${sale.TransactionIds} was not saved.`);
    this.#saved.refill(sale, saved);
  }
}
