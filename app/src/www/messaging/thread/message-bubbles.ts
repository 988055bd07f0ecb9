import { Component, input } from '@angular/core';

export interface Bubble {
  key: string | number;
  /** Written by the reader's own side. */
  isOwn: boolean;
  copy: string;
  caption: string;
}

/** Chat bubbles. What people wrote is shown as text, never as markup. */
@Component({
  selector: 'message-bubbles',
  template: `
    <ol aria-label="Messages">
      @for (bubble of bubbles(); track bubble.key) {
        <li [class.own]="bubble.isOwn">
          <p dir="auto" [textContent]="bubble.copy"></p>
          <small>{{ bubble.caption }}</small>
        </li>
      }
    </ol>
  `,
  styleUrl: './message-bubbles.scss',
})
export class MessageBubbles {
  readonly bubbles = input.required<readonly Bubble[]>();
}
