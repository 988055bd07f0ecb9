import { Component, computed, inject, signal } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatCheckbox } from '@angular/material/checkbox';
import { MatDialogClose, MatDialogRef } from '@angular/material/dialog';
import { MatIcon } from '@angular/material/icon';
import { MatTooltip } from '@angular/material/tooltip';
import type { NameValue } from '@core/utilities/name-value';
import { NeedsClickDirective } from '../directives/needs-click-directive';
import { BackToolbar } from '../back-toolbar/back-toolbar';
import { EmptyState } from '../empty-state/empty-state';

/** A dialog that closes with the ticked items, in list order. */
@Component({
  selector: 'selector',
  imports: [
    NeedsClickDirective,
    BackToolbar,
    EmptyState,
    MatCheckbox,
    MatDialogClose,
    MatIcon,
    MatButton,
    MatIconButton,
    MatTooltip,
  ],
  templateUrl: './selector.html',
})
export class Selector {
  readonly title = signal('Select');
  readonly Items = signal<readonly NameValue[]>([]);

  protected readonly dialog = inject(MatDialogRef);
  protected readonly selected = computed(() => this.Items().filter((item) => item.Selected));

  protected toggleAll(): void {
    this.mark(this.Items(), this.selected().length < this.Items().length);
  }

  protected mark(items: readonly NameValue[], selected: boolean): void {
    for (const item of items) item.Selected = selected;
    this.Items.update((all) => [...all]);
  }
}
