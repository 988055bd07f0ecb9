/*
 * Shows the queued service requests, and lets the user begin a sale for one of them or delete one.
 * Each emission of serviceQueueUpdate starts a load, whose rows are made into entities and put
 * into the signal. Starting a sale goes from the request's contact to a chosen customer and then
 * to the cart, while deleting goes through a confirmation.
 */
import { Component, inject, type OnDestroy, signal } from '@angular/core';
import { MatMiniFabButton } from '@angular/material/button';
import { stillHere } from '@core/routing/still-here';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { fillAll } from '@model/entity';
import type { QueuedServiceRequest } from '@model/kiosk/queued-service-request';
import { ModelFactory } from '@model/model-factory';
import { KIT } from '@shared/kit';
import { LatestLoad } from '@shared/load-state/latest-load';
import { CartOpener } from '../saved-transaction/cart/cart-opener';
import { QueuedCustomer } from './queued-customer';
import { ServiceQueueService } from './service-queue-service';

const REMOVAL = {
  title: 'Delete queued service',
  text: 'Would you like to delete this service request',
  yes: 'Yes, delete request',
};

/** The customers who have checked in at the kiosk. Only a new count from the back-end changes the cards. */
@Component({
  selector: 'service-queue',
  imports: [KIT, MatMiniFabButton],
  templateUrl: './service-queue.html',
  styleUrl: './service-queue.scss',
  host: { class: 'page' },
})
export class ServiceQueue implements OnDestroy {
  readonly #busy = inject(Busy);
  readonly #cart = inject(CartOpener);
  readonly #customers = inject(QueuedCustomer);
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #isStillHere = stillHere();
  readonly #service = inject(ServiceQueueService);
  protected readonly state = inject(StateProvider);

  protected readonly load = new LatestLoad({ showsEveryFailure: true });
  protected readonly queuedServiceRequests = signal<QueuedServiceRequest[]>([]);
  /**
   * Cleared when a load starts and set only from rows that have arrived, so a pending or failed
   * load does not pass for an empty queue.
   */
  #isKnownToBeEmpty = false;
  /**
   * This has to stand below the fields that the handler uses, because a source that emits on
   * subscribing would run it during construction.
   */
  readonly #counts = this.state.serviceQueueUpdate.subscribe(() => void this.updateServiceRequests());

  ngOnDestroy(): void {
    this.#counts.unsubscribe();
    // The subscription is ended first, otherwise this 0 would make the component load once more
    // while it is being destroyed.
    if (this.#isKnownToBeEmpty) this.state.serviceQueueUpdate.next(0);
  }

  protected async updateServiceRequests(): Promise<void> {
    this.#isKnownToBeEmpty = false;
    const rows = await this.load.run(this.#service.getServiceQueueRequests());
    // An empty array is truthy and gets past this check, so an emptied queue clears the cards,
    // whereas a load without a result leaves the old ones standing.
    if (!rows) return;
    this.queuedServiceRequests.set(fillAll(this.#factory.createQueuedServiceRequest, rows));
    this.#isKnownToBeEmpty = !rows.length;
  }

  protected async newTransaction(serviceRequest: QueuedServiceRequest): Promise<void> {
    // Both checks come before the customer is chosen, so nobody is asked for a choice that could
    // not be used.
    if (!serviceRequest.Contact || this.#cart.refuseWhileCardIsCharged()) return;
    const customer = await this.#customers.choose(serviceRequest.Contact);
    // Who has left the page meanwhile may have begun another sale.
    if (customer && (await this.#isStillHere())) await this.#cart.newSaleFor(customer, { serviceRequest });
  }

  protected async remove(request: QueuedServiceRequest): Promise<void> {
    if (await this.#dialogs.confirm(REMOVAL)) await this.#busy.during(request.delete(request.QueuedServiceRequestId));
  }
}
