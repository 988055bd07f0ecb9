import { Directive } from '@angular/core';

/** Lets a button inside a clickable row or card act alone. */
@Directive({ selector: '[click-stop-propagation]', host: { '(click)': 'stop($event)' } })
export class ClickStopPropagation {
  protected stop(event: Event): void {
    event.preventDefault();
    event.stopPropagation();
  }
}
