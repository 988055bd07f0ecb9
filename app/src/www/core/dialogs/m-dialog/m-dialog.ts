import { Component, computed, DestroyRef, inject, type OnInit, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { MatIcon } from '@angular/material/icon';
import { MatProgressBar } from '@angular/material/progress-bar';
import { LinkOpener } from '../../device/link-opener';
import { StateProvider } from '../../state/state-provider';
import { ViewSize } from '../../state/view-size';

/** A button. */
export interface Answer<T = unknown> {
  Name: string;
  /** The result with which it closes the dialog. */
  Value: T;
  /** Highlights it. Where no answer says, the last one is. */
  isLikely?: boolean;
}

/** The message dialog: a question, a notice, or the progress of a long step. */
@Component({
  selector: 'm-dialog',
  imports: [MatButton, MatDialogModule, MatIcon, MatProgressBar],
  templateUrl: './m-dialog.html',
  styleUrl: './m-dialog.scss',
  host: { '[class.prominent]': 'icon()', '(click)': 'linkOpener.handleClick($event)' },
})
export class MDialog implements OnInit {
  readonly #dialogRef = inject(MatDialogRef);
  readonly #destroyRef = inject(DestroyRef);
  readonly #stateProvider = inject(StateProvider);
  protected readonly linkOpener = inject(LinkOpener);

  /** With an icon, the dialog is laid out to be read from across the counter. */
  readonly icon = signal('');
  readonly title = signal('');
  /** HTML; it is sanitised before it is shown. */
  readonly content = signal('');
  readonly buttons = signal<Answer[]>([]);
  readonly cancelLabel = signal('');
  readonly showProgressBar = signal(false);
  readonly loadedPercentage = signal(0);

  protected readonly isStacked = computed(() => (this.#stateProvider.currentViewSize ?? ViewSize.XS) <= ViewSize.GTXS);

  ngOnInit(): void {
    if (!this.showProgressBar()) return;
    // The bar creeps on by itself, so that a step that reports no progress does not look stuck.
    const timer = setInterval(() => this.loadedPercentage.update((done) => done + 1), 1000);
    this.#destroyRef.onDestroy(() => clearInterval(timer));
  }

  close(): void {
    this.#dialogRef.close();
  }
}
