import { signal } from '@angular/core';

const SCROLLS_BEFORE_OFFER = 20;
const RETURN_TAKES_MS = 3000;

/** Offers the way back up to a reader who has scrolled for a while. */
export class ScrollToTop {
  readonly windowScrolled = signal(false);
  #scrolls = 0;
  #returnsUntil = 0;

  scroll(): void {
    if (performance.now() < this.#returnsUntil) return;
    if (++this.#scrolls > SCROLLS_BEFORE_OFFER) this.windowScrolled.set(true);
  }

  scrollTo(element: HTMLElement | null): void {
    if (!element) return;
    element.scrollIntoView({ behavior: 'smooth', block: 'start' });
    this.windowScrolled.set(true);
  }

  scrollToTop(scroller: HTMLElement): void {
    this.#returnsUntil = performance.now() + RETURN_TAKES_MS;
    scroller.scrollTo({ top: 0, behavior: 'smooth' });
    this.windowScrolled.set(false);
  }
}
