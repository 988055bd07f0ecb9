/*
 * Emits `refresh` on a click and shows a spinner instead of the icon while `isLoading` is true.
 * The button stays enabled meanwhile, so the parent decides what a click during loading does.
 */
import { Component, input, output } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatProgressSpinner } from '@angular/material/progress-spinner';

@Component({
  selector: 'refresh-button',
  imports: [MatIcon, MatIconButton, MatProgressSpinner],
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
