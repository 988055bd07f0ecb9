import { Component, inject, signal } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { KIT } from '@shared/kit';
import { closeUnlessAllowed } from './close-unless-allowed';

/** What the dialog closes with when nothing was typed, since the empty text means "cancelled". */
export const NO_NOTES = 'N/A';

/** Asks for the notes of a collection. */
@Component({
  selector: 'transaction-collection',
  imports: [KIT],
  templateUrl: './transaction-collection.html',
})
export class TransactionCollection {
  protected readonly dialog = inject<MatDialogRef<unknown, string | null>>(MatDialogRef);
  protected readonly isAllowed = closeUnlessAllowed('canMarkCollected');
  protected readonly collectionNotes = signal('');

  protected submit(): void {
    this.dialog.close(this.collectionNotes() || NO_NOTES);
  }
}
