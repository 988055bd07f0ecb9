import { computed, DOCUMENT, inject, Injectable } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { MatDialog } from '@angular/material/dialog';
import { Router } from '@angular/router';
import { LockHolds } from '@core/access/lock-holds';
import { changePageUnasked } from '@core/device/double-tap-guard';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { LogProvider } from '@core/log/log-provider';
import { GlobalsProvider } from '@core/session/globals-provider';
import { type RenewalOptions, StoreRenewal } from '@core/session/store-renewal';
import { StateProvider } from '@core/state/state-provider';
import { ContactCache } from '@core/storage/contact-cache';
import { ExtraFieldTarget } from '@core/utilities/field-lists';
import { NEVER_STARTED, stopwatch } from '@core/utilities/stopwatch';
import { extraDataSlots } from '@model/company/extra-field';
import { DeviceTrust } from '@shared/device-trust/device-trust';
import { exhaustMap, filter, fromEvent, interval, merge, type Observable, switchMap, tap } from 'rxjs';
import { CounterSwitch } from '../context-menu/counter-switch';
import { CounterExit } from './counter-exit';

/** On a dead line too, the counter is to open within 3 s. */
const AT_PIN_MS = 2500;
const WHILE_IDLE_MS = 30_000;
/** A counter that is in use never stands idle for as long in the middle of something. */
const IDLE_MS = 20_000;
const CATCH_UP_EVERY_MS = 900_000;
const CART = 'transact/cart';
const KIOSK_AT_REST = 'tools/kiosk/menu';

/** A till runs for days, and hears only of changed prices and customers. All else that the office changes is fetched here. */
@Injectable({ providedIn: 'root' })
export class CounterUpkeep {
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #contacts = inject(ContactCache);
  readonly #dialogs = inject(MatDialog);
  readonly #exit = inject(CounterExit);
  readonly #globals = inject(GlobalsProvider);
  readonly #holds = inject(LockHolds);
  readonly #log = inject(LogProvider);
  readonly #page = inject(DOCUMENT);
  readonly #renewal = inject(StoreRenewal);
  readonly #router = inject(Router);
  readonly #state = inject(StateProvider);
  readonly #switch = inject(CounterSwitch);
  readonly #trust = inject(DeviceTrust);
  readonly #report = (error: unknown) => this.#log.handleError(error);

  readonly #isOnline = toObservable(computed(() => this.#connection.IsOnline));
  #sinceCatchUp = stopwatch();

  /**
   * For the moment when a PIN was entered: no page is open, and the sale rests. Never rejects, and never takes long. Tells
   * whether the store is up to date.
   */
  async catchUp(options: RenewalOptions = { patienceMs: AT_PIN_MS }): Promise<boolean> {
    const { CacheContacts, LedgerCutoverAt } = this.#state.Company ?? {};
    const renewEmptyCart = this.#emptyCart();
    const isTrusted = this.#trust.confirm().catch(this.#report);
    const timeIsUp = new Promise((resolve) => setTimeout(resolve, options.patienceMs));
    const [isRenewed] = await Promise.all([this.#renewal.renew(options), Promise.race([isTrusted, timeIsUp])]);
    // What was not to be had in time is fetched as soon as the counter stands idle.
    this.#sinceCatchUp = isRenewed ? stopwatch() : NEVER_STARTED;
    if (!isRenewed) return false;

    // The device's customers must be there when they are searched from now on.
    const { Company: company } = this.#state;
    if (company?.CacheContacts !== CacheContacts || company?.LedgerCutoverAt !== LedgerCutoverAt)
      void this.#contacts.refresh();
    // The service that announces their changes may have fallen silent unnoticed.
    else this.#contacts.isDue = true;
    await renewEmptyCart?.().catch(this.#report);
    return true;
  }

  /** Catches up on a counter that nobody locks, once the line is back and every now and then, while it stands idle. */
  watch(): Observable<unknown> {
    const interactions = ['click', 'keyup'].map((type) => fromEvent(this.#page, type, { capture: true }));
    const lineChanges = this.#isOnline.pipe(tap((isOnline) => !isOnline && (this.#sinceCatchUp = NEVER_STARTED)));
    return merge(lineChanges, ...interactions).pipe(
      switchMap(() => interval(IDLE_MS)),
      filter(() => this.#sinceCatchUp() > CATCH_UP_EVERY_MS && this.#isIdle()),
      exhaustMap(() => this.#catchUpInPlace()),
    );
  }

  #isIdle(): boolean {
    const { currentStoreUser, IsBusy } = this.#state;
    const { url } = this.#router;
    if (!currentStoreUser || IsBusy || this.#holds.isHeld() || this.#dialogs.openDialogs.length) return false;
    return url.endsWith(KIOSK_AT_REST) || (url.endsWith(CART) && !this.#state.inHand().content);
  }

  /**
   * An empty cart has the customer and the fields that were usual when it was made. Gives what renews them: all else that
   * somebody has begun with it stays, such as a booking's time.
   */
  #emptyCart(): (() => Promise<void>) | undefined {
    const { sale, content } = this.#state.inHand();
    if (!sale || sale.Id || content) return undefined;
    const usualId = this.#state.currentRegister?.DefaultCustomerId;
    const customerId = sale.Customer?.ContactId;
    return async () => {
      const { Company, currentRegister: register, currentTransaction } = this.#state;
      if (currentTransaction !== sale || sale.TransactionDetails.length) return;
      const entered = new Map(sale.ExtraDataArray.map(({ Key, Value }) => [Key, Value]));
      sale.ExtraDataArray = extraDataSlots(Company?.ExtraFields, ExtraFieldTarget.Transaction);
      for (const slot of sale.ExtraDataArray) slot.Value = entered.get(slot.Key) || slot.Value;
      this.#state.refreshTransaction();
      if (register && register.DefaultCustomerId !== usualId && sale.Customer?.ContactId === customerId)
        await this.#switch.applyDefaultCustomer(register);
    };
  }

  async #catchUpInPlace(): Promise<void> {
    const isUpToDate = await this.catchUp({ patienceMs: WHILE_IDLE_MS, isWelcome: () => this.#isIdle() });
    const { currentStoreUser: user, Store, isWithStaff } = this.#state;
    // A customer at the kiosk must not meet the PIN pad.
    if (!isUpToDate || !user || !isWithStaff) return;
    if (Store?.StoreUsers.includes(user) && user.User.IsActive && this.#state.mayWorkHere(user))
      this.#globals.updateMenus();
    else await changePageUnasked(() => this.#exit.switchUser());
  }
}
