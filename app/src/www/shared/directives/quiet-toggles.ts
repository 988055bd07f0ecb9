import { Directive, inject } from '@angular/core';
import { MatButtonToggleGroup } from '@angular/material/button-toggle';

/** What is chosen shows by its colour alone: a tick would move the other choices. */
@Directive({ selector: 'mat-button-toggle-group' })
export class QuietToggles {
  constructor() {
    inject(MatButtonToggleGroup).hideSingleSelectionIndicator = true;
  }
}
