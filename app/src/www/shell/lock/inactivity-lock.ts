import { computed, DOCUMENT, inject, Injectable } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { LockHolds } from '@core/access/lock-holds';
import { changePageUnasked } from '@core/device/double-tap-guard';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { debounceTime, finalize, fromEvent, merge, type Observable, switchMap, tap, timer } from 'rxjs';
import { CounterExit } from '../pin/counter-exit';
import { ConfirmDialog } from './confirm-dialog';

/** Where no element is: even without a field of its own, a dialog takes the focus to itself. */
const NOWHERE = ':not(*)';
const SETTLE_MS = 1000;
const WARNING = 'You are about to time out. Click anywhere on the page to continue your session';

/** Returns a counter that was left alone to the PIN pad. */
@Injectable({ providedIn: 'root' })
export class InactivityLock {
  readonly #dialogs = inject(DialogProvider);
  readonly #exit = inject(CounterExit);
  readonly #holds = inject(LockHolds);
  readonly #log = inject(LogProvider);
  readonly #page = inject(DOCUMENT);
  readonly #state = inject(StateProvider);

  /** The user whose idle time counts: nobody, while the lock is held off or customers have the device. */
  readonly #watchedUser = computed(() =>
    this.#holds.isHeld() || !this.#state.isWithStaff ? undefined : this.#state.currentStoreUser,
  );
  readonly #watchedUserChanges = toObservable(this.#watchedUser);

  /** The counter is watched for as long as this is subscribed. */
  watch(): Observable<unknown> {
    // Captured, because many controls keep their clicks and keys to themselves.
    const interactions = ['click', 'keyup'].map((type) => fromEvent(this.#page, type, { capture: true }));
    const cancelTimer = () => this.#state.timeOutSub?.unsubscribe();
    return merge(this.#watchedUserChanges, ...interactions).pipe(
      tap(cancelTimer),
      debounceTime(SETTLE_MS),
      tap(() => this.#processTimeOut(this.#watchedUser()?.TimeOutSecs ?? 0)),
      finalize(cancelTimer),
    );
  }

  #processTimeOut(seconds: number): void {
    if (seconds <= 0) return;
    this.#log.log(`Timing out in ${seconds} seconds.`);
    this.#state.timeOutSub = timer(seconds * 1000)
      .pipe(switchMap(() => this.#warn()))
      .subscribe((isTimeUp) => {
        if (isTimeUp) void changePageUnasked(() => this.#exit.switchUser());
      });
  }

  /** Cancelling the timer takes the warning down with it. */
  #warn(): Observable<true | undefined> {
    const dialog = this.#dialogs.open<ConfirmDialog, true>(ConfirmDialog, {
      disableClose: true,
      autoFocus: NOWHERE,
      backdropClass: ['cdk-overlay-dark-backdrop', 'lets-keys-through'],
      ariaLabel: 'Time out',
      width: '440px',
      maxWidth: '90vw',
    });
    dialog.componentInstance.message.set(WARNING);
    return dialog.afterClosed().pipe(finalize(() => dialog.close()));
  }
}
