import { Component, input, output } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatProgressSpinner } from '@angular/material/progress-spinner';
import { EmptyState } from '../empty-state/empty-state';

export type LoadStatus = 'loading' | 'failed' | 'ready';

/** Shows its content once loaded; until then a spinner, or the failure with a way to try again. */
@Component({
  selector: 'load-state',
  imports: [EmptyState, MatButton, MatProgressSpinner],
  templateUrl: './load-state.html',
  styles: `
    :host {
      display: contents;
    }
    .loading {
      display: grid;
      flex: 1 0 auto;
      place-items: center;
      padding: var(--space-7);
    }
  `,
})
export class LoadState {
  readonly status = input.required<LoadStatus>();
  readonly retry = output();
}
