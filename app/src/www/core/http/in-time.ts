import { firstValueFrom, map, type Observable, race, tap, timer } from 'rxjs';
import type { ConnectionStatusProvider } from './connection-status-provider';

/** A customer waits for their print, and a sale is saved once its actions are over. */
const PATIENCE_MS = 3000;

/** For a call that makes a print or a message more exact. Whoever gets no answer goes on without it. */
export function inTime<Reply>(
  call: Observable<Reply>,
  connection: ConnectionStatusProvider,
): Promise<Reply | undefined> {
  const tooLate = timer(PATIENCE_MS).pipe(
    tap(() => connection.doubts.next()),
    map(() => undefined),
  );
  return firstValueFrom(race(call, tooLate));
}
