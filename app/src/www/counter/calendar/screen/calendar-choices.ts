import { TitleCasePipe } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatButtonToggleModule } from '@angular/material/button-toggle';
import { MatIcon } from '@angular/material/icon';
import { MatSelectModule } from '@angular/material/select';
import { StateProvider } from '@core/state/state-provider';
import { MDatePicker } from '@shared/dates/m-date-picker/m-date-picker';
import { StoreUserFilter } from '@shared/pipes/store-user-pipes';
import { RefreshButton } from '@shared/refresh-button/refresh-button';
import { isTripCalendar } from '../trip/trip-side';
import { CalendarBoard, ZOOM_STEPS } from './calendar-board';

/** The row of choices above the grid. On a phone all but the date fold away. */
@Component({
  selector: 'calendar-choices',
  imports: [MatButtonToggleModule, MatIcon, MatIconButton, MatSelectModule, MDatePicker, RefreshButton, TitleCasePipe],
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
    this.board.zoom.update((zoom) => zoom + by);
  }
}
