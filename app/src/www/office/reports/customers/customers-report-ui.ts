import { DestroyRef, inject, Injectable, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Subject } from 'rxjs';

/** What the two chart tabs share with each other and with the page's title bar. */
@Injectable()
export class CustomersReportUi {
  readonly showChart = signal(false);
  readonly hasChart = signal(false);
  readonly exportRequested = new Subject<'csv' | 'excel'>();

  /** For a chart tab's constructor. It holds until the tab closes. */
  joinAsChartTab(exports: Record<'csv' | 'excel', () => void>): void {
    this.hasChart.set(true);
    this.exportRequested.pipe(takeUntilDestroyed()).subscribe((format) => exports[format]());
    inject(DestroyRef).onDestroy(() => this.hasChart.set(false));
  }
}
