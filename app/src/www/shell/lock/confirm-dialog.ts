import { Component, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatDialogRef } from '@angular/material/dialog';
import { KIT } from '@shared/kit';
import { fromEvent, interval, take, takeUntil } from 'rxjs';

const TICKS = 100;
const TICK_MS = 100;
/** The fields in which a key writes something. Anywhere else it would press, send or close what lies beneath. */
const WRITES_INTO: Record<string, string> = {
  ' ': 'input:not([type=checkbox], [type=radio]), textarea, [contenteditable]',
  Enter: 'textarea, [contenteditable]',
};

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
    '(window:click)': 'dialog.close()',
    '(window:keyup)': 'dialog.close()',
  },
})
export class ConfirmDialog {
  readonly message = signal('');

  protected readonly dialog = inject<MatDialogRef<ConfirmDialog, true>>(MatDialogRef);
  protected readonly timeoutValue = signal(0);

  constructor() {
    const end = this.dialog.beforeClosed();
    fromEvent<KeyboardEvent>(window, 'keydown', { capture: true })
      .pipe(takeUntil(end), takeUntilDestroyed())
      .subscribe((event) => this.#keepFromPage(event));
    interval(TICK_MS)
      .pipe(take(TICKS), takeUntil(end), takeUntilDestroyed())
      .subscribe((tick) => {
        this.timeoutValue.set(tick + 1);
        if (tick + 1 === TICKS) this.dialog.close(true);
      });
  }

  #keepFromPage(event: KeyboardEvent): void {
    const fields = WRITES_INTO[event.key];
    if (!fields || document.activeElement?.matches(fields)) return;
    event.preventDefault();
    event.stopPropagation();
  }
}
