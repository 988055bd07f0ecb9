/*
 * Records an online payment on a booking and sends the booking to the back-end. For a paid booking
 * markPaid runs first and saves it in the browser, so that it outlasts a failed call or a reload.
 * The saved copy is dropped only once place has a reply without an error. Refusals are returned as
 * values, and the wizard decides by their text what happens next.
 */
import { inject, Injectable } from '@angular/core';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { StateProvider } from '@core/state/state-provider';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { PaymentMethod } from '@model/payment-method/payment-method';
import { TriggerAction } from '@model/templates/trigger-action';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode } from '@model/transaction/transaction-status';
import { ActionsProvider } from '@www/messaging/actions/actions-provider';
import { firstValueFrom } from 'rxjs';
import { KeptBookings } from './kept-bookings';

const NOT_PLACED = 'Your booking could not be placed. Please check the connection and try again.';

interface Refusal {
  Error: string;
  /** What was paid for can never be booked. */
  StartAnew?: boolean;
}

/** Hands a finished booking to the back-end. */
@Injectable({ providedIn: 'root' })
export class BookingPlacer {
  readonly #actions = inject(ActionsProvider);
  readonly #factory = inject(ModelFactory);
  readonly #http = inject(HttpServiceProvider);
  readonly #kept = inject(KeptBookings);
  readonly #state = inject(StateProvider);

  /** From here on the booking is kept until the back-end has accepted it. Stripe's charge is found by its GUID. */
  markPaid(booking: Transaction, method: PaymentMethod, processorRef: string): Promise<void> {
    booking.isPaidOnline = true;
    booking.ProcessorRef = processorRef;
    // A method with a StripeUserId gets no payment line here. For others the whole TotalDue is
    // entered, unsaved, because keep saves the booking right after.
    if (!method.StripeUserId) booking.addPayment(booking.TotalDue, method, { persist: false });
    return this.#kept.keep(booking);
  }

  /** Gives the stored booking, on which the listed actions then run. */
  async place(booking: Transaction, actionIds: string[]): Promise<{ placed: Transaction } | Refusal> {
    // The same booking may come here again after a refusal, so the statuses are added only while
    // BOOKED is missing.
    if (!booking.hasStatus(TransactionStatusCode.BOOKED)) booking.addNonInvoiceStatuses();
    const path = `CustomerApp/InsertTransaction?${toQuery({ storeId: this.#state.currentStoreId })}`;
    const call = { method: 'POST', path, body: booking, reportFailure: false } as const;
    const { reply } = await firstValueFrom(this.#http.send<Partial<Refusal>>(call));
    // No reply at all becomes NOT_PLACED; a refusal keeps its own text and its StartAnew.
    if (!reply || reply.Error) return { ...reply, Error: reply?.Error ?? NOT_PLACED };

    await this.#kept.forget(booking);
    const placed = filled(this.#factory.createTransaction(booking.TransactionType), reply);
    this.#actions.processTransactionActions(placed, actionIds, [TriggerAction.ADD_NEW_TRANSACTION], { silent: true });
    return { placed };
  }
}
