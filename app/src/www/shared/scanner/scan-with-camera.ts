import type { DialogProvider } from '@core/dialogs/dialog-provider';
import { loadOnce } from '@core/dialogs/load-once';
import { EMPTY, filter, from, type Observable, switchMap } from 'rxjs';

const loadScanner = loadOnce(() => import('./scanner'));

/** Opens the scanner and emits the code read; nothing when the dialog is closed without one. */
export function scanWithCamera(dialogs: DialogProvider): Observable<string> {
  const options = { panelClass: 'full-screen-dialog-variable-height', width: '480px', maxWidth: '90vw' };
  return from(loadScanner()).pipe(
    switchMap((code) => (code ? dialogs.open<unknown, string>(code.Scanner, options).afterClosed() : EMPTY)),
    filter((code): code is string => !!code),
  );
}
