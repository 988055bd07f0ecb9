/*
 * Lets the user tick items of a list that the opener supplies. The ticks live on the items
 * themselves, and `selected` is derived from them.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import type { NameValue } from '@core/utilities/name-value';
import { KIT } from '../kit';

/** A dialog that closes with the ticked items, in list order. */
@Component({
  selector: 'selector',
  imports: [KIT],
  templateUrl: './selector.html',
})
export class Selector {
  readonly title = signal('Select');
  readonly Items = signal<readonly NameValue[]>([]);

  protected readonly dialog = inject(MatDialogRef);
  protected readonly selected = computed(() => this.Items().filter((item) => item.Selected));

  protected toggleAll(): void {
    // With 1 of 3 ticked, 1 < 3 ticks all; with 3 of 3, the comparison fails and all are cleared.
    this.mark(this.Items(), this.selected().length < this.Items().length);
  }

  protected mark(items: readonly NameValue[], selected: boolean): void {
    for (const item of items) item.Selected = selected;
    // The items change in place, so only a new array makes the signal notify `selected`.
    this.Items.update((all) => [...all]);
  }
}
