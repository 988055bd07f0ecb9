/*
 * Lets the cashier fill in one extra field and stores the answer on the transaction or on its
 * customer. The dialog opens on a copy of what is shown, but the answer is written into the latest
 * known state, fetched after the dialog has closed. Only a successful save reaches the caller's
 * transaction, and after that the register's actions for this field run and may lead to a second
 * save.
 */
import { inject, Injectable } from '@angular/core';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { ExtraFieldTarget } from '@core/utilities/field-lists';
import type { ExtraField } from '@model/company/extra-field';
import { writeExtraData } from '@model/transaction/rebuild-transaction';
import { TriggerAction } from '@model/templates/trigger-action';
import type { Transaction } from '@model/transaction/transaction';
import { EntryFormDialogProvider } from '@shared/entry-form/entry-form-dialog-provider';
import type { NameValue } from '@core/utilities/name-value';
import { ActionsProvider } from '@www/messaging/actions/actions-provider';
import { untilDone } from '@www/messaging/actions/until-done';
import { firstValueFrom } from 'rxjs';
import { Refusals } from './refusals';
import { SavedTransactions } from './saved-transactions';

/** Asks for the value of one extra field of a transaction or its customer, saves it and runs the actions that react. */
@Injectable({ providedIn: 'root' })
export class ExtraFieldSetter {
  readonly #busy = inject(Busy);
  readonly #state = inject(StateProvider);
  readonly #saved = inject(SavedTransactions);
  readonly #refusals = inject(Refusals);
  readonly #actions = inject(ActionsProvider);
  readonly #entryForm = inject(EntryFormDialogProvider);
  readonly #log = inject(LogProvider);

  /**
   * Resolves with the caller's transaction once the value is saved, and with null if the right or
   * the field is lacking, no usable answer came or the save failed.
   */
  async set(field: ExtraField, shown: Transaction): Promise<Transaction | null> {
    this.#log.log(['Setting exta field...', field]);
    const isForCustomer = field.Target === ExtraFieldTarget.Customer;
    if (isForCustomer && this.#refusals.lacks('canEditContact')) return null;
    const entryOf = (sale: Transaction | null) =>
      (isForCustomer ? sale?.Customer : sale)?.ExtraDataArray?.find(({ Name }) => Name === field.Name);
    const known = entryOf(this.#saved.copyOf(shown));
    if (!known) return null;

    const current = typeof known.Value === 'string' ? known.Value : '';
    const answer = await firstValueFrom(this.#entryForm.showExtraFieldDialog(field, current));
    // Undefined is a dialog left without an answer. An empty answer goes on and clears the field,
    // unless the field is required.
    if (answer === undefined || (!answer && field.IsRequired)) return null;
    // Fetched only now, so that what others changed while the dialog was open is kept. The entry
    // must be looked up again, because the one found before belongs to another copy.
    const working = await this.#saved.latestKnown(shown);
    const entry = entryOf(working);
    if (!working || !entry) return null;
    // Quotes are dropped and all else stays: O'Neil "9:30" is stored as ONeil 9:30.
    entry.Value = answer.replace(/['"]/g, '');

    const isSaved = await (isForCustomer ? this.#saveCustomer(working, entry) : this.#saveTransaction(working));
    if (!isSaved) {
      await this.#saved.showStored(shown);
      return null;
    }
    this.#saved.refill(shown, working);

    // Emptying a field is not setting it.
    if (entry.Value && (await this.#runReactingActions(field, working)))
      this.#saved.refill(shown, await this.#saved.save(working));
    return shown;
  }

  /** The customer may have changed since the transaction was opened. */
  async #saveCustomer({ Customer: customer }: Transaction, entry: NameValue): Promise<boolean> {
    if (!customer) return false;
    // Set aside because taking over the stored customer may overwrite the entry. It is put back
    // before the save and compared after it: an entry that then holds another value counts as not
    // saved.
    const { Value } = entry;
    const stored = await this.#busy.during(customer.getById());
    if (stored) customer.updateFrom(stored);
    entry.Value = Value;
    return !!(await this.#saved.written(customer.saveContact())) && entry.Value === Value;
  }

  async #saveTransaction(working: Transaction): Promise<boolean> {
    working.addEditHistory();
    writeExtraData(working, { stateProvider: this.#state });
    const saved = await this.#saved.save(working);
    // The actions run on this object and it may be saved again, so it has to carry what the first
    // save returned.
    working.updateFrom(saved);
    return !!saved;
  }

  /** Resolves when they have run, with whether one of them changed the transaction. */
  async #runReactingActions(field: ExtraField, transaction: Transaction): Promise<boolean> {
    const { currentRegister, Store } = this.#state;
    const trigger = TriggerAction.EXTRA_FIELD_SET;
    // Keeps the register's order. An id that the store has no action for drops out, as does an
    // action tied to another field.
    const reacting = (currentRegister?.RegisterActions ?? []).filter(
      (id) => Store?.Actions.find(({ ActionId }) => ActionId === id)?.ActionExtraData.ExtraFieldName === field.Name,
    );
    if (!reacting.length) return false;

    return untilDone((onDone) => this.#actions.processTransactionActions(transaction, reacting, [trigger], { onDone }));
  }
}
