/*
 * Emits each time the observed host element comes into view, and soon after creation if it is
 * visible from the start.
 */
import { DestroyRef, Directive, ElementRef, inject, output } from '@angular/core';

/** Tells when its element is scrolled into view. */
@Directive({ selector: '[endReached]' })
export class EndReached {
  readonly endReached = output();

  constructor() {
    const observer = new IntersectionObserver((entries) => {
      if (entries.some(({ isIntersecting }) => isIntersecting)) this.endReached.emit();
    });
    observer.observe(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement);
    // Ends the observation together with the directive.
    inject(DestroyRef).onDestroy(() => observer.disconnect());
  }
}
