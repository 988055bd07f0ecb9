import { Component, computed, inject } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { foreignZoneName } from '@core/utilities/store-clock';
import { KIT } from '@shared/kit';

/** Tells a visitor from another time zone whose clock the page goes by. */
@Component({
  selector: 'store-time-note',
  imports: [KIT],
  template: `
    @if (zone(); as zone) {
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
  readonly #state = inject(StateProvider);
  /** On a page that is reloaded, the store comes later. */
  protected readonly zone = computed(() => this.#state.Store && foreignZoneName());
}
