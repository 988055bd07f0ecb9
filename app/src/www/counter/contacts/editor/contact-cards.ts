/*
 * Shows a contact's saved cards and deletes one after a confirmation. The card's type decides who
 * is asked: Stripe through its provider, or the app's own pay method through a token call. A card
 * leaves the list only when the deletion has delivered something truthy, so one that could not be
 * deleted stays on show.
 */
import { Component, inject, input, viewChild } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import type { Contact, CreditCard } from '@model/contact/contact';
import { OwnPayProcessorId } from '@model/payment-method/payment-processor';
import { ownPaymentMethods } from '@model/payment-method/store-methods';
import { SavedCards } from '@www/payments/saved-cards/saved-cards';
import { StripeProvider } from '@www/payments/stripe/stripe-provider';
import { map, type Observable } from 'rxjs';

/** The cards that the processors keep for a contact, each of which can be deleted there. */
@Component({
  selector: 'contact-cards',
  imports: [SavedCards],
  templateUrl: './contact-cards.html',
})
export class ContactCards {
  /** None while the contact has not been stored. */
  readonly contact = input<Contact>();

  readonly #busy = inject(Busy);
  readonly #dialogs = inject(DialogProvider);
  readonly #http = inject(HttpServiceProvider);
  readonly #state = inject(StateProvider);
  readonly #stripe = inject(StripeProvider);
  readonly #toasts = inject(ToastProvider);
  /**
   * Reading a required view child before the view exists throws. Here it is read only after a card
   * has been deleted, when the list has long been rendered.
   */
  private readonly list = viewChild.required(SavedCards);

  protected async deleteCard(card: CreditCard): Promise<void> {
    const text = 'Are you sure you want to delete this card?';
    if (!(await this.#dialogs.confirm({ title: 'Confirm delete card', text, yes: 'Yes delete' }))) return;
    const deletion = this.#deletionOf(card);
    if (!deletion) return;

    // Both kinds of deletion are judged by this one test. The token call is mapped to true or
    // false, while for Stripe it is the provider's own result that counts.
    if (await this.#busy.during(deletion)) {
      this.list().remove(card);
      this.#toasts.toast('Card deleted successfully.');
    } else {
      this.#toasts.toastError('Error deleting card. Please try again later.');
    }
  }

  /** Nothing when the store does not use the card's processor. */
  #deletionOf(card: CreditCard): Observable<unknown> | undefined {
    const methods = ownPaymentMethods(this.#state.Store);
    if (card.Type === 'Stripe') {
      // The first method with a StripeUserId supplies the account. Without one there is no account
      // to delete from, and no deletion is made.
      const account = methods.find(({ StripeUserId }) => StripeUserId)?.StripeUserId;
      return account ? this.#stripe.deleteCard(card, account) : undefined;
    }
    const ownPay = methods.find(({ ProcessorSettings }) => ProcessorSettings?.PaymentProcessorId === OwnPayProcessorId);
    // The type has to be the app's name followed by pay: with an appName of Shop, only "Shop pay"
    // matches. Any other type gives undefined, even if the store has such a method.
    return ownPay && card.Type === `${this.#state.appName} pay`
      ? this.#deleteToken(card, ownPay.PaymentMethodId)
      : undefined;
  }

  /** An empty answer is a success, but no answer is not. */
  #deleteToken(card: CreditCard, paymentMethodId: string): Observable<boolean> {
    // The contact's id stands for the shopper and the card's PayLoad for the stored card, so both
    // have to be those the card was saved under.
    const shopperReference = this.contact()?.ContactId;
    const query = toQuery({ shopperReference, recurringDetailReference: card.PayLoad, paymentMethodId });
    // An answer without a reply gives true, an answer with an errorCode gives false, and so does
    // any other kind of outcome. Retrying is turned off for this request.
    return this.#http
      .send<{ errorCode?: string }>({
        method: 'DELETE',
        path: `PaymentProcessors/DeleteToken/?${query}`,
        retryOnFailure: false,
      })
      .pipe(map((outcome) => outcome.kind === 'answered' && !outcome.reply?.errorCode));
  }
}
