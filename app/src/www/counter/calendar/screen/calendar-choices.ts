/*
 * A toolbar over the screen's shared CalendarBoard: choices are read from and written to the
 * board's signals, so the grid follows them, and just the folding state is kept here.
 */
import { TitleCasePipe } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { KIT } from '@shared/kit';
import { StoreUserFilter } from '@shared/pipes/store-user-pipes';
import { isTripCalendar } from '../trip/trip-side';
import { CalendarBoard, ZOOM_STEPS } from './calendar-board';

/** The row of choices above the grid. On a phone all but the date fold away. */
@Component({
  selector: 'calendar-choices',
  imports: [KIT, TitleCasePipe],
  templateUrl: './calendar-choices.html',
  styleUrl: './calendar-choices.scss',
  host: { class: 'toolbar' },
})
export class CalendarChoices {
  protected readonly board = inject(CalendarBoard);
  protected readonly state = inject(StateProvider);

  protected readonly staff = StoreUserFilter;
  protected readonly coarsest = ZOOM_STEPS.length;
  protected readonly isUnfolded = signal(false);
  protected readonly hasTrips = computed(() => isTripCalendar(this.board.eventType()));

  protected zoomView(by: 1 | -1): void {
    // The board reads ZOOM_STEPS[zoom - 1], so from 4 a step of -1 gives 3 and 15-minute rows. The
    // result must stay within 1 to `coarsest`.
    this.board.zoom.update((zoom) => zoom + by);
  }
}
