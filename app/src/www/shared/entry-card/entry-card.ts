import { booleanAttribute, Component, inject, input } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { KIT } from '../kit';

/** The one card of a page on which nobody is signed in yet. Content marked `footer` stands under it. */
@Component({
  selector: 'entry-card',
  imports: [KIT],
  templateUrl: './entry-card.html',
  styleUrl: './entry-card.scss',
  host: { '[style.--width.px]': 'width()' },
})
export class EntryCard {
  readonly #state = inject(StateProvider);

  readonly heading = input.required<string>();
  readonly subheading = input.required<string>();
  readonly busy = input(false);
  readonly showLogo = input(true, { transform: booleanAttribute });
  /** Without an address, its text is shown. */
  readonly logo = input({ url: this.#state.logoUrl, text: `${this.#state.appName} logo` });
  /** In pixels. A phone gives it all there is. */
  readonly width = input(380);
}
