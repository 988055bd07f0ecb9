import { Location } from '@angular/common';
import { DestroyRef, effect, inject } from '@angular/core';
import { MatDialog } from '@angular/material/dialog';
import { holdEntry, isEntryHeld } from '../held-entry';
import type { BookingWizard } from './booking-wizard';

/** On the wizard's own page, makes the browser's Back a step back. From the first step it leaves, as on any page. */
export function stepBackByBrowser(wizard: BookingWizard): void {
  const dialogs = inject(MatDialog);
  effect(() => {
    if (!wizard.isAtAnEnd()) holdEntry();
  });
  const listening = inject(Location).subscribe(() => {
    if (isEntryHeld()) return;
    if (wizard.isAtAnEnd()) return history.back();
    history.forward();
    if (!dialogs.openDialogs.length) void wizard.back();
  });
  inject(DestroyRef).onDestroy(() => listening.unsubscribe());
}
