import type { MatDialogRef } from '@angular/material/dialog';
import type { Observable } from 'rxjs';

/** Gives an opened dialog its inputs. Emits once: its result, or undefined when it was cancelled. */
export function resultOf<T, Result>(
  dialog: MatDialogRef<T, Result>,
  inputs: Partial<Record<keyof T, unknown>>,
): Observable<Result | undefined> {
  for (const [name, value] of Object.entries(inputs)) dialog.componentRef?.setInput(name, value);
  return dialog.afterClosed();
}
