/*
 * Loads the subscribers for one of two views and shows them in a list. The address is read once on
 * creation and decides both the wording and what the service is asked for. Loading starts in the
 * constructor and has two stages: the rows become subscriber models, and once their customers have
 * settled the list is published again.
 */
import { Component, computed, inject } from '@angular/core';
import { Router } from '@angular/router';
import { fillAll } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Subscriber } from '@model/subscriber/subscriber';
import { KIT } from '@shared/kit';
import { SubscriptionsList } from '@www/counter/contacts/subscribers/subscriptions-list';
import { ReportFigures } from '../frame/report-figures';
import { SubscriptionsReportService } from './subscriptions-report-service';

/** Every customer's subscriptions, or their recurring transactions: the address says which. */
@Component({
  selector: 'app-subscriptions',
  imports: [KIT, SubscriptionsList],
  templateUrl: './subscriptions-report.html',
  styles: '.card { inline-size: min(100%, 600px); margin-inline: auto }',
  host: { class: 'page' },
})
export class SubscriptionsReport {
  readonly #factory = inject(ModelFactory);
  readonly #service = inject(SubscriptionsReportService);

  /**
   * Anything without "subscription" in its address counts as recurring: `/reports/subscriptions`
   * gives false, `/reports/recurring` true.
   */
  protected readonly isRecurring = !inject(Router).url.toLowerCase().includes('subscription');
  protected readonly kind = this.isRecurring ? 'recurring transaction' : 'subscription';
  protected readonly tip =
    `To create a new ${this.kind} navigate to "New Transaction" page and add the items like a normal transaction. ` +
    `Then on the "Pay" page, use the top right menu (3 dots) to "Create ${this.kind}."`;
  protected readonly report = new ReportFigures<Subscriber[]>([], {
    onFailure: 'empty',
    logAs: 'Loaded subscriptions: ',
  });
  protected readonly showTip = computed(() => this.report.value().length === 0);

  constructor() {
    void this.load();
  }

  protected async load(): Promise<void> {
    await this.report.load(this.#service.getSubscriptions(this.isRecurring), (rows) =>
      fillAll(this.#factory.createSubscriber, rows),
    );
    // `allSettled` waits for every customer and does not reject when one fails, so the step below
    // still runs.
    await Promise.allSettled(this.report.value().map(({ customerLoaded }) => customerLoaded));
    // A signal ignores a value identical to its old one, so a new array is needed to announce
    // changes made inside the same subscribers.
    this.report.value.update((subscribers) => [...subscribers]);
  }
}
