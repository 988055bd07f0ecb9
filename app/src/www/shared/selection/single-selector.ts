import { Component, inject, signal } from '@angular/core';
import { MatDialogTitle } from '@angular/material/dialog';
import { StateProvider } from '@core/state/state-provider';
import type { NameValue } from '@core/utilities/name-value';
import { KIT } from '../kit';

/** A dialog that closes with the one choice picked. The opener may fill it after it has opened. */
@Component({
  selector: 'single-selector',
  imports: [KIT, MatDialogTitle],
  templateUrl: './single-selector.html',
  styles: `
    .heading {
      padding-block-end: var(--space-3);
      border-block-end: var(--app-border);
    }
    .heading p {
      padding-inline: var(--space-5);
    }
    .list-row {
      padding-inline: var(--space-5);
    }
  `,
})
export class SingleSelector {
  readonly title = signal('');
  readonly subtitle = signal('');
  readonly choices = signal<readonly NameValue[]>([]);

  protected readonly state = inject(StateProvider);
}
