/*
 * Puts a store user at the counter: picks a page that the user may open, sets the user in the
 * shared state, and only then navigates. Follow-up work, such as the time clock check, starts
 * after the navigation and is not awaited, so the caller does not wait for it. Without a page the
 * turn does not begin, and a message says why.
 */
import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { PageAccess } from '@core/access/page-access';
import { InterruptedWork } from '@core/dialogs/interrupted-work';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { toQuery } from '@core/http/backend-call';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { GlobalsProvider } from '@core/session/globals-provider';
import { StandingCustomers } from '@core/session/standing-customers';
import { StateProvider } from '@core/state/state-provider';
import type { StoreUser } from '@model/access/store-user';
import { OpenSummaries } from '@www/counter/checkout/summary/open-summaries';
import { firstValueFrom } from 'rxjs';
import { MissedAnnouncements } from '../notifications/missed-announcements';
import { type LastTimeLog, TimeClockPrompts } from './time-clock-prompts';

const NO_PAGE = 'Your role has no page to open. Please ask your manager.';

/** Starts a store user's turn at the counter. */
@Injectable({ providedIn: 'root' })
export class CounterTurn {
  readonly #access = inject(PageAccess);
  readonly #announcements = inject(MissedAnnouncements);
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #globals = inject(GlobalsProvider);
  readonly #http = inject(HttpServiceProvider);
  readonly #interrupted = inject(InterruptedWork);
  readonly #log = inject(LogProvider);
  readonly #router = inject(Router);
  readonly #standingCustomers = inject(StandingCustomers);
  readonly #state = inject(StateProvider);
  readonly #summaries = inject(OpenSummaries);
  readonly #timeClock = inject(TimeClockPrompts);
  readonly #toasts = inject(ToastProvider);

  async authorizeUser(user: StoreUser, route?: string): Promise<void> {
    const state = this.#state;
    this.#log.log('Authorizing now...');
    // An empty or missing route, or one that this user may not open, falls back to the user's
    // first page.
    const page = route?.length && this.#access.mayOpen(user, route) ? route : this.#firstPageOf(user);
    // Has to come before the navigation, since staff pages stay shut while no user is set. Without
    // a page, a user who was set before is cleared too.
    state.currentStoreUser = page ? user : undefined;
    if (!page) return void this.#toasts.toastError(NO_PAGE);
    // Membership is judged by each store's own record of the user, matched by UserId, because the
    // record passed in belongs to one store only. The list is undefined while no company is
    // loaded.
    state.userStoreList = state.Company?.Stores.filter(({ StoreUsers }) =>
      StoreUsers.some((member) => member.UserId === user.UserId && state.mayWorkHere(member)),
    );
    this.#globals.updateMenus();

    const hasArrived = await this.#router.navigateByUrl(page);
    if (!hasArrived && !this.#isStillWelcome(user)) return;
    // Opens the side menu where there is room for it.
    state.viewSizeChange.next(state.currentViewSize);
    // These run side by side, and one that fails does not stop the others. The catch logs the
    // first failure and keeps it from becoming an unhandled rejection.
    Promise.all([
      this.#interrupted.tellLeftovers(),
      this.#summaries.endLeftovers(),
      this.#standingCustomers.read(),
      this.#announcements.catchUp(),
      this.#checkTimeClock(user),
    ]).catch((error: unknown) => this.#log.handleError(error));
  }

  /**
   * Lists the wanted pages by preference and leaves the choice to PageAccess. Offline, in a store
   * with neither items nor a register, the list is 'transact/cart', then 'wizard'; online, in a
   * store with items, it is the user's DefaultPage alone. An undefined result makes authorizeUser
   * refuse the turn.
   */
  #firstPageOf(user: StoreUser): string | undefined {
    const { Store, currentRegister } = this.#state;
    const needsSetUp = !Store?.Items.length && !currentRegister;
    const wanted = [needsSetUp ? 'wizard' : user.DefaultPage];
    if (!this.#connection.IsOnline) wanted.unshift('transact/cart');
    return this.#access.firstPage(user, wanted);
  }

  /** A page that was not reached may only have passed the user on to another; a refused device ends the session. */
  #isStillWelcome(user: StoreUser): boolean {
    return this.#state.isDeviceTrusted || !!user.Role.canLoginAnywhereAndSetTrustedDevice;
  }

  /** The counter works without the answer, so a failure does not interrupt it. */
  async #checkTimeClock(user: StoreUser): Promise<void> {
    if (!this.#connection.IsOnline) return;
    const path = `TimeLogs/GetLastTimeLog?${toQuery({ userId: user.UserId })}`;
    const call = this.#http.send<LastTimeLog>({ method: 'GET', path, reportFailure: false });
    const { reply: lastLog } = await firstValueFrom(call);
    // Another user may have taken over while the request was under way, and must not be asked
    // about this one's hours. Without a reply, nothing is asked.
    if (lastLog && this.#state.currentStoreUser === user) await this.#timeClock.prompt(user, lastLog);
  }
}
