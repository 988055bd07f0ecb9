import { Location } from '@angular/common';
import { inject, Injectable } from '@angular/core';
import { environment } from '@www/environments/environment';

/** Keeps the ids of a mailed link out of the address bar and the history. */
@Injectable({ providedIn: 'root' })
export class PlainAddress {
  readonly #location = inject(Location);

  show(address: string): void {
    if (environment.production) this.#location.replaceState(address);
  }
}
