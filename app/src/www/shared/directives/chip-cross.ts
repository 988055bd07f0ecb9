import { Directive, inject } from '@angular/core';
import { MatChipRemove } from '@angular/material/chips';

/** Material lets no Tab key reach the crosses of chips, and takes one off after the other while Space is held. */
@Directive({ selector: '[matChipRemove]' })
export class ChipCross {
  constructor() {
    const cross = inject(MatChipRemove);
    cross.tabIndex = 0;
    // The browser makes one click of a key.
    cross._handleKeydown = () => undefined;
  }
}
