import type { MatDialogRef } from '@angular/material/dialog';
import { defer, finalize, map, type Observable } from 'rxjs';

/**
 * A dialog that belongs to a payment attempt: it opens on subscription and closes when the attempt drops it.
 * Delivers the value that it was closed with, and its component.
 */
export function attemptDialog<T, R>(open: () => MatDialogRef<T, R>): Observable<{ answer?: R; component: T }> {
  return defer(() => {
    const dialog = open();
    const component = dialog.componentInstance;
    return dialog.afterClosed().pipe(
      map((answer) => ({ answer, component })),
      finalize(() => dialog.close()),
    );
  });
}
