import { Component, input, output } from '@angular/core';
import { MatProgressSpinner } from '@angular/material/progress-spinner';
import { BUTTONS } from '../controls/buttons';

@Component({
  selector: 'refresh-button',
  imports: [BUTTONS, MatProgressSpinner],
  template: `
    <button matIconButton aria-label="Refresh" (click)="refresh.emit()">
      @if (isLoading()) {
        <mat-spinner diameter="24" aria-label="Loading" />
      } @else {
        <mat-icon>refresh</mat-icon>
      }
    </button>
  `,
})
export class RefreshButton {
  readonly isLoading = input(false);
  readonly refresh = output();
}
