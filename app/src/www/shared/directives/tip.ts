import { Directive, inject } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

/** Names a control that shows only an icon, in its tooltip and to a screen reader. */
@Directive({
  selector: '[tip]',
  hostDirectives: [{ directive: MatTooltip, inputs: ['matTooltip: tip', 'matTooltipPosition'] }],
  host: { '[attr.aria-label]': 'tooltip.message' },
})
export class Tip {
  protected readonly tooltip = inject(MatTooltip);
}
