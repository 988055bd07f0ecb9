import { Component, inject, input, output } from '@angular/core';
import { MatAutocompleteModule } from '@angular/material/autocomplete';
import { Router } from '@angular/router';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { Capitalize } from '@shared/directives/capitalize';
import { KIT } from '@shared/kit';
import { scanWithCamera } from '@shared/scanner/scan-with-camera';

/** The store's id in any of its customer-app links, in the full or the short form. */
const STORE_IN_LINK = /\/customerapp\/(?:(?:signup|login|booking|pickupdelivery)\/)?([\w-]{36}|[\w-]{22})(?:[/?#]|$)/;

/** How a new customer gets to a store's sign-up. The back-end has no search for stores, so only the scan finds one. */
@Component({
  selector: 'find-store',
  imports: [Capitalize, KIT, MatAutocompleteModule],
  templateUrl: './find-store.html',
  host: { class: 'stack' },
})
export class FindStore {
  readonly isSearching = input(false);
  readonly searchWanted = output();

  readonly #dialogs = inject(DialogProvider);
  readonly #router = inject(Router);
  readonly #toasts = inject(ToastProvider);
  protected storeName = '';

  protected scan(): void {
    scanWithCamera(this.#dialogs).subscribe((code) => {
      const storeId = STORE_IN_LINK.exec(code)?.[1];
      if (storeId) void this.#router.navigate(['/customerapp/signup', storeId]);
      else this.#toasts.toastError("This is not a store's code.");
    });
  }
}
