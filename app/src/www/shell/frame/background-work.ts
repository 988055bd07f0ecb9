/*
 * Wires up the watches, synchronisation and notifications that run while a user is signed in. Some
 * last as long as the caller, while others restart through effects when the company or the store
 * changes. It has to be called in an injection context, because inject, effect and
 * takeUntilDestroyed depend on one, and the caller's DestroyRef ends the work.
 */
import { computed, DestroyRef, effect, inject, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NewTaxes } from '@core/session/new-taxes';
import { StandingCustomers } from '@core/session/standing-customers';
import { StateProvider } from '@core/state/state-provider';
import { ContactCache } from '@core/storage/contact-cache';
import { NotificationType } from '@model/messaging/notification';
import { ConnectionWatch } from '../connection/connection-watch';
import { LocalDataSync } from '../connection/local-data-sync';
import { NotificationsProvider } from '../notifications/notifications-provider';
import { RealtimeListener } from '../realtime/realtime-listener';
import { ErrorWatch } from '../updates/error-watch';
import { UpdateNotices } from '../updates/update-notices';

/** Starts what runs behind the signed-in pages. It all ends with the caller, so nothing reaches the next session. */
export function startBackgroundWork(): void {
  const state = inject(StateProvider);
  const connectionWatch = inject(ConnectionWatch);
  const contactCache = inject(ContactCache);
  const localDataSync = inject(LocalDataSync);
  const newTaxes = inject(NewTaxes);
  const notifications = inject(NotificationsProvider);
  const realtimeListener = inject(RealtimeListener);
  const standingCustomers = inject(StandingCustomers);

  // The second watch is added to the first one's subscription, so a single unsubscribe ends both.
  const watches = inject(ErrorWatch).start();
  watches.add(inject(UpdateNotices).start());
  inject(DestroyRef).onDestroy(() => watches.unsubscribe());

  state.syncRequested.pipe(takeUntilDestroyed()).subscribe(() => void localDataSync.pushLeftovers());

  state.itemsLoaded.pipe(takeUntilDestroyed()).subscribe(() => void newTaxes.add());
  contactCache.caughtUp.pipe(takeUntilDestroyed()).subscribe(() => void standingCustomers.read());

  // A computed id passes on only a real change. Moving between two stores of one company gives the
  // same value, so the connection watch and the realtime listener keep running.
  const companyId = computed(() => state.Store?.CompanyId);
  effect((onCleanup) => {
    const id = companyId();
    if (!id) return;
    // Untracked, so that signals read while starting do not become reasons to run the effect
    // again.
    const listening = untracked(() => [connectionWatch.start(id), realtimeListener.setupRealtimeListenner(id)]);
    // Runs before the effect's next run and when the caller ends, so two companies are not
    // listened to at once.
    onCleanup(() => {
      for (const subscription of listening) subscription.unsubscribe();
      contactCache.stop();
    });
  });

  // A store switch stays inside the living shell, and the other store's database needs the same start.
  const storeId = computed(() => state.Store?.StoreId);
  effect((onCleanup) => {
    if (!storeId()) return;
    untracked(() => void localDataSync.initialize());
    // Customer replies belong to the store being left, so they go before the next one starts.
    onCleanup(() => notifications.deleteNotifications(NotificationType.CustomerReply));
  });
}
