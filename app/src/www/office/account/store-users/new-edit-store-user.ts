import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, input, linkedSignal, type OnInit, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatCheckbox } from '@angular/material/checkbox';
import { MatDialogRef } from '@angular/material/dialog';
import { MatInputModule } from '@angular/material/input';
import { MatSelectModule } from '@angular/material/select';
import { MatSlideToggle } from '@angular/material/slide-toggle';
import { MatTabsModule } from '@angular/material/tabs';
import { RouterLink } from '@angular/router';
import { isPinHash, verifyPin } from '@core/access/pin-hash';
import { ConfigurationProvider } from '@core/configuration/configuration-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import type { StoreUser } from '@model/access/store-user';
import { TranslatePipe } from '@ngx-translate/core';
import { BackToolbar } from '@shared/back-toolbar/back-toolbar';
import { Integer } from '@shared/directives/integer';
import { NeedsClickDirective } from '@shared/directives/needs-click-directive';
import { EntryFormDialogProvider } from '@shared/entry-form/entry-form-dialog-provider';
import { firstValueFrom } from 'rxjs';

const FIRST_FEATURE = 300;

/** Edits the store user that it is given, and closes with it. Its opener saves. */
@Component({
  selector: 'new-edit-store-user',
  imports: [
    BackToolbar,
    FormsModule,
    Integer,
    MatButton,
    MatCheckbox,
    MatInputModule,
    MatSelectModule,
    MatSlideToggle,
    MatTabsModule,
    NeedsClickDirective,
    NgTemplateOutlet,
    RouterLink,
    TranslatePipe,
  ],
  templateUrl: './new-edit-store-user.html',
  styleUrl: '../account.scss',
})
export class NewEditStoreUser implements OnInit {
  readonly currentStoreUser = input.required<StoreUser>();
  readonly storeName = input('');
  readonly userDisplayName = input('');

  readonly #dialog = inject<MatDialogRef<NewEditStoreUser, StoreUser>>(MatDialogRef);
  readonly #entryForm = inject(EntryFormDialogProvider);
  readonly #http = inject(HttpServiceProvider);
  readonly #toasts = inject(ToastProvider);
  protected readonly state = inject(StateProvider);

  protected readonly pages = inject(ConfigurationProvider).menus.filter(
    ({ KEY }) => KEY < FIRST_FEATURE && !this.state.hiddenMenus.includes(KEY),
  );
  protected readonly rosterUrl = `${this.state.appRoot}tools/employeeschedule`;
  protected readonly isPhone = computed(() => this.state.currentViewSize === ViewSize.XS);
  protected readonly isSoleUser = signal(false);
  protected readonly hasPin = linkedSignal(() => !!this.currentStoreUser().Pin);
  protected readonly timesOut = linkedSignal(() => this.currentStoreUser().TimeOutSecs > 0);
  protected readonly limitsAccess = linkedSignal(() => !!this.currentStoreUser().LimitAccessFromIPs);

  ngOnInit(): void {
    const { Id, StoreId: storeId } = this.currentStoreUser();
    if (!Id) return;
    this.#http
      .get<boolean>('StoreUsers/IsSoleUser', toQuery({ storeId }))
      .subscribe((isSole) => this.isSoleUser.set(isSole === true));
  }

  protected async changePin(): Promise<void> {
    const asking = this.#entryForm.showPasswordReset('PIN', '^[0-9]+$', 'Numbers only; Minimum length: 1');
    const pin = await firstValueFrom(asking);
    if (!pin) return void this.#toasts.toastError('PIN does not match the repeat. Please try again.');
    this.currentStoreUser().Pin = pin;
    this.hasPin.set(true);
  }

  protected removePin(): void {
    this.currentStoreUser().Pin = '';
    this.hasPin.set(false);
    this.expireCheckChange(false);
  }

  protected expireCheckChange(isTicked: boolean): void {
    this.timesOut.set(isTicked);
    if (!isTicked) this.currentStoreUser().TimeOutSecs = 0;
  }

  protected limitAccessChange(isTicked: boolean): void {
    this.limitsAccess.set(isTicked);
    this.currentStoreUser().LimitAccessFromIPs = isTicked ? (this.state.currentVisitorInfo?.IP ?? '') : '';
  }

  protected async addEditUser(): Promise<void> {
    const storeUser = this.currentStoreUser();
    if (!storeUser.Pin && !this.isSoleUser()) {
      this.#toasts.toastError('Please create a pin number.');
      await this.changePin();
    } else if (await this.#isPinTaken(storeUser)) this.#toasts.toast('Pin number is already taken');
    else this.#dialog.close(storeUser);
  }

  protected close(): void {
    this.#dialog.close();
  }

  async #isPinTaken({ Pin, StoreId, StoreUserId }: StoreUser): Promise<boolean> {
    if (isPinHash(Pin)) return false;
    const colleagues = this.state.Company?.Stores.find((store) => store.StoreId === StoreId)?.StoreUsers ?? [];
    const others = colleagues.filter((other) => other.StoreUserId !== StoreUserId);
    return (await Promise.all(others.map((other) => verifyPin(Pin, other.Pin)))).includes(true);
  }
}
