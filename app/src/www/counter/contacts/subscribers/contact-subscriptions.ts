/*
 * Loads the current contact's subscriptions at the start, on each contact selection and on retry.
 * The rows become Subscriber objects in a signal shared both ways with the list component. That
 * signal and isLoading together decide between the list and the failure state.
 */
import { Component, inject, input, type OnInit, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { fillAll } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Subscriber } from '@model/subscriber/subscriber';
import { KIT } from '@shared/kit';
import { ContactQueries } from '../contact-queries';
import { SubscriptionsList } from './subscriptions-list';

/** The current contact's subscriptions, or its recurring transactions. */
@Component({
  selector: 'contact-subscriptions',
  imports: [KIT, SubscriptionsList],
  host: { class: 'page' },
  template: `
    <load-state [status]="subscribers() || isLoading() ? 'ready' : 'failed'" (retry)="updateSubscriptionList()">
      <subscriptions-list
        [(subscribers)]="subscribers"
        [(isLoading)]="isLoading"
        [emptyText]="recurring() ? 'No recurring transactions yet.' : 'No subscriptions yet.'"
      />
    </load-state>
  `,
})
export class ContactSubscriptions implements OnInit {
  readonly recurring = input(false);

  readonly #factory = inject(ModelFactory);
  readonly #log = inject(LogProvider);
  readonly #queries = inject(ContactQueries);
  readonly #state = inject(StateProvider);

  /**
   * Undefined means that nothing has been loaded, which reads as failed once loading ends; an
   * empty array is a loaded list without entries.
   */
  protected readonly subscribers = signal<Subscriber[] | undefined>(undefined);
  protected readonly isLoading = signal(false);

  constructor() {
    this.#state.contactSelected.pipe(takeUntilDestroyed()).subscribe(() => {
      // Cleared before the request, so the former contact's rows are gone even if the new load
      // fails.
      this.subscribers.set(undefined);
      void this.updateSubscriptionList();
    });
  }

  /**
   * The first load waits for this hook because the recurring input is not yet set in the
   * constructor.
   */
  ngOnInit(): void {
    void this.updateSubscriptionList();
  }

  protected async updateSubscriptionList(): Promise<void> {
    this.isLoading.set(true);
    const contactId = this.#state.currentContact?.ContactId;
    const path = `subscribers/ContactSubscriptions/${contactId}`;
    const rows = await this.#queries.ask<object[]>(path, { recurring: this.recurring() });
    // The contact changed during the request. The reply is dropped, and isLoading is left to the
    // load for the newer contact.
    if (contactId !== this.#state.currentContact?.ContactId) return;
    this.isLoading.set(false);
    if (!rows) return;

    this.#log.log(['Contact subscriptions: ', rows]);
    const subscribers = fillAll(this.#factory.createSubscriber, rows);
    this.subscribers.set(subscribers);
    // allSettled also goes on when a customer fails to load. The copied array that follows is a
    // new value, without which the signal would not report a change.
    await Promise.allSettled(subscribers.map(({ customerLoaded }) => customerLoaded));
    // The customers' names have come in place.
    this.subscribers.update((listed) => listed?.slice());
  }
}
