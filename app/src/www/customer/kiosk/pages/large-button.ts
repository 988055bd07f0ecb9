/*
 * Draws a square button with an icon above its text, and reports each press to its parent.
 */
import { Component, input, output } from '@angular/core';
import { KIT } from '@shared/kit';

@Component({
  selector: 'large-button',
  imports: [KIT],
  template: `
    <button (click)="onClick.emit()">
      <mat-icon>{{ icon() }}</mat-icon>{{ text() }}
    </button>
  `,
  styles: `
    button {
      display: flex;
      flex-direction: column;
      align-items: center;
      justify-content: center;
      gap: var(--space-3);
      inline-size: min(200px, 42vw);
      aspect-ratio: 1;
      border: 0;
      border-radius: var(--radius-large);
      background: var(--mat-sys-primary);
      box-shadow: var(--mat-sys-level2);
      color: var(--mat-sys-on-primary);
      font: var(--mat-sys-headline-small);
      cursor: pointer;

      &:active {
        scale: 0.97;
      }

      &:focus-visible {
        outline-offset: 2px;
      }
    }

    mat-icon {
      inline-size: 72px;
      block-size: 72px;
      font-size: 72px;
    }
  `,
})
export class LargeButton {
  readonly text = input.required<string>();
  readonly icon = input.required<string>();
  /**
   * The browser's own click bubbles up through the host element. An output named `click` would
   * therefore run a parent's handler twice for one press.
   */
  readonly onClick = output();
}
