import { Component, inject } from '@angular/core';
import { MatProgressBar } from '@angular/material/progress-bar';
import { StateProvider } from '@core/state/state-provider';

/** The sheet on which a store's own page stands. */
@Component({
  selector: 'page-frame',
  imports: [MatProgressBar],
  template: `
    @if (state.IsBusy) {
      <mat-progress-bar mode="indeterminate" aria-label="Loading" />
    }
    <main class="card stack"><ng-content /></main>
  `,
  styleUrl: './page-frame.scss',
})
export class PageFrame {
  protected readonly state = inject(StateProvider);
}
