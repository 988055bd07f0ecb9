/*
 * Hosts the calendar dialog and provides the board and the action services that its child
 * components share. After the first render it loads the board's period, and on a trip calendar
 * also resumes the last route. From then on a timer asks the board to catch up whenever the screen
 * has been left alone for a while. The store menu and the workplace figures are derived from the
 * app state and the board's signals.
 */
import { TitleCasePipe } from '@angular/common';
import { afterNextRender, Component, computed, DOCUMENT, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatDialog, MatDialogRef } from '@angular/material/dialog';
import { StateProvider } from '@core/state/state-provider';
import { dayjs } from '@core/utilities/dates';
import { KIT } from '@shared/kit';
import { StoreIdToNamePipe } from '@shared/pipes/lookup-pipes';
import { StoreUserFilter } from '@shared/pipes/store-user-pipes';
import { exhaustMap, filter, fromEvent, interval, merge, type Observable, startWith, switchMap } from 'rxjs';
import type { Workplace } from '../due/daily-summary';
import { WorkloadSummary } from '../due/workload-summary';
import { Scheduler } from '../grid/scheduler';
import { RouteMap } from '../map/route-map';
import { RoutePlanner } from '../route/route-planner';
import { isTripCalendar } from '../trip/trip-side';
import { CalendarBoard } from './calendar-board';
import { CalendarChoices } from './calendar-choices';
import { CardActions } from './card-actions';
import { ColumnFigures } from './column-figures';
import { ColumnMenu } from './column-menu';
import { SlotActions } from './slot-actions';

const FOLLOW_EVERY_MS = 60_000;

/** The planning calendar, a dialog over a `CalendarRequest`. A route's map takes its place while it is shown. */
@Component({
  selector: 'calendars',
  imports: [
    CalendarChoices,
    ColumnFigures,
    ColumnMenu,
    KIT,
    RouteMap,
    Scheduler,
    StoreIdToNamePipe,
    TitleCasePipe,
    WorkloadSummary,
  ],
  providers: [CalendarBoard, CardActions, RoutePlanner, SlotActions],
  templateUrl: './calendars.html',
  styleUrl: './calendars.scss',
  host: { class: 'dialog' },
})
export class Calendars {
  protected readonly board = inject(CalendarBoard);
  protected readonly cards = inject(CardActions);
  protected readonly routes = inject(RoutePlanner);
  protected readonly slots = inject(SlotActions);
  readonly #dialog = inject(MatDialogRef);
  readonly #dialogs = inject(MatDialog);
  readonly #page = inject(DOCUMENT);
  readonly #state = inject(StateProvider);

  /** The other stores whose due dates the user may look at. */
  protected readonly stores = computed(() => {
    const { currentRegister, currentStoreUser, userStoreList = [] } = this.#state;
    const { canOutsource, canSwitchAnyStoreOnDueCalendar: canSwitch } = currentStoreUser?.Role ?? {};
    const destinations = currentRegister?.OutsourcingSettings.StoreIds ?? [];
    // One entry alone is no choice, so either right needs a list of at least two stores before the
    // menu appears.
    const hasMenu = (canSwitch && userStoreList.length > 1) || (canOutsource && destinations.length > 1);
    if (!hasMenu || this.board.eventType() !== 'due') return [];
    // Whoever has gone to a destination needs the way back.
    const offered = canSwitch
      ? userStoreList.map(({ StoreId }) => StoreId)
      : [this.#state.Store?.StoreId ?? '', ...destinations];
    // The user's own store can also be among the destinations, and the Set keeps it from being
    // listed twice. The store already shown is left out.
    return [...new Set(offered)]
      .filter((storeId) => storeId !== this.board.selectedStoreId())
      .map((storeId) => ({ storeId, isDestination: destinations.includes(storeId) }));
  });

  protected readonly workplace = computed((): Workplace => {
    const { Company, Store, currentTransaction } = this.#state;
    // `now` is taken when this is computed and stays the same until something it depends on
    // changes; it is no running clock.
    return {
      ranges: this.board.userScheduleRanges(),
      storeUsers: Company?.Stores.find(({ StoreId }) => StoreId === this.board.selectedStoreId())?.StoreUsers ?? [],
      categories: Store?.Categories ?? [],
      saleMinutes: currentTransaction?.TotalTurnaroundMinutes ?? 0,
      now: dayjs(),
    };
  });

  constructor() {
    afterNextRender(() => {
      // Not awaited, so the schedule below starts loading without waiting for the route.
      if (isTripCalendar(this.board.eventType())) void this.routes.continueLastRoute();
      void this.board.updateSchedule();
    });
    this.#followOthers().pipe(takeUntilDestroyed()).subscribe();
  }

  protected showAllEmployees(): void {
    this.board.selectedFilter.set(StoreUserFilter.Active);
  }

  protected close(): void {
    // While a map is shown, closing leads back to the calendar; the next close ends the dialog.
    if (this.routes.mapView()) this.routes.mapView.set(undefined);
    else this.#dialog.close();
  }

  /** A calendar can stand open all day. Whoever is at work on it is left alone: a reply would take their cards away. */
  #followOthers(): Observable<unknown> {
    // The last entry of `openDialogs` is the topmost, so a card's dialog opened over the calendar
    // stops the catching up.
    const isAtRest = () =>
      !this.#state.IsBusy && !this.routes.mapView() && this.#dialogs.openDialogs.at(-1) === this.#dialog;
    // Each press or key starts the minute anew: one at 50 seconds moves the first tick to 110. It
    // also drops a catch-up still under way, so its reply cannot replace cards that the user has
    // begun to work on. Listening in the capture phase sees presses that a handler further down
    // stops, and `startWith` starts the timer without any input. A tick during a running catch-up
    // is skipped.
    return merge(...['pointerdown', 'keydown'].map((type) => fromEvent(this.#page, type, { capture: true }))).pipe(
      startWith(null),
      switchMap(() =>
        interval(FOLLOW_EVERY_MS).pipe(
          filter(isAtRest),
          exhaustMap(() => this.board.catchUp()),
        ),
      ),
    );
  }
}
