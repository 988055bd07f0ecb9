import { computed, DestroyRef, Directive, effect, inject, input, type Signal } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { LockHolds } from '@core/access/lock-holds';
import { StateProvider } from '@core/state/state-provider';
import type { Contact } from '@model/contact/contact';
import type { PaymentMethod } from '@model/payment-method/payment-method';
import { PaymentGuard } from './payment-guard';

/** What the two card entries share, as a dialog at the counter or as a part of a page. */
@Directive()
export abstract class CardEntry {
  readonly paymentMethod = input<PaymentMethod>();
  readonly currentCustomer = input<Contact | null>();
  readonly currencyCode = input<string>();
  readonly currencyDisplay = input<string>();
  /** The card must be kept for later payments. */
  readonly autoPayment = input(false);
  /** Inside the signed-in application, and not on a public page. */
  readonly notExternalPage = input(false);
  readonly closeOnSuccess = input(true);
  readonly payColor = input<string>();

  /** The card may be charged at any moment, so the dialog cannot be dismissed. */
  protected abstract readonly isPending: Signal<boolean>;

  protected readonly state = inject(StateProvider);
  protected readonly guard = inject(PaymentGuard);
  protected readonly destroyRef = inject(DestroyRef);
  readonly #enclosingDialog = inject(MatDialogRef, { optional: true });
  protected readonly dialog = computed(() => (this.notExternalPage() ? this.#enclosingDialog : null));

  constructor() {
    effect(() => {
      const dialog = this.dialog();
      if (dialog) dialog.disableClose = this.isPending();
    });
    this.destroyRef.onDestroy(inject(LockHolds).hold());
    this.destroyRef.onDestroy(() => this.guard.release());
  }

  protected dismiss(): void {
    if (!this.isPending()) this.dialog()?.close();
  }

  protected closeAsPaid(result: unknown): void {
    if (this.closeOnSuccess()) this.dialog()?.close(result);
  }
}
