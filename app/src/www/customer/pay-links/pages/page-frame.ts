/*
 * Shows a progress bar while the state is busy and, below it, either the projected page or a
 * failure notice, as the given loads report. Retrying goes back to those same loads, so an answer
 * brings the page back.
 */
import { Component, inject, input } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { KIT } from '@shared/kit';
import type { LinkLoads } from './link-loads';

/** The sheet on which a store's own page stands. */
@Component({
  selector: 'page-frame',
  imports: [KIT],
  template: `
    @if (state.IsBusy) {
      <mat-progress-bar mode="indeterminate" aria-label="Loading" />
    }
    <main class="card stack">
      @if (loads().hasFailed()) {
        <load-state status="failed" (retry)="loads().reload()" />
      } @else {
        <ng-content />
      }
    </main>
  `,
  styleUrl: './page-frame.scss',
})
export class PageFrame {
  readonly loads = input.required<LinkLoads>();

  protected readonly state = inject(StateProvider);
}
