/*
 * Decides whether the calendars are offered and opens the chosen kind through CalendarDialogs. The
 * offer needs a store that tracks progress or collection and a user whose role may view calendars.
 * From the sale's summary page, opening first goes back to the cart, and only then does the dialog
 * appear.
 */
import { Component, computed, inject } from '@angular/core';
import { Router } from '@angular/router';
import { joinRoute } from '@core/routing/join-route';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import { NeedsConnection } from '@shared/directives/needs-connection';
import { KIT } from '@shared/kit';
import { CalendarDialogs, type EventType } from '@www/counter/calendar/calendar-dialogs';

/** The toolbar's way to the calendars. */
@Component({
  selector: 'calendar-menu',
  imports: [KIT, NeedsConnection],
  templateUrl: './calendar-menu.html',
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class CalendarMenu {
  readonly #calendars = inject(CalendarDialogs);
  readonly #router = inject(Router);
  protected readonly state = inject(StateProvider);

  protected readonly size = computed(() => this.state.currentViewSize ?? ViewSize.XS);
  protected readonly ViewSize = ViewSize;
  protected readonly isOffered = computed(() => {
    const { currentStoreUser, enableProgressTracking, enableCollectionTracking } = this.state;
    // One of the two trackings is enough. Without a user or a role the chain ends in undefined,
    // which the double negation turns into false.
    const hasCalendars = enableProgressTracking || enableCollectionTracking;
    return hasCalendars && !!currentStoreUser?.Role?.canViewCalendar;
  });

  /** The summary page still holds the sale that was just saved, and leaving it starts the next. */
  protected async openCalendars(kind: EventType): Promise<void> {
    const router = this.#router;
    // Matches anywhere in the URL, so a prefix before the route or a query after it makes no
    // difference.
    if (router.url.includes('transact/summary'))
      await router.navigateByUrl(joinRoute(this.state.appRoot, 'transact/cart'));
    await this.#calendars.openCalendars(kind);
  }
}
