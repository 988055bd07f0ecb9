/*
 * Hosts the report over several stores: it holds the chosen range, interval and store and hands
 * them to ReportLoader, whose results land in MultiStoreReportService, where the exports read them
 * back. Requests from the lists, the service, a navigation or a switch of report all end in
 * updateReport. A switch passes through a short delay, during which updateReport refuses to load.
 * The service is not provided by this component, so the page empties its data and puts its choices
 * back when it is destroyed.
 */
import { Component, computed, DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatDialogRef } from '@angular/material/dialog';
import { NavigationEnd, Router } from '@angular/router';
import { joinRoute } from '@core/routing/join-route';
import { StateProvider } from '@core/state/state-provider';
import { TransactionType } from '@core/state/transaction-type';
import { TransactionTypePipe } from '@model/pipes/transaction-type-pipe';
import { ExportMenu } from '@shared/file-export/export-menu';
import { FileExportProvider } from '@shared/file-export/file-export-provider';
import { KIT } from '@shared/kit';
import { filter, Subject, switchMap, timer, map } from 'rxjs';
import { injectStaffRights } from '../frame/client-companies';
import { ReportControls } from '../frame/report-controls';
import { ReportLists } from '../frame/report-lists';
import { ReportRange } from '../frame/report-range';
import { ReportSettings } from '../frame/report-settings';
import { injectIsPhone, injectIsWide } from '../frame/view-width';
import { IntervalSelector } from '../periods/interval-selector';
import { ReportInterval } from '../periods/periods';
import { debtsExport, visitsExport } from './customers/customers-export';
import { MultiStoreCustomers } from './customers/multi-store-customers';
import { productivityExport } from './employees/company-productivity';
import { MultiStoreProductivity } from './employees/multi-store-productivity';
import { type ExportRows, fileNameOf } from './multi-store-export';
import { MultiStoreReportService, type ReportName, REPORTS } from './multi-store-report-service';
import { MultiStorePayments, MultiStoreTransactions } from './periods/period-views';
import { seriesExport } from './periods/series-export';
import { ALL_STORES, ReportLoader } from './report-loader';

/**
 * How long a newly picked report must stay picked before it is shown and loaded.
 */
const SWITCH_MS = 200;

@Component({
  selector: 'multi-store-report',
  imports: [
    ExportMenu,
    IntervalSelector,
    KIT,
    MultiStoreCustomers,
    MultiStorePayments,
    MultiStoreProductivity,
    MultiStoreTransactions,
    ReportControls,
    ReportSettings,
    TransactionTypePipe,
  ],
  providers: [ReportLists, ReportLoader],
  templateUrl: './multi-store-report.html',
  styleUrl: './multi-store-report.scss',
  host: { class: 'page' },
})
export class MultiStoreReport {
  readonly #dialog = inject(MatDialogRef, { optional: true });
  readonly #exports = inject(FileExportProvider);
  readonly #rights = injectStaffRights();
  readonly #router = inject(Router);
  readonly #switches = new Subject<ReportName>();

  protected readonly loader = inject(ReportLoader);
  protected readonly service = inject(MultiStoreReportService);
  protected readonly state = inject(StateProvider);

  protected readonly reports = REPORTS;
  protected readonly allTypes = TransactionType.All;
  protected readonly allStores = ALL_STORES;
  protected readonly isPhone = injectIsPhone();
  protected readonly isWide = injectIsWide();

  protected readonly range = new ReportRange();
  protected readonly reportType = signal(ReportInterval.Daily);
  protected readonly selectedStore = signal(ALL_STORES);
  protected readonly isSwitching = signal(false);
  /**
   * Employees has no interval, and neither do the accounts receivable on a wide view. The
   * receivable test does not look at the active report; it relies on #show resetting
   * customerReportType, or a stale choice would hide the selector on Transactions too.
   */
  protected readonly showsInterval = computed(() => {
    const isReceivable = this.service.customerReportType() === 'Accounts Receivable';
    return this.service.activeReport() !== 'Employees' && !(isReceivable && this.isWide());
  });

  constructor() {
    this.service.transactionType.set(TransactionType.Invoice);
    inject(ReportLists).changed.subscribe(() => this.updateReport());
    this.service.updateReport.pipe(takeUntilDestroyed()).subscribe(() => this.updateReport());
    // switchMap drops the pending timer when another report is picked. With picks at 0 ms and 150
    // ms, only the second is shown, at 350 ms, and the first never asks for its figures.
    this.#switches
      .pipe(
        switchMap((report) => timer(SWITCH_MS).pipe(map(() => report))),
        takeUntilDestroyed(),
      )
      .subscribe((report) => this.#show(report));

    // Which stores the user may see here is settled only when the navigation has ended.
    this.#router.events
      .pipe(
        filter((event) => event instanceof NavigationEnd),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.#startOver());
    // With no navigation under way there may be no NavigationEnd to wait for, so the first load
    // starts here. Otherwise the subscription above starts it, and loading here as well would ask
    // twice.
    if (!this.#router.currentNavigation()) this.#startOver();

    // Cancelling matters as much as clearing: a reply that came after the page had gone would
    // otherwise fill the service again.
    inject(DestroyRef).onDestroy(() => {
      this.#empty();
      this.service.activeReport.set('Transactions');
      this.service.customerReportType.set('New vs returning');
    });
  }

  protected backClicked(): void {
    if (this.#dialog) this.#dialog.close();
    else void this.#router.navigateByUrl(joinRoute(this.state.appRoot, 'reports/menu'));
  }

  /**
   * The old figures go at once, but activeReport changes only in #show, after the delay. Until
   * then isSwitching holds back updateReport, which would otherwise load the report being left.
   */
  protected currentReportChanged(report: ReportName): void {
    this.#empty();
    this.isSwitching.set(true);
    this.#switches.next(report);
  }

  protected updateReport(): void {
    if (this.isSwitching()) return;
    this.loader.load({ days: this.range.whole, interval: this.reportType(), selectedStore: this.selectedStore() });
  }

  protected exportToCsv(): void {
    this.#exports.exportDataToCsv(this.#prepareExport(), fileNameOf(this.loader.seriesName));
  }

  protected exportToExcel(): void {
    this.#exports.exportDataToExcel(this.#prepareExport(), fileNameOf(this.loader.seriesName));
  }

  /**
   * Reads the blocks already loaded and asks for nothing new. Staff rows are written under the
   * user's current rights, and Customers joins the blocks of both its kinds, of which a load fills
   * just one.
   */
  #prepareExport(): ExportRows {
    const { service } = this;
    const report = service.activeReport();
    if (report === 'Employees') return productivityExport(service.blocks('staff'), this.#rights());
    if (report !== 'Customers') return seriesExport(report, service.blocks(report));
    return [...visitsExport(service.blocks('visits')), ...debtsExport(service.blocks('debts'))];
  }

  /**
   * isSwitching must be cleared first, since updateReport returns early while it is set. Both
   * service choices must also be in place before the load, because the loader reads them from the
   * service.
   */
  #show(report: ReportName): void {
    this.isSwitching.set(false);
    this.service.activeReport.set(report);
    this.service.customerReportType.set('New vs returning');
    this.updateReport();
  }

  /**
   * If a switch is still pending, updateReport does nothing here and the load follows from #show.
   */
  #startOver(): void {
    this.#empty();
    this.reportType.set(ReportInterval.Daily);
    this.updateReport();
  }

  /**
   * The load is cancelled before the data is cleared, so no running call can add a block to the
   * emptied list.
   */
  #empty(): void {
    this.loader.cancel();
    this.service.data.set([]);
  }
}
