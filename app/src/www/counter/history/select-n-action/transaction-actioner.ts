/*
 * Carries one scanned transaction through payment, marking, saving and automated actions. Choices
 * that make no sense for a withdrawn sale are dropped first, then the payment is chosen, taken and
 * stored together with the other changes, and the automated actions run last, on the stored sale.
 * A skipped payment does not stop the rest, whereas an error ends the run and is reported in one
 * place. What belongs to one sale is passed along as arguments and never kept in a field, so that
 * runs may overlap.
 */
import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { ExtraFieldTarget } from '@core/utilities/field-lists';
import { TriggerAction } from '@model/templates/trigger-action';
import type { SavedTransaction, Transaction } from '@model/transaction/transaction';
import { EntryFormDialogProvider } from '@shared/entry-form/entry-form-dialog-provider';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { BatchActionsService } from '@www/counter/transaction-list/batch/batch-actions-service';
import { ActionsProvider } from '@www/messaging/actions/actions-provider';
import { untilDone } from '@www/messaging/actions/until-done';
import { CardAttempts } from '@www/payments/charging/card-attempts';
import { ChargeSaver } from '@www/payments/gate/charge-saver';
import { firstValueFrom } from 'rxjs';
import { type Choices, selectedActionIds, triggersOf } from './action-choices';
import { Feedback } from './feedback';
import { RunPayments, type ScanPayment } from './run-payments';

/** Does the chosen things to one transaction. Several may be under way at once. */
@Injectable()
export class TransactionActioner {
  readonly #payments = inject(RunPayments);
  readonly #feedback = inject(Feedback);
  readonly #saved = inject(SavedTransactions);
  readonly #actions = inject(ActionsProvider);
  readonly #batch = inject(BatchActionsService);
  readonly #attempts = inject(CardAttempts);
  readonly #charges = inject(ChargeSaver);
  readonly #entryForms = inject(EntryFormDialogProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #log = inject(LogProvider);

  /** Answers whether its changes were stored. The user has heard and read of every failure. */
  async actionTransaction(sale: Transaction, chosen: Choices): Promise<boolean> {
    const choices = this.#withoutVainWork(sale, chosen);
    // An object rather than a string, so that #payAndSave can change the wording which the catch
    // below will use.
    const progress = { failure: 'Could not take payment for' };
    let isStored = false;
    try {
      const payment = choices.markPaid && (await this.#payments.choosePayment(sale, choices.selectedPaymentMethod));
      // Read before the work is done, because marking the sale collected may change the answer.
      // #runAutomatedActions needs to know how it stood beforehand.
      const collects = choices.markCollected && sale.awaitsCollection;
      const act = () => this.#payAndSave(sale, choices, payment, progress);
      // The attempt spans the charge and the save alike. Without a payment there is nothing to
      // track, and the work runs directly.
      await (payment ? this.#attempts.during(payment.method, payment.amount, act) : act());
      // Set before the automated actions, so a failure in them is reported but still answers true:
      // the changes are stored by then.
      isStored = true;
      if (choices.executeAutomatedActions) await this.#runAutomatedActions(sale, choices, collects);
      // Compares identity: #withoutVainWork hands back the same object unless it dropped
      // something, and then the sound of success stays away.
      if (choices === chosen) this.#feedback.play('actioned');
    } catch (error) {
      this.#log.handleError(error);
      this.#feedback.refuse(`${progress.failure} ${sale.TransactionIds}.`);
    }
    return isStored;
  }

  /** Nothing is left to do on what was voided or returned, and no customer may hear that it is ready. */
  #withoutVainWork(sale: Transaction, choices: Choices): Choices {
    if (!sale.isWithdrawn || !(choices.markDone || choices.markCollected)) return choices;
    // A refund is found beside its order, whose number it has. What it pays out may still be printed.
    const executeAutomatedActions = choices.executeAutomatedActions && sale.takesBack;
    if (!sale.takesBack)
      this.#feedback.refuse(`${sale.TransactionIds} was voided or returned. There is nothing left to do on it.`);
    // A copy, as the chosen object serves the other scans too. Payment and extra field stay as
    // chosen: a voided sale with markPaid and markDone keeps markPaid, and the gate decides on
    // that.
    return { ...choices, markDone: false, markCollected: false, executeAutomatedActions };
  }

  async #payAndSave(
    sale: Transaction,
    choices: Choices,
    payment: ScanPayment | false,
    progress: { failure: string },
  ): Promise<void> {
    // The money comes first. When the payment is skipped, isPaid is false and the other changes
    // are still saved below.
    const isPaid = payment && (await this.#payments.payTransaction(sale, payment));
    const value = await this.#askExtraField(sale, choices);
    progress.failure = 'Could not action';

    if (isPaid) {
      // The answer of recordWork is ignored here, since the payment alone is reason enough to
      // save.
      const saved = await this.#charges.store([sale], {
        work: () => {
          recordWork(sale, choices, value);
          // Meant for money taken in: 40 paid on 40 leaves 0 due and adds the status, while paying
          // out a credit of -15 does not.
          if (payment.amount > 0 && sale.TotalDue <= 0) sale.addPaidOrCompletedStatusUponFullPayment();
        },
        // A missing row is passed on as it is, so that #takeOver finds nothing and throws.
        save: () => sale.submit({ cloudOnly: true }).then((row) => row && [row]),
      });
      this.#takeOver(sale, saved?.at(0));
    } else if (recordWork(sale, choices, value)) {
      await this.#save(sale, { cloudOnly: true });
    } else {
      // Nothing to store is no failure: there is no toast, but the automated actions still follow.
      return;
    }
    this.#toasts.toast(`Transaction ${sale.TransactionIds} actioned.`);
  }

  /**
   * A value chosen beforehand is used for each sale; an empty one opens the dialog with what the
   * slot holds now. No dialog opens when the sale has no such slot.
   */
  async #askExtraField(sale: Transaction, choices: Choices): Promise<string | undefined> {
    const [field, slot] = [choices.selectedExtraField, slotOf(sale, choices)];
    if (!field || !slot) return undefined;
    const ask = () => firstValueFrom(this.#entryForms.showExtraFieldDialog(field, slot.Value as string | undefined));
    return choices.extraFieldValue || ((await ask()) ?? undefined);
  }

  /**
   * Changes made by the chosen actions are saved before the collection triggers run. Those run
   * only for a sale that was waiting to be collected, so scanning it again does not repeat them.
   */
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
      return untilDone((onDone) => this.#actions.processTransactionActions(sale, ids, triggersOf(choices), { onDone }));
    }
    this.#toasts.toast('No actions selected.');
    return false;
  }

  async #save(sale: Transaction, options: { cloudOnly: boolean }): Promise<void> {
    this.#takeOver(sale, await this.#saved.submit(sale, options));
  }

  /**
   * Turns a save without a result into an error, which actionTransaction reports. Otherwise the
   * scanned object itself is refilled, so whoever holds it goes on with the stored state.
   */
  #takeOver(sale: Transaction, saved: SavedTransaction | null | undefined): void {
    if (!saved) throw new Error(`${sale.TransactionIds} was not saved.`);
    this.#saved.refill(sale, saved);
  }
}

/**
 * Finds the field by name on the customer or on the sale, as its target says. Undefined when no
 * field is to be set, the sale has no customer, or the owner lacks the field.
 */
function slotOf(sale: Transaction, { setExtraField, selectedExtraField: field }: Choices) {
  const owner = field?.Target === ExtraFieldTarget.Customer ? sale.Customer : sale;
  return setExtraField ? owner?.ExtraDataArray.find(({ Name }) => Name === field?.Name) : undefined;
}

/** Answers whether there was anything to do. */
function recordWork(sale: Transaction, choices: Choices, fieldValue: string | undefined): boolean {
  const slot = slotOf(sale, choices);
  // Marking counts as work only where the sale tracks it. With markDone alone on a sale without
  // ProgressTracking the answer is false, and #payAndSave saves nothing.
  const processes = choices.markDone && sale.ProgressTracking;
  const collects = choices.markCollected && sale.CollectionTracking;
  if (slot) sale.setExtraField(fieldValue, slot);
  if (processes) sale.markProcessed(100);
  if (collects) sale.markCollected('');
  return !!fieldValue || processes || collects;
}
