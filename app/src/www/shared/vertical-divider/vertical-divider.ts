/*
 * Draws a short upright line between inline items, and announces it to assistive technology as a
 * vertical separator.
 */
import { Component } from '@angular/core';

@Component({
  selector: 'vertical-divider',
  template: '',
  host: { role: 'separator', 'aria-orientation': 'vertical' },
  styles: `
    :host {
      display: inline-block;
      block-size: 20px;
      margin: 5px;
      border-inline-start: 1px solid var(--mat-sys-on-surface-variant);
      vertical-align: middle;
    }
  `,
})
export class VerticalDivider {}
