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
import { NotificationType } from '@model/messaging/notification';
import { OpenSummaries } from '@www/counter/checkout/summary/open-summaries';
import { firstValueFrom, from, skip, takeUntil } from 'rxjs';
import { NotificationsProvider } from '../notifications/notifications-provider';
import { type LastTimeLog, TimeClockPrompts } from './time-clock-prompts';

const NO_PAGE = 'Your role has no page to open. Please ask your manager.';

interface TextReply {
  Sender?: string | null;
  Copy: string;
  QueuedTextMessageId: string;
}

/** Starts a store user's turn at the counter. */
@Injectable({ providedIn: 'root' })
export class CounterTurn {
  readonly #access = inject(PageAccess);
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #globals = inject(GlobalsProvider);
  readonly #http = inject(HttpServiceProvider);
  readonly #interrupted = inject(InterruptedWork);
  readonly #log = inject(LogProvider);
  readonly #notifications = inject(NotificationsProvider);
  readonly #router = inject(Router);
  readonly #standingCustomers = inject(StandingCustomers);
  readonly #state = inject(StateProvider);
  readonly #summaries = inject(OpenSummaries);
  readonly #timeClock = inject(TimeClockPrompts);
  readonly #toasts = inject(ToastProvider);

  async authorizeUser(user: StoreUser, route?: string): Promise<void> {
    const state = this.#state;
    this.#log.log('Authorizing now...');
    const page = route?.length && this.#access.mayOpen(user, route) ? route : this.#firstPageOf(user);
    state.currentStoreUser = page ? user : undefined;
    if (!page) return void this.#toasts.toastError(NO_PAGE);
    state.userStoreList = state.Company?.Stores.filter(({ StoreUsers }) =>
      StoreUsers.some((member) => member.UserId === user.UserId && state.mayWorkHere(member)),
    );
    this.#globals.updateMenus();

    const hasArrived = await this.#router.navigateByUrl(page);
    if (!hasArrived && !this.#isStillWelcome(user)) return;
    // Opens the side menu where there is room for it.
    state.viewSizeChange.next(state.currentViewSize);
    Promise.all([
      this.#interrupted.tellLeftovers(),
      this.#summaries.endLeftovers(),
      this.#standingCustomers.read(),
      this.#countServiceQueue(),
      this.#announceReplies(),
      this.#checkTimeClock(user),
    ]).catch((error: unknown) => this.#log.handleError(error));
  }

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

  /** Who checks in meanwhile is announced, and may be missing from the reply. */
  async #countServiceQueue(): Promise<void> {
    const queue = this.#state.serviceQueueUpdate;
    const counted = from(this.#ask<number>('QueuedServiceRequests/GetTotalRequests'));
    const count = await firstValueFrom(counted.pipe(takeUntil(queue.pipe(skip(1)))), { defaultValue: null });
    if (count !== null) queue.next(count);
  }

  async #announceReplies(): Promise<void> {
    const counted = this.#notifications.replies();
    const replies = await this.#ask<TextReply[]>('TextReplies/unseen');
    if (replies) this.#notifications.dropAnswered(counted, replies);
    for (const { Sender, Copy, QueuedTextMessageId } of replies ?? []) {
      const name = Sender?.length ? Sender : 'A customer';
      this.#notifications.addNotification(
        NotificationType.CustomerReply,
        `${name}: ${Copy}`,
        `${name} replied: ${Copy}`,
        QueuedTextMessageId,
      );
    }
  }

  async #checkTimeClock(user: StoreUser): Promise<void> {
    const lastLog = await this.#ask<LastTimeLog>(`TimeLogs/GetLastTimeLog?${toQuery({ userId: user.UserId })}`);
    if (lastLog && this.#state.currentStoreUser === user) await this.#timeClock.prompt(user, lastLog);
  }

  /** The counter works without these answers, so a failure does not interrupt it. */
  async #ask<T>(path: string): Promise<T | null> {
    if (!this.#connection.IsOnline) return null;
    return (await firstValueFrom(this.#http.send<T>({ method: 'GET', path, reportFailure: false }))).reply;
  }
}
