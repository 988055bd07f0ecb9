import { Component } from '@angular/core';
import { foreignZoneName } from '@core/utilities/store-clock';
import { KIT } from '@shared/kit';

/** Tells a visitor from another time zone whose clock the page goes by. */
@Component({
  selector: 'store-time-note',
  imports: [KIT],
  template: `
    @if (zone) {
      <p class="row tight muted"><mat-icon>schedule</mat-icon> Times are the store's: {{ zone }}.</p>
    }
  `,
  styles: `
    :host:empty {
      display: none;
    }

    :host(.page-content) {
      flex: none;
    }
  `,
})
export class StoreTimeNote {
  protected readonly zone = foreignZoneName();
}
