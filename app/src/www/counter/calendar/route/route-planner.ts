/*
 * Decides what the map shows by setting mapView, either to plain stops, to the kept route or to a
 * newly chosen one. It calculates nothing itself: for a new route it puts the ends into
 * MapProvider and passes the stops on through mapView. Questions to the user come first, and a
 * dismissed one leaves the view as it was.
 */
import { DestroyRef, inject, Injectable, signal } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import type { RoutePoint } from '@core/state/kept-route';
import { StateProvider } from '@core/state/state-provider';
import type { Transaction } from '@model/transaction/transaction';
import { Maps } from '@www/integrations/maps/maps';
import { firstValueFrom } from 'rxjs';
import type { EventType } from '../calendar-request';
import { CalculateRoute, type RouteChoice, type RouteQuestion } from './calculate-route';
import { MapProvider } from './map-provider';
import { positionOf, stopsOf, visitOf } from './stops';

interface MapView {
  wayPoints: RoutePoint[];
  showsRoute: boolean;
  optimized?: boolean;
}

/** Leads from a calendar's column to the map. */
@Injectable()
export class RoutePlanner {
  /** What the map shows, while it stands in the calendar's place. */
  readonly mapView = signal<MapView | undefined>(undefined);

  readonly #destroyRef = inject(DestroyRef);
  readonly #dialogs = inject(DialogProvider);
  readonly #log = inject(LogProvider);
  readonly #mapProvider = inject(MapProvider);
  readonly #maps = inject(Maps);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  /**
   * Number of the latest request; an older one that wakes up with a lower number gives way.
   */
  #asked = 0;

  showOnMap(transactions: readonly Transaction[], eventType: EventType): void {
    const wayPoints = stopsOf(transactions.map((transaction) => visitOf(transaction, eventType)));
    if (wayPoints.length) this.mapView.set({ wayPoints, showsRoute: false });
    else this.#toasts.toastError('None of these addresses has a position on the map.');
  }

  /** Offers the kept route, if there is one. Whether one is still kept afterwards. */
  async continueLastRoute(): Promise<boolean> {
    if (!this.#state.googleMapLastRoute) return false;
    const question = 'Would you like to continue your last route?';
    const answer = await firstValueFrom(
      this.#dialogs.showYesNo('Continue last route?', question, 'Yes, continue', 'Cancel last route'),
    );
    // The stops are empty because the map takes them from the state along with the kept route.
    if (answer) this.mapView.set({ wayPoints: [], showsRoute: true });
    // Strictly false, because closing the dialog without an answer is neither choice: the route is
    // kept, the map stays shut and the method returns true.
    if (answer === false) this.#mapProvider.forgetRoute();
    return answer !== false;
  }

  async calculateRoute(transactions: readonly Transaction[], eventType: EventType): Promise<void> {
    this.#log.log('Getting latitude for customers with address only.');
    // A position can take long enough for the driver to ask again.
    const ticket = ++this.#asked;
    const start = (await this.#maps.devicePosition()) ?? positionOf(this.#state.currentVisitorInfo);
    this.#log.log('Latitudes captured.');
    // If the driver asks twice, the first call holds ticket 1 while #asked is 2, so it stops and
    // one dialog opens.
    if (this.#destroyRef.destroyed || ticket !== this.#asked) return;

    // Visits without a position are passed along too; stopsOf drops them later.
    const data: RouteQuestion = { eventType, start, visits: transactions.map((sale) => visitOf(sale, eventType)) };
    const dialog = this.#dialogs.openFullScreenNarrowVarHeight<CalculateRoute, RouteChoice>(CalculateRoute, { data });
    const choice = await firstValueFrom(dialog.afterClosed());
    if (!choice) return;
    // Both ends must be in place before mapView is set, as the calculation reads them from the
    // provider. RouteMap calculates only while no route is kept.
    this.#mapProvider.origin = choice.origin;
    this.#mapProvider.destination = choice.destination;
    this.mapView.set({ wayPoints: stopsOf(choice.visits), showsRoute: true, optimized: choice.optimized });
  }
}
