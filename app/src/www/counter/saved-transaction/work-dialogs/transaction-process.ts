/*
 * Collects the progress of the work, the notes and the person who did it, and closes the dialog
 * with them as one result. Progress is either a typed percentage, which goes through a check in
 * submit, or a process label, which can be passed straight to finish. The register's labels and
 * the user's role decide whether a percentage is accepted at all.
 */
import { PercentPipe } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { StateProvider } from '@core/state/state-provider';
import { KIT } from '@shared/kit';
import type { ProcessDialogResult } from '../actions/work-recorder';
import { ProcessLabelIdLookupPipe } from '../pipes/process-label-id-lookup-pipe';
import { closeUnlessAllowed } from './close-unless-allowed';

/** Asks how far the work has come: one of the register's steps, or a percentage. */
@Component({
  selector: 'transaction-process',
  imports: [KIT, PercentPipe],
  templateUrl: './transaction-process.html',
  styles: `
    .steps {
      display: grid;
      grid-template-columns: repeat(auto-fit, minmax(min(100%, 180px), 1fr));
      gap: var(--space-2);
    }
    .form-grid {
      grid-template-columns: repeat(auto-fit, minmax(min(100%, 180px), 1fr));
    }
  `,
})
export class TransactionProcess {
  readonly #state = inject(StateProvider);
  readonly #labels = inject(ProcessLabelIdLookupPipe);

  protected readonly dialog = inject<MatDialogRef<unknown, ProcessDialogResult | null>>(MatDialogRef);
  protected readonly isAllowed = closeUnlessAllowed('canMarkDone');
  protected readonly role = this.#state.currentStoreUser?.Role;
  protected readonly storeUsers = this.#state.Store?.StoreUsers ?? [];
  /**
   * An id without a label maps to an empty list and so drops out, which keeps gaps out of the
   * steps.
   */
  protected readonly steps = (this.#state.currentRegister?.RegisterProcessLabels ?? []).flatMap(
    (id) => this.#labels.transform(id) ?? [],
  );
  /**
   * Without steps a percentage is accepted whatever the role, since there would otherwise be
   * nothing to choose.
   */
  protected readonly mustChooseStep = this.steps.length > 0 && !this.role?.canManuallyEnterProcessPercentage;

  protected readonly notes = signal('');
  protected readonly percentage = signal<number | null>(100);
  protected readonly doneByUserId = signal(this.#state.currentStoreUser?.UserId);
  /**
   * An empty field (null), 12.5 and 101 are invalid; 100 is the highest value accepted.
   */
  protected readonly isValid = computed(() => {
    const percentage = this.percentage();
    return percentage !== null && Number.isInteger(percentage) && percentage <= 100;
  });

  protected submit(): void {
    const percentage = this.percentage();
    // The conditions are checked here too, so a submit that does not depend on a button's state
    // cannot get past them.
    if (percentage !== null && this.isValid() && !this.mustChooseStep) this.finish(percentage);
  }

  protected finish(percentOrLabel: number | string): void {
    // The user is looked up at closing time, so a change of selection counts. An id that matches
    // nobody in the store falls back to the current user.
    const chosen = this.storeUsers.find(({ UserId }) => UserId === this.doneByUserId());
    this.dialog.close({ percentOrLabel, notes: this.notes(), doneByUser: chosen ?? this.#state.currentStoreUser });
  }
}
