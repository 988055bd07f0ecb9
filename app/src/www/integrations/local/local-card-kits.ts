/*
 * Runs both card flows against the local back-end. Each kit shows the same form through the shared
 * base class, posts what was typed to a CardSimulator action, and translates the reply into the
 * answers or handler calls of its contract. The form is created by hand, outside any template, so
 * the caller has to take it away again through destroy or unmount.
 */
import { ApplicationRef, createComponent, inject, Injectable, outputBinding } from '@angular/core';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { firstValueFrom } from 'rxjs';
import type { CheckoutCard, CheckoutHandlers, CheckoutKit, CheckoutSession } from '../card-kits/checkout-kit';
import type { StripeAnswer, StripeCard, StripeKit } from '../card-kits/stripe-kit';

/** What both stand-ins are made of: a card form, and the local back-end's simulated processors. */
abstract class LocalCardKit {
  readonly #application = inject(ApplicationRef);
  readonly #http = inject(HttpServiceProvider);

  protected async showForm(host: HTMLElement, onChange: (isValid: boolean) => void, onEnter = (): void => undefined) {
    const { CardForm } = await import('./card-form/card-form');
    const hostElement = host.appendChild(document.createElement('card-form'));
    const view = createComponent(CardForm, {
      environmentInjector: this.#application.injector,
      hostElement,
      bindings: [outputBinding('edited', onChange), outputBinding('entered', onEnter)],
    });
    // A view made with createComponent takes no part in change detection until it is attached, so
    // the form would not refresh without this.
    this.#application.attachView(view.hostView);
    // Takes away only the element appended above; the caller's host stays and can be mounted on
    // again.
    const remove = () => {
      view.destroy();
      hostElement.remove();
    };
    return { form: view.instance, remove };
  }

  /**
   * Gives the reply without the kind of outcome, so callers recognise a failure by a missing
   * reply. The body can hold a card number, which logRequest keeps out of the log.
   */
  protected async ask<T>(action: string, body: object): Promise<T | null> {
    const flags = { withAuth: false, checkToken: false, retryOnFailure: false, logRequest: false };
    const call = this.#http.send<T>({ method: 'POST', path: `CardSimulator/${action}`, body, ...flags });
    return (await firstValueFrom(call)).reply;
  }
}

@Injectable()
export class LocalStripeKit extends LocalCardKit implements StripeKit {
  async mountCard(host: HTMLElement, _account: string, onChange: (problem: string) => void): Promise<StripeCard> {
    // The form reports validity and no message, so any edit passes the empty text and clears the
    // last complaint.
    const { form, remove } = await this.showForm(host, () => onChange(''));
    return {
      confirmNewCard: async (clientSecret) => {
        // An incomplete card is answered here, with the fields' errors shown and no request made.
        const card = form.card();
        if (card) return this.#confirm({ clientSecret, card });
        form.showValidation();
        return { error: { message: 'Your card details are incomplete.' } };
      },
      confirmStoredCard: (clientSecret, storedCardId) => this.#confirm({ clientSecret, storedCardId }),
      // Without a reply this is undefined, which the contract takes as not yet known, and not
      // false.
      isPaid: async (clientSecret) => (await this.ask<{ isPaid: boolean }>('GetIntent', { clientSecret }))?.isPaid,
      destroy: remove,
    };
  }

  async #confirm(confirmation: object): Promise<StripeAnswer> {
    const reply = await this.ask<{ error?: string; Error?: string }>('ConfirmIntent', confirmation);
    // No reply becomes a message of its own, and an error is accepted under either spelling. A
    // reply with neither gives an empty answer, which means paid.
    const message = reply ? (reply.error ?? reply.Error) : 'The card processor could not be reached.';
    return message ? { error: { message } } : {};
  }
}

@Injectable()
export class LocalCheckoutKit extends LocalCardKit implements CheckoutKit {
  async mountCard(host: HTMLElement, { id }: CheckoutSession, handlers: CheckoutHandlers): Promise<CheckoutCard> {
    const { form, remove } = await this.showForm(
      host,
      (isValid) => handlers.onChange(isValid),
      () => handlers.onEnter(),
    );
    // A result code goes to onCompleted even when it is a refusal. onError is for a reply without
    // a code, "ERROR", or no reply at all, "NETWORK_ERROR".
    const submit = async () => {
      const reply = await this.ask<{ resultCode?: string }>('SubmitSession', { id, card: form.card() });
      if (reply?.resultCode) handlers.onCompleted(reply.resultCode);
      else handlers.onError(reply ? 'ERROR' : 'NETWORK_ERROR');
    };
    return { showValidation: () => form.showValidation(), submit: () => void submit(), unmount: remove };
  }
}
