import { afterRenderEffect, Directive, ElementRef, inject, input } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';

/** Brings into view the active tab of a strip that scrolls sideways, or a remark below the fold; also when the screen is turned. */
@Directive({ selector: '[keptInView]' })
export class KeptInView {
  readonly keptInView = input.required<boolean>();

  constructor() {
    const tab = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const state = inject(StateProvider);
    afterRenderEffect(() => {
      if (this.keptInView() && state.currentViewSize !== undefined)
        tab.scrollIntoView({ block: 'nearest', inline: 'center' });
    });
  }
}
