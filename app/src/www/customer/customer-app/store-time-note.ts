import { Component } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { foreignZoneName } from '@core/utilities/store-clock';

/** Tells a visitor from another time zone whose clock the page goes by. */
@Component({
  selector: 'store-time-note',
  imports: [MatIcon],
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
