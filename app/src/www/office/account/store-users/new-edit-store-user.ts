/*
 * Edits a store user in a dialog, changing the given object in place and closing with that same
 * object. Signals mirror the PIN, the time-out and the IP limit, and the handlers update record
 * and signal together. Confirming passes three gates in order: a PIN must exist unless the user is
 * the only one, no colleague may have it, and a limit that shuts out the editor's own address
 * needs consent. Cancelling closes without a value.
 */
import { Component, computed, inject, input, linkedSignal, type OnInit, signal } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { isIpAllowed } from '@core/access/ip-limit';
import { isPinHash, verifyPin } from '@core/access/pin-hash';
import { ConfigurationProvider } from '@core/configuration/configuration-provider';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import type { StoreUser } from '@model/access/store-user';
import { TranslatePipe } from '@ngx-translate/core';
import { Integer } from '@shared/directives/integer';
import { EntryFormDialogProvider } from '@shared/entry-form/entry-form-dialog-provider';
import { KIT } from '@shared/kit';
import { firstValueFrom } from 'rxjs';

/**
 * Menu keys from here on are not offered as pages. The features tab of the role settings starts at
 * the same number.
 */
const FIRST_FEATURE = 300;

/** Edits the store user that it is given, and closes with it. Its opener saves. */
@Component({
  selector: 'new-edit-store-user',
  imports: [Integer, KIT, TranslatePipe],
  templateUrl: './new-edit-store-user.html',
  styleUrl: '../account.scss',
})
export class NewEditStoreUser implements OnInit {
  readonly currentStoreUser = input.required<StoreUser>();
  readonly storeName = input('');
  readonly userDisplayName = input('');

  readonly #dialog = inject<MatDialogRef<NewEditStoreUser, StoreUser>>(MatDialogRef);
  readonly #dialogs = inject(DialogProvider);
  readonly #entryForm = inject(EntryFormDialogProvider);
  readonly #http = inject(HttpServiceProvider);
  readonly #toasts = inject(ToastProvider);
  protected readonly state = inject(StateProvider);

  /**
   * Worked out once, on construction. The filter runs at that moment, so the state field has to be
   * declared above it.
   */
  protected readonly pages = inject(ConfigurationProvider).menus.filter(
    ({ KEY }) => KEY < FIRST_FEATURE && !this.state.hiddenMenus.includes(KEY),
  );
  protected readonly rosterUrl = `${this.state.appRoot}tools/employeeschedule`;
  protected readonly isPhone = computed(() => this.state.currentViewSize === ViewSize.XS);
  protected readonly isSoleUser = signal(false);
  /**
   * A linked signal starts over when another record comes in, yet can be set by hand. That is
   * needed because writing to a property of the record does not by itself notify the signal.
   */
  protected readonly hasPin = linkedSignal(() => !!this.currentStoreUser().Pin);
  protected readonly timesOut = linkedSignal(() => this.currentStoreUser().TimeOutSecs > 0);
  protected readonly limitsAccess = linkedSignal(() => !!this.currentStoreUser().LimitAccessFromIPs);

  ngOnInit(): void {
    const { Id, StoreId: storeId } = this.currentStoreUser();
    // A record without an Id is not looked up, so isSoleUser stays false and a PIN is demanded.
    if (!Id) return;
    // Until the reply arrives, and for any reply but a literal true, the user counts as one of
    // several.
    this.#http
      .get<boolean>('StoreUsers/IsSoleUser', toQuery({ storeId }))
      .subscribe((isSole) => this.isSoleUser.set(isSole === true));
  }

  protected async changePin(): Promise<void> {
    const asking = this.#entryForm.showPasswordReset('PIN', '^[0-9]+$', 'Numbers only; Minimum length: 1');
    const pin = await firstValueFrom(asking);
    // Without a new PIN the record keeps the one it had.
    if (!pin) return void this.#toasts.toastError('PIN does not match the repeat. Please try again.');
    this.currentStoreUser().Pin = pin;
    this.hasPin.set(true);
  }

  protected removePin(): void {
    this.currentStoreUser().Pin = '';
    this.hasPin.set(false);
    // Reuses the handler so that the time-out's signal and its stored seconds are reset together.
    this.expireCheckChange(false);
  }

  protected expireCheckChange(isTicked: boolean): void {
    this.timesOut.set(isTicked);
    // Ticking leaves the seconds alone, so a stored 0 stays 0 until something else is entered.
    if (!isTicked) this.currentStoreUser().TimeOutSecs = 0;
  }

  protected limitAccessChange(isTicked: boolean): void {
    this.limitsAccess.set(isTicked);
    // Either way the former entries are replaced: ticking starts again from the visitor's present
    // address.
    this.currentStoreUser().LimitAccessFromIPs = isTicked ? (this.state.currentVisitorInfo?.IP ?? '') : '';
  }

  protected async addEditUser(): Promise<void> {
    const storeUser = this.currentStoreUser();
    if (!storeUser.Pin && !this.isSoleUser()) {
      this.#toasts.toastError('Please create a pin number.');
      // Does not go on to close: the user confirms again, and the new PIN then goes through the
      // check for duplicates.
      await this.changePin();
    } else if (await this.#isPinTaken(storeUser)) this.#toasts.toast('Pin number is already taken');
    else if (await this.#mayCloseOut(storeUser)) this.#dialog.close(storeUser);
  }

  protected close(): void {
    this.#dialog.close();
  }

  /** A limit takes effect at the next PIN, and nobody else may be able to lift it. */
  async #mayCloseOut({ UserId, LimitAccessFromIPs }: StoreUser): Promise<boolean> {
    const { currentStoreUser, currentVisitorInfo } = this.state;
    // Only a limit on the editor's own record can lock the editor out, so a colleague's passes
    // without a question.
    if (UserId !== currentStoreUser?.UserId || isIpAllowed(LimitAccessFromIPs, currentVisitorInfo?.IP)) return true;
    return this.#dialogs.confirm({
      title: 'Limit access by IP address',
      text: `The limit leaves out the address that you use now (${currentVisitorInfo?.IP ?? 'unknown'}). You will not be able to open this store from here, not even to change the limit.`,
      yes: 'Yes, limit my access',
    });
  }

  async #isPinTaken({ Pin, StoreId, StoreUserId }: StoreUser): Promise<boolean> {
    // The comparison needs the PIN as typed, so one that is already hashed is not checked.
    if (isPinHash(Pin)) return false;
    const colleagues = this.state.Company?.Stores.find((store) => store.StoreId === StoreId)?.StoreUsers ?? [];
    // Leaves out the user's own row, or retyping the present PIN would clash with itself.
    const others = colleagues.filter((other) => other.StoreUserId !== StoreUserId);
    return (await Promise.all(others.map((other) => verifyPin(Pin, other.Pin)))).includes(true);
  }
}
