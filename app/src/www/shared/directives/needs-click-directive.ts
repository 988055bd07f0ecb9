import { afterNextRender, Directive, ElementRef, inject } from '@angular/core';
import { environment } from '@www/environments/environment';

const TAPPED_PARTS = '.mdc-checkbox, label, .mdc-switch__handle, .mdc-label';

/** In the mobile app, leaves taps on check boxes and switches to the browser's own click handling. */
@Directive({ selector: 'mat-checkbox, mat-slide-toggle' })
export class NeedsClickDirective {
  constructor() {
    if (!environment.isMobileApp) return;
    const control = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterNextRender(() => {
      control.querySelectorAll(TAPPED_PARTS).forEach((part) => part.classList.add('needsclick'));
    });
  }
}
