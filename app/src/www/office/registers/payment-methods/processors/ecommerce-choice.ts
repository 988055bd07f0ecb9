/*
 * Switches online payments on or off for one payment method. Switching on takes a confirmation, a
 * register and a call to the back-end, and then the store's methods are brought into line; a
 * refusal along the way counts as switching off. The switch on the page moves first and is
 * corrected if the call fails.
 */
import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { NameValue } from '@core/utilities/name-value';
import type { PaymentMethod } from '@model/payment-method/payment-method';
import { SingleSelector } from '@shared/selection/single-selector';
import { firstValueFrom } from 'rxjs';
import { ownPaymentMethods } from '@model/payment-method/store-methods';
import { PaymentMethodSettingsService } from '../payment-method-settings-service';

const QUESTION =
  'You are about to set this payment method for Ecommerce and Online transactions.<br><br>' +
  'Only one payment method can be selected for this purpose, so your previously selected payment method will be deselected.<br>';

/** Chooses the store's one method for online payments, and the register that takes them. */
@Injectable({ providedIn: 'root' })
export class EcommerceChoice {
  readonly #busy = inject(Busy);
  readonly #dialogs = inject(DialogProvider);
  readonly #http = inject(HttpServiceProvider);
  readonly #methods = inject(PaymentMethodSettingsService);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);

  /** Switching off only edits the method; the page's Save stores that. */
  async setForEcommerce(method: PaymentMethod, wasOn: boolean): Promise<void> {
    const methodId = method.PaymentMethodId;
    // Shows the new position while the questions and the call are still under way.
    this.#methods.usedForEcommerceOnline.set(!wasOn);
    // Switching off asks nothing. A "No", or a register dialog closed without a choice, also
    // leaves registerId undefined and so takes the next branch.
    const registerId = !wasOn && (await this.#confirm()) ? await this.#getEcommerceRegister() : undefined;
    if (!registerId) {
      this.#methods.editLinks(methodId, { EcommerceRegisterId: null });
    } else if (await this.#send(method, registerId)) {
      // The back-end has stored the choice, so the records change and not just the edited copy.
      // Going through the store's methods also clears the former one: if A had the register and B
      // is chosen, B gets it and A gets null.
      for (const { PaymentMethodId: id } of ownPaymentMethods(this.#state.Store))
        this.#methods.applyLinks(id, { EcommerceRegisterId: id === methodId ? registerId : null });
      this.#toasts.toast(`${method.Name} has been successfully setup for Ecommerce and Online transactions`);
    } else {
      // During the call the user may have opened another method, whose switch must stay as it is.
      if (this.#methods.editedId() === methodId) this.#methods.usedForEcommerceOnline.set(false);
      this.#toasts.toast('Unable to setup payment method for Ecommerce and Online transactions. Try again later.');
    }
  }

  #confirm(): Promise<boolean> {
    return this.#dialogs.confirm({
      title: 'Set payment method for Ecommerce and Online',
      text: QUESTION,
      yes: 'Yes, set payment method for Ecommerce & Online',
      no: 'No',
    });
  }

  async #getEcommerceRegister(): Promise<string | undefined> {
    const registers = this.#state.Store?.Registers ?? [];
    // A single register leaves nothing to ask. With none at all, the dialog opens with an empty
    // list.
    if (registers.length === 1) return registers[0].RegisterId;

    const dialog = this.#dialogs.openDialog<SingleSelector, NameValue>(SingleSelector);
    const { title, subtitle, choices } = dialog.componentInstance;
    title.set('Select register');
    subtitle.set('Select register for Ecommerce / Online payments');
    choices.set(registers.map(({ RegisterId, Name }) => new NameValue({ Key: RegisterId, Name })));
    // Closing the dialog without a choice gives no result, and so undefined.
    return (await firstValueFrom(dialog.afterClosed()))?.Key;
  }

  async #send(method: PaymentMethod, registerId: string): Promise<boolean> {
    const path = `paymentMethods/SetForEcommerce?${toQuery({ registerId })}`;
    const reply = await this.#busy.during(this.#http.postObject<boolean | { Error?: string }>(path, method));
    // The reply is either a plain boolean or an object that may carry an Error. Null also has the
    // type 'object', hence the check of the reply itself: true and {} succeed, while false, null
    // and { Error: 'x' } fail.
    return typeof reply === 'object' ? !!reply && !reply.Error : !!reply;
  }
}
