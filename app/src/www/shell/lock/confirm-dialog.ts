import { Component, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatDialogRef } from '@angular/material/dialog';
import { isField } from '@shared/directives/focus-cue';
import { KIT } from '@shared/kit';
import { interval, take, takeUntil } from 'rxjs';

const TICKS = 100;
const TICK_MS = 100;

/**
 * Counts ten seconds and closes with true, unless a click or a key closes it first. The focus stays where it is, so that
 * whoever types goes on typing.
 */
@Component({
  selector: 'confirm-dialog',
  imports: [KIT],
  template: `
    <mat-progress-bar aria-label="Time until the counter locks" [value]="timeoutValue()" />
    <div class="dialog-body">
      <p class="row">
        <span class="avatar"><mat-icon>lock_clock</mat-icon></span
        >{{ message() }}
      </p>
    </div>
  `,
  styles: 'p { gap: var(--space-4); font: var(--mat-sys-body-large); }',
  host: {
    '(window:mousedown)': '$event.preventDefault()',
    '(window:keydown.enter)': 'keepFromButton($event)',
    '(window:keydown.space)': 'keepFromButton($event)',
    '(window:click)': 'dialog.close()',
    '(window:keyup)': 'dialog.close()',
  },
})
export class ConfirmDialog {
  readonly message = signal('');

  protected readonly dialog = inject<MatDialogRef<ConfirmDialog, true>>(MatDialogRef);
  protected readonly timeoutValue = signal(0);

  constructor() {
    interval(TICK_MS)
      .pipe(take(TICKS), takeUntil(this.dialog.beforeClosed()), takeUntilDestroyed())
      .subscribe((tick) => {
        this.timeoutValue.set(tick + 1);
        if (tick + 1 === TICKS) this.dialog.close(true);
      });
  }

  /** A key that is meant for the warning would press what was pressed last, such as a payment. */
  protected keepFromButton(event: Event): void {
    if (!isField(document.activeElement)) event.preventDefault();
  }
}
