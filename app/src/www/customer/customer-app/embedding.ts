import { computed, inject, Injectable } from '@angular/core';
import type { Params } from '@angular/router';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';

/** The least width of each view size, from the widest down. */
const WIDTHS = [
  [1920, ViewSize.XL],
  [1280, ViewSize.LG],
  [960, ViewSize.MD],
  [600, ViewSize.SM],
] as const;

const pixelsIn = (value: unknown) => (Number(value) > 0 ? Number(value) : undefined);

/** The size that a store's link gives the customer app. The first one seen lasts through the log-in. */
@Injectable({ providedIn: 'root' })
export class Embedding {
  readonly #state = inject(StateProvider);

  readonly width = computed(() => pixelsIn(this.#state.queryParams?.['width']));
  readonly height = computed(() => pixelsIn(this.#state.queryParams?.['height']));

  /** The link's width is a limit: on a phone, a wide one changes nothing. */
  readonly viewSize = computed(() => {
    const width = this.width() ?? Infinity;
    const allowed = WIDTHS.find(([least]) => width >= least)?.[1] ?? ViewSize.XS;
    const { currentViewSize = ViewSize.XS } = this.#state;
    return allowed < currentViewSize ? allowed : currentViewSize;
  });

  /** For the host of a page. */
  readonly style = computed(() => ({
    'max-inline-size': this.width() && `${this.width()}px`,
    'max-block-size': this.height() && `${this.height()}px`,
    'margin-inline': 'auto',
  }));

  follow(query: Params): void {
    if (!this.width() && !this.height()) this.#state.queryParams = query;
  }
}
