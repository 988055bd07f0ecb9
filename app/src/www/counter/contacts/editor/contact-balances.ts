/*
 * Works out how far the entered points and credit are from the stored balances, asks for a reason
 * for each difference and posts it. Call validateLedgerReasons first, as saveLedgerAdjustments
 * does not check the reasons again. Each post moves the draft's baseline before the answer is in.
 * Success brings the new balance to the sale and clears the reason, while failure moves the
 * baseline back and corrects the copies of the contact. The differences all rest on the draft's
 * contact, baseline and pending figures, which this class shares with the editor.
 */
import { inject, Injectable, signal } from '@angular/core';
import { ContactsApiProvider } from '@core/databases/contacts-api-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { unknownWhether } from '@core/http/call-outcome';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { StorageProvider } from '@core/storage/storage-provider';
import { Utilities } from '@core/utilities/utilities';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import { ModelFactory } from '@model/model-factory';
import { formatCreditReason, isCreditReasonValid } from '@model/transaction/ledger';
import { firstValueFrom } from 'rxjs';
import { SpendableBalances } from '@www/payments/gate/spendable-balances';
import { type Balance, ContactDraft } from './contact-draft';

const FAILURE_TOAST_MS = 7000;

/** Why a balance is being changed. */
class ChangeReason {
  readonly reason = signal('');
  readonly notes = signal('');

  get text(): string {
    return formatCreditReason(this.reason(), this.notes());
  }

  clear(): void {
    this.reason.set('');
    this.notes.set('');
  }
}

/** A contact's record never carries a changed balance: each change is posted to a ledger, with a reason. */
@Injectable()
export class ContactBalances {
  readonly #backend = inject(ContactsApiProvider);
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #draft = inject(ContactDraft);
  readonly #factory = inject(ModelFactory);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);
  readonly #spendable = inject(SpendableBalances);
  readonly #storage = inject(StorageProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #utilities = inject(UtilitiesProvider);

  readonly inStoreCreditReason = new ChangeReason();
  readonly pointsReason = new ChangeReason();

  /** What was entered, less what comes to the stored balances without it. */
  get entered(): Record<Balance, number> {
    // With a baseline of 20 and 5 pending, the field shows 25, which makes 20 entered and no
    // difference. Typing 30 makes 25 entered, a difference of 5. Without taking off the pending
    // part, an untouched field would count as a change.
    const { InStoreCredits, TotalPoints } = this.#draft.selectedContact();
    const pending = this.#draft.pending();
    return {
      InStoreCredits: Utilities.roundTo((InStoreCredits ?? 0) - pending.InStoreCredits, 2),
      TotalPoints: (TotalPoints ?? 0) - pending.TotalPoints,
    };
  }

  get inStoreCreditsChanged(): boolean {
    return this.#creditDifference !== 0;
  }

  get totalPointsChanged(): boolean {
    return this.#pointsDifference !== 0;
  }

  get #creditDifference(): number {
    // Rounded once more, because subtracting decimals can leave a tiny remainder: 0.3 - 0.1 gives
    // 0.19999999999999998. Such a remainder would pass for a change.
    return Utilities.roundTo(this.entered.InStoreCredits - this.#draft.baseline().InStoreCredits, 2);
  }

  get #pointsDifference(): number {
    return this.entered.TotalPoints - this.#draft.baseline().TotalPoints;
  }

  validateLedgerReasons(): boolean {
    // An unchanged balance needs no reason. The check stops at the first one missing, so a single
    // toast appears, for the credit before the points.
    return (
      (!this.inStoreCreditsChanged ||
        this.#isGiven(this.inStoreCreditReason, 'Select a reason for the in-store credit change')) &&
      (!this.totalPointsChanged || this.#isGiven(this.pointsReason, 'Select a reason for the loyalty points change'))
    );
  }

  /** The two run side by side, and usually answer after the editor has closed. */
  saveLedgerAdjustments(): void {
    // Both methods run up to their first await right here, so the baselines have moved before this
    // method returns. The differences are passed as arguments because they can no longer be
    // computed after that move.
    const adjustments = [
      ...(this.inStoreCreditsChanged ? [this.#saveInStoreCreditAdjustment(this.#creditDifference)] : []),
      ...(this.totalPointsChanged ? [this.#saveLoyaltyPointsAdjustment(Math.round(this.#pointsDifference))] : []),
    ];
    // A toast replaces the one before it, so the failures come last, and together.
    void Promise.all(adjustments).then((failures) => {
      // A success resolves to undefined and is filtered out. Two failures are joined into one
      // text, and without a failure no toast is shown.
      if (failures.some(Boolean)) this.#toasts.toastError(failures.filter(Boolean).join(' '), '', FAILURE_TOAST_MS);
    });
  }

  #isGiven({ reason, notes }: ChangeReason, request: string): boolean {
    if (isCreditReasonValid(reason(), notes())) return true;
    // Without a reason the text only asks for one. If a reason is chosen and the pair is still not
    // valid, it asks for a description too.
    this.#toasts.toast(request + (reason() ? ' and describe it.' : '.'));
    return false;
  }

  /** Each of the two gives what went wrong, if anything. */
  async #saveInStoreCreditAdjustment(Amount: number): Promise<string | undefined> {
    // The amount is the signed change and not the new balance: going from 20 to 25 stores 5, going
    // from 20 to 12 stores -8.
    const row = Object.assign(this.#factory.createInStoreCredit(), {
      ContactId: this.#draft.selectedContact().ContactId,
      AddedByUserId: this.#state.currentStoreUser?.UserId,
      Amount,
      Notes: this.inStoreCreditReason.text,
    });
    this.#moveBaseline('InStoreCredits', Amount);
    try {
      await firstValueFrom(this.#storage.saveInStoreCredit(row));
    } catch (error) {
      // The error ends here and becomes a text. If it were passed on, Promise.all would reject and
      // the joined toast would never be shown, not even for the other balance.
      this.#log.handleError(error);
      this.#revertBalancePrediction('InStoreCredits', Amount);
      return 'Unable to adjust the in-store credit. The balance has been left unchanged.';
    }
    this.#showOnSale('InStoreCredits');
    // Cleared on success only, so that a failed change keeps its reason for another try.
    this.inStoreCreditReason.clear();
    this.#toasts.toast(`In-store credit adjusted by ${this.#utilities.formatCurrency(Amount, true)}.`);
    return undefined;
  }

  async #saveLoyaltyPointsAdjustment(delta: number): Promise<string | undefined> {
    const { ContactId } = this.#draft.selectedContact();
    this.#moveBaseline('TotalPoints', delta);
    // Offline this is false and nothing is sent. The baseline has moved by then, so this case too
    // has to reach the revert below.
    const outcome =
      this.#connection.IsOnline &&
      (await firstValueFrom(this.#backend.adjustLoyaltyPoints(ContactId, delta, this.pointsReason.text)));
    // An answer alone is not enough: its reply has to be truthy before the points count as
    // adjusted.
    if (outcome && outcome.kind === 'answered' && outcome.reply) {
      this.#showOnSale('TotalPoints');
      this.pointsReason.clear();
      this.#toasts.toast(`Loyalty points adjusted by ${delta}.`);
      return undefined;
    }
    this.#revertBalancePrediction('TotalPoints', delta);
    if (!outcome) return 'Loyalty points can only be adjusted while online. The points have been left unchanged.';
    // When the outcome is notReached, the text leaves open whether the points were changed instead
    // of saying that they were not.
    return outcome.kind === 'notReached'
      ? unknownWhether('the loyalty points were adjusted', "the customer's points")
      : 'Unable to adjust the loyalty points. The points have been left unchanged.';
  }

  /** Moved before the answer comes, so that a second save in the meantime does not post the change again. */
  #moveBaseline(balance: Balance, by: number): void {
    // Based on the latest value and touching one balance only, since the other adjustment may be
    // changing its own at the same time.
    this.#draft.baseline.update((baseline) => ({
      ...baseline,
      [balance]: Utilities.roundTo(baseline[balance] + by, 2),
    }));
  }

  /** The sale reads its customer again once the editor has closed, which can be before the change is stored. */
  #showOnSale(balance: Balance): void {
    const sale = this.#state.currentTransaction;
    // The sale can have ended or passed to another customer while the answer was on its way.
    if (sale?.Customer?.ContactId !== this.#draft.selectedContact().ContactId) return;
    // The baseline was moved before the call, so it already includes the change.
    sale.Customer[balance] = this.#draft.baseline()[balance];
    sale.keepLocally();
    void this.#spendable.refresh(sale.Customer);
  }

  #revertBalancePrediction(balance: Balance, by: number): void {
    // The opposite of the earlier move: 20 that went to 25 comes back to 20.
    this.#moveBaseline(balance, -by);
    const contact = this.#draft.selectedContact();
    const { currentContact, currentTransaction: sale } = this.#state;
    // The draft, the current contact and the customer on the sale can be separate objects for one
    // person. Each is matched by its id, so a missing copy or somebody else's record is left
    // alone.
    for (const copy of [contact, currentContact, sale?.Customer]) {
      if (copy?.ContactId === contact.ContactId) copy[balance] = this.#draft.baseline()[balance];
    }
    if (contact.Id) contact.updateLocalDb().subscribe();
    if (currentContact?.ContactId === contact.ContactId) this.#state.refreshContact();
    if (sale?.Customer?.ContactId === contact.ContactId) sale.keepLocally();
    // The balance was changed in place, so the signal has to be set again before the fields show
    // the figure that was put back.
    this.#draft.republishSelectedContact();
  }
}
