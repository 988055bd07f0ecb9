/*
 * Lets the user switch between the two customer reports and set their filters. The choices live as
 * signals in the multi-store service and not here, so they survive when this component is
 * destroyed. Each change writes the signals first and then asks the page, through the service's
 * subject, to load again.
 */
import { Component, computed, inject } from '@angular/core';
import { KIT } from '@shared/kit';
import { NewCustomerRuleFields } from '../../customers/new-or-returning/new-customer-rule-fields';
import { AccountFilterFields } from '../../customers/receivable/account-filter-fields';
import type { AccountFilters } from '../../customers/receivable/customer-accounts';
import { ReportSettings } from '../../frame/report-settings';
import { type CustomerReportType, MultiStoreReportService } from '../multi-store-report-service';
import { MultiStoreAccountsReceivable } from './multi-store-accounts-receivable';
import { MultiStoreNewVsReturning } from './multi-store-new-vs-returning';

@Component({
  selector: 'multi-store-customers',
  imports: [
    AccountFilterFields,
    KIT,
    MultiStoreAccountsReceivable,
    MultiStoreNewVsReturning,
    NewCustomerRuleFields,
    ReportSettings,
  ],
  templateUrl: './multi-store-customers.html',
  styles: `
    :host {
      display: contents;
    }
    .tabs {
      gap: 0;
      margin-block: calc(-1 * var(--space-3));
    }
    nav {
      min-inline-size: 0;
    }
    button {
      padding-inline: var(--space-3);
    }
    mat-tab-nav-panel {
      gap: var(--space-5);
    }
  `,
})
export class MultiStoreCustomers {
  protected readonly service = inject(MultiStoreReportService);

  /**
   * The type is the value the service compares and stores, the label merely what is shown. The two
   * differ in case for accounts receivable, so neither can stand in for the other.
   */
  protected readonly tabs: { type: CustomerReportType; label: string }[] = [
    { type: 'New vs returning', label: 'New vs returning' },
    { type: 'Accounts Receivable', label: 'Accounts receivable' },
  ];
  protected readonly newCustomerLabels = ['Define new by first transaction', 'Define new by join date'];
  /**
   * Gathers the service's separate signals into the one object the filter type asks for. The store
   * list is empty because no stores are chosen through these filters.
   */
  protected readonly filters = computed<AccountFilters>(() => ({
    excludePaid: this.service.excludePaid(),
    contactType: this.service.contactType(),
    transactionType: this.service.transactionType(),
    storeIds: [],
  }));

  /**
   * Choosing the open tab again does nothing, which spares a needless load.
   */
  protected select(type: CustomerReportType): void {
    if (type === this.service.customerReportType()) return;
    this.service.customerReportType.set(type);
    // Must come after the set: a subject calls its subscribers at once, and they would still read
    // the former report type.
    this.service.updateReport.next();
  }

  /**
   * Takes back what the filters computed hands out, except the store list, which is ignored. The
   * transaction type is the same signal that the transactions report reads, so a change here
   * carries over to it.
   */
  protected filter({ excludePaid, contactType, transactionType }: AccountFilters): void {
    this.service.excludePaid.set(excludePaid);
    this.service.contactType.set(contactType);
    this.service.transactionType.set(transactionType);
    // Sent once after all three are set, so one change of filters causes one request to load and
    // no half-set mixture is read.
    this.service.updateReport.next();
  }
}
