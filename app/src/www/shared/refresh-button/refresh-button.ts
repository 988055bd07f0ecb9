import { Component, inject, output } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatProgressSpinner } from '@angular/material/progress-spinner';
import { StateProvider } from '@core/state/state-provider';

/** Spins while the application is busy, and can still be pressed. */
@Component({
  selector: 'refresh-button',
  imports: [MatIcon, MatIconButton, MatProgressSpinner],
  template: `
    <button matIconButton type="button" aria-label="Refresh" (click)="refresh.emit()">
      @if (state.IsBusy) {
        <mat-progress-spinner mode="indeterminate" diameter="24" aria-hidden="true" />
      } @else {
        <mat-icon>refresh</mat-icon>
      }
    </button>
  `,
})
export class RefreshButton {
  readonly refresh = output();

  protected readonly state = inject(StateProvider);
}
