import { Component, inject } from '@angular/core';
import { MatSlideToggle } from '@angular/material/slide-toggle';
import { KIT } from '@shared/kit';
import { ActionIdToNamePipe } from '@shared/pipes/lookup-pipes';
import { ChosenActions } from './chosen-actions';

/** The switches of the `ChosenActions` that the screen around it provides. */
@Component({
  selector: 'action-checklist',
  imports: [ActionIdToNamePipe, KIT],
  templateUrl: './action-checklist.html',
  styles: `
    :host {
      display: flex;
      flex-direction: column;
    }
    mat-slide-toggle {
      display: flex;
      align-items: center;
      min-block-size: var(--touch-target);
    }
    .master {
      --mat-slide-toggle-label-text-size: var(--mat-sys-title-medium-size);
      --mat-slide-toggle-label-text-weight: var(--mat-sys-title-medium-weight);
    }
  `,
})
export class ActionChecklist {
  protected readonly chosen = inject(ChosenActions);

  /** With only enforced actions nothing changes, and the switch must not show otherwise. */
  protected switchAll(master: MatSlideToggle): void {
    this.chosen.selectionToggleChanged(master.checked);
    master.checked = this.allSelected;
  }

  protected get allSelected(): boolean {
    return this.chosen.selectedActionsCount() === this.chosen.actions().length;
  }
}
