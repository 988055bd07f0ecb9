import { booleanAttribute, Component, inject, input, output } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { type MatMenuPanel, MatMenuTrigger } from '@angular/material/menu';
import { MatTooltip } from '@angular/material/tooltip';
import { StateProvider } from '@core/state/state-provider';

/** An icon button in the title bar of a card's dialog. It rests while the application is busy. */
@Component({
  selector: 'icon-action',
  imports: [MatIcon, MatIconButton, MatMenuTrigger, MatTooltip],
  template: `
    <button
      matIconButton
      type="button"
      [attr.aria-label]="label()"
      [matTooltip]="label()"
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
