import { Directive, inject } from '@angular/core';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';

/** In the desktop and mobile builds, opens links meant for a new window outside the application. */
@Directive({ selector: 'a', host: { '(click)': 'utilities.handleClick($event)' } })
export class AnchorClickDirective {
  protected readonly utilities = inject(UtilitiesProvider);
}
