import type { Location } from '@angular/common';
import type { MatDialog, MatDialogRef } from '@angular/material/dialog';
import { holdEntry, isEntryHeld } from '../held-entry';

/**
 * Makes the browser's Back a step back in the dialog, while that is open. To leave the page would log the customer out,
 * perhaps with a card under way. The entry that is added for it stays, and is used again. Dialogs above this one close
 * by themselves.
 */
export function keepBackWithin(
  dialog: MatDialogRef<{ back(): unknown }>,
  { openDialogs }: MatDialog,
  location: Location,
): void {
  holdEntry();
  const listening = location.subscribe(() => {
    if (isEntryHeld()) return;
    history.forward();
    if (openDialogs.at(-1) === dialog) dialog.componentInstance.back();
  });
  dialog.afterClosed().subscribe(() => listening.unsubscribe());
}
