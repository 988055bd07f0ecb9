import { afterNextRender, inject } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import type { Capabilities } from '@model/access/capabilities';
import { Refusals } from '../actions/refusals';

/** For a dialog's constructor: refuses a role that lacks the capability, and answers whether to show anything. */
export function closeUnlessAllowed(capability: keyof Capabilities): boolean {
  const dialog = inject(MatDialogRef);
  const isRefused = inject(Refusals).lacks(capability);
  if (isRefused) afterNextRender(() => dialog.close(null));
  return !isRefused;
}
