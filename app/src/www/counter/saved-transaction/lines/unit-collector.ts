/*
 * Records units as collected in one of two ways: through the settlement when they complete the
 * collection while money is owing, otherwise after asking for notes. Both ways answer whether the
 * units were really collected, and only then does the success toast appear. The way with notes
 * loads the latest copy after the dialog, checks it again, saves it and applies the result to the
 * shown transaction and the list. The event actions start last and are not waited for.
 */
import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import type { Transaction } from '@model/transaction/transaction';
import { firstValueFrom } from 'rxjs';
import { EventActions, FIRES } from '../actions/event-actions';
import { SavedTransactions } from '../actions/saved-transactions';
import { Settling } from '../actions/settling';
import type { UnitSelection } from '../actions/work-recorder';
import { TransactionHistoryService } from '../queries/transaction-history-service';
import { WorkDialogs } from '../work-dialogs/work-dialogs';

/** Hands chosen units back. The last of them do not leave the shop without the settlement while money is owing. */
@Injectable({ providedIn: 'root' })
export class UnitCollector {
  readonly #actions = inject(EventActions);
  readonly #history = inject(TransactionHistoryService);
  readonly #saved = inject(SavedTransactions);
  readonly #settling = inject(Settling);
  readonly #workDialogs = inject(WorkDialogs);
  readonly #toasts = inject(ToastProvider);
  readonly #log = inject(LogProvider);

  async collect(shown: Transaction, units: UnitSelection[], list?: readonly Transaction[]): Promise<void> {
    // Judged on the copy on screen, so the user is told without any loading. The later check on
    // the loaded copy covers units collected elsewhere.
    if (shown.FullyCollected) return void this.#toasts.toast('This transaction has already been marked as collected.');
    return this.collectUnits(shown, units, list);
  }

  /** As `collect`, also for a transaction that is fully collected. */
  async collectUnits(shown: Transaction, units: UnitSelection[], list?: readonly Transaction[]): Promise<void> {
    this.#log.log(['Collect clicked for items: ', units]);

    const isCollected = this.#history.unitsCompleteCollectionWithMoneyOwing(shown, units)
      ? await this.#throughSettlement(shown, units, list)
      : await this.#withNotes(shown, units, list);
    // The ways that end in false have either been cancelled or refused, so success must not be
    // announced for them.
    if (isCollected) this.#toasts.toast('Marked collected successfully!');
  }

  async #throughSettlement(shown: Transaction, units: UnitSelection[], list?: readonly Transaction[]) {
    const unitsToCollect = this.#history.toUnitsToCollect(units);
    const result = await this.#settling.settle(shown, { mode: 'collect', unitsToCollect }, list);
    // A settlement can end without a transaction, or with one whose units were not collected;
    // neither counts as handed back.
    return !!result?.transaction && result.collected;
  }

  async #withNotes(shown: Transaction, units: UnitSelection[], list?: readonly Transaction[]) {
    // Without the default, firstValueFrom would reject when the dialog closes without giving a
    // value.
    const notes = await firstValueFrom(this.#workDialogs.askCollectionNotes(), { defaultValue: null });
    // Only null means cancelled. Empty notes are a valid answer and the collection goes on.
    if (notes === null) return false;
    this.#log.log(['Collecting item: ', units]);
    // Loaded after the dialog, because the transaction may have changed while the user was typing.
    const working = await this.#saved.latest(shown);
    if (!working || this.#saved.refuseWithdrawn(shown, working)) return false;
    // Stops only if every chosen unit is already collected. With units 1 and 2 chosen and just
    // unit 1 collected elsewhere, it goes on.
    if (units.every((unit) => isCollected(working, unit))) {
      this.#toasts.toast('This has already been marked as collected on another device.');
      return false;
    }
    const saved = await firstValueFrom(this.#history.markItemsCollected(working, notes, units));
    if (!saved) return false;
    // Has to be read before the saved state is applied, which may turn the shown transaction into
    // a completed one. The actions need to know what it was before.
    const wasCompleted = shown.IsCompleted;
    this.#saved.applySaved(shown, list, saved);
    void this.#actions.run(shown, FIRES.handedOver(shown, { wasCompleted }));
    return true;
  }
}

/**
 * The key is converted to a number because the Id of a collection is one, and a strict comparison
 * with text would never match. A line that is not found counts as not collected.
 */
function isCollected({ TransactionDetails }: Transaction, { Id, Key }: UnitSelection): boolean {
  const line = TransactionDetails.find(({ TransactionDetailId }) => TransactionDetailId === Id);
  return !!line?.Collections.some((collection) => collection.Id === Number(Key));
}
