/*
 * Shows how busy the store is on the day a sale is due. On creation the card asks the back-end for
 * that day's summary, combines it with the store's users and the current sale through the helpers
 * in day-workload, and puts the result in one signal. If no summary comes, it disposes of the
 * overlay it sits in.
 */
import type { OverlayRef } from '@angular/cdk/overlay';
import { Component, inject, InjectionToken, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Dayjs } from '@core/utilities/dates';
import { fillAll } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { KIT } from '@shared/kit';
import { defaultIfEmpty } from 'rxjs';
import { staffOfDay, workloadStatus } from './day-workload';

/**
 * Provided anew for each card by WorkloadOverlay, which passes the very overlay that holds the
 * card, so that the card can close itself.
 */
export const DAILY_SUMMARY_DATA = new InjectionToken<{ selectedDate: Dayjs; overlay: OverlayRef }>('DailySummaryData');

interface DaySummary {
  Schedules?: object[];
  Transactions?: { TotalTurnAroundTimeMins?: number };
}

/** Whether the store can still take the current sale's work on its due day. */
@Component({
  selector: 'daily-status',
  imports: [KIT],
  templateUrl: './daily-status.html',
  styleUrl: './daily-status.scss',
  host: { class: 'card flush', role: 'status', 'aria-label': 'Workload of the due day' },
})
export class DailyStatus {
  protected readonly data = inject(DAILY_SUMMARY_DATA);
  protected readonly day = signal({ working: [] as string[], totalAvailable: 0, totalToDoMins: 0, status: '' });
  readonly #factory = inject(ModelFactory);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);

  constructor() {
    // Midnight of the due day with the UTC offset, so the time of day chosen for the sale does not
    // affect the request.
    const date = this.data.selectedDate.startOf('day').format('YYYY-MM-DDTHH:mm:ss.SSSZ');
    // takeUntilDestroyed comes last on purpose: placed before defaultIfEmpty, destroying the card
    // would yield null and call close again. Without an argument it also needs the constructor's
    // injection context.
    inject(HttpServiceProvider)
      .get<DaySummary>(`TransactionsReport/DaySummary?${toQuery({ date })}`)
      .pipe(defaultIfEmpty(null), takeUntilDestroyed())
      // Without an answer any status would be a guess, and a full day could look free.
      .subscribe((summary) => (summary ? this.#show(summary) : this.close()));
  }

  protected get saleMinutes(): number {
    return this.#state.currentTransaction?.TotalTurnaroundMinutes ?? 0;
  }

  protected close(): void {
    this.data.overlay.dispose();
  }

  #show(summary: DaySummary): void {
    this.#log.log(['Day summary: ', summary]);
    const schedules = fillAll(this.#factory.createUserScheduleRange, summary.Schedules);
    const staff = staffOfDay(this.#state.Store?.StoreUsers ?? [], schedules, this.data.selectedDate.day());
    const totalToDoMins = summary.Transactions?.TotalTurnAroundTimeMins ?? 0;
    // Worked out once, with the sale's minutes at the time the answer arrives. Later changes to
    // the sale do not alter it.
    const status = workloadStatus(staff.totalAvailable, totalToDoMins, this.saleMinutes);
    this.day.set({ ...staff, totalToDoMins, status });
  }
}
