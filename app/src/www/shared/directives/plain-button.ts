import { Directive } from '@angular/core';

/** HTML's own default would submit the form around the button. */
@Directive({ selector: 'button:not([type])', host: { type: 'button' } })
export class PlainButton {}
