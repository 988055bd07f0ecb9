import { booleanAttribute, Component, inject, input, output } from '@angular/core';
import { type MatMenuPanel } from '@angular/material/menu';
import { StateProvider } from '@core/state/state-provider';
import { KIT } from '@shared/kit';

/** An icon button in the title bar of a card's dialog. It rests while the application is busy. */
@Component({
  selector: 'icon-action',
  imports: [KIT],
  template: `
    <button
      matIconButton
      [tip]="label()"
      [matMenuTriggerFor]="menu() ?? null"
      [disabled]="disabled() || state.IsBusy"
      (click)="pressed.emit()"
    >
      <mat-icon>{{ icon() }}</mat-icon>
    </button>
  `,
})
export class IconAction {
  readonly icon = input.required<string>();
  readonly label = input.required<string>();
  readonly menu = input<MatMenuPanel>();
  readonly disabled = input(false, { transform: booleanAttribute });
  readonly pressed = output();

  protected readonly state = inject(StateProvider);
}
