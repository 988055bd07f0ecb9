/*
 * Shows the next booking that upcoming.ts has picked, with its heading, time and status, above
 * whatever button the parent projects. The chip warns for exactly the text 'Unconfirmed', so a
 * delivery that is 'In progress' gets the success colour.
 */
import { Component, input, output } from '@angular/core';
import { KIT } from '@shared/kit';
import type { NextUp } from './upcoming';

/** The customer's next booking of one kind. Its content is the button that makes another. */
@Component({
  selector: 'next-up-card',
  imports: [KIT],
  template: `
    @if (next(); as next) {
      <div class="row spread">
        <h2 class="card-title">{{ next.heading }}</h2>
        <button matButton (click)="viewAll.emit()">View all</button>
      </div>
      <dl>
        <dt class="muted">Date & time</dt>
        <dd>{{ next.at | date: 'datetime' }}</dd>
        <dt class="muted">Status</dt>
        <dd>
          <span class="status-chip" [class]="next.status === 'Unconfirmed' ? 'warning' : 'success'">{{
            next.status
          }}</span>
        </dd>
      </dl>
    }
    <ng-content />
  `,
  styles: `
    :host {
      justify-content: end;
      gap: var(--space-3);
    }
    dl {
      display: grid;
      grid-template-columns: auto 1fr;
      align-items: center;
      gap: var(--space-2);
      margin: 0;
      font: var(--mat-sys-body-large);
    }
    dd {
      margin: 0;
      text-align: end;
    }
  `,
  host: { class: 'card' },
})
export class NextUpCard {
  /**
   * Undefined when nothing lies ahead; the card then holds just the projected content.
   */
  readonly next = input<NextUp>();
  /**
   * The parent decides which list to open.
   */
  readonly viewAll = output();
}
