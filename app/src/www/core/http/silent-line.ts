import { type HttpEvent, HttpEventType, HttpResponse } from '@angular/common/http';
import { filter, ignoreElements, interval, map, merge, mergeMap, type Observable, take, tap } from 'rxjs';
import { type BackendCall, LOG_IN_PATIENCE_MS } from './backend-call';
import type { ConnectionStatusProvider } from './connection-status-provider';

const SILENCE_MS = 4000;
/** An answer that has not come by then, while others do, is taken for lost. */
const LOST_READ_MS = 8000;
/** Two copies of a write must never be worked on side by side: both might be stored. */
const LOST_WRITE_MS = 30_000;
/** Nobody waits for ever for what was lost and cannot be repeated. A long list may take longer to begin. */
const MOST_MS = 120_000;
const MOST_FOR_LONG_MS = 300_000;
/** What a shop's customers ask for. Before it can be charged, a card needs an intent. */
const CUSTOMERS_CALL = /^(CustomerApp|StripePayment\/Get)/;

/** Ends a call that the line has swallowed. Its fate is unknown, and there is no use in sending it again. */
export const LineLostError = Object.assign(new Error('The line is dead'), { status: 0 });

/**
 * A dead line mostly says nothing at all. So a silent call raises doubts, until the back-end has been asked whether it is
 * there. If it is not, the call ends. If it is, only this call was lost, and a repeat may go after it: the first answer counts.
 */
export function onSilentLine<T>(
  connection: ConnectionStatusProvider,
  call: BackendCall,
  events: Observable<HttpEvent<T>>,
): Observable<T | null> {
  const isRead = call.method === 'GET';
  // On the pages of strangers and customers nobody asks after the line, and they would look at a page that stands still.
  const isForVisitor = !connection.doubts.observed && (call.withAuth === false || CUSTOMERS_CALL.test(call.path));
  const visitorsMs = isRead ? LOG_IN_PATIENCE_MS : LOST_WRITE_MS;
  const mostMs = call.isLong ? MOST_FOR_LONG_MS : isForVisitor ? visitorsMs : MOST_MS;
  let silentMs = 0;
  const request = events.pipe(
    tap(({ type }) => {
      if (type !== HttpEventType.DownloadProgress) return;
      // A long reply may leave a slow line no room for the question whether the back-end is there.
      silentMs = 0;
      connection.answers.next();
    }),
    filter((event) => event instanceof HttpResponse),
    map(({ body }) => body),
  );
  if (call.waitsForAnswer) return request;
  const doubts = interval(SILENCE_MS).pipe(
    tap(() => {
      silentMs += SILENCE_MS;
      // Offline, nobody asks after the line on behalf of a call.
      if (silentMs >= (call.patienceMs ?? (connection.IsOnline ? mostMs : 0))) throw LineLostError;
      connection.doubts.next();
    }),
    ignoreElements(),
  );
  let repeatAtMs = isRead ? LOST_READ_MS : LOST_WRITE_MS;
  const repeat = connection.verdicts.pipe(
    map((isAlive) => {
      if (!isAlive) throw LineLostError;
    }),
    filter(() => !!call.isRepeatable && silentMs >= repeatAtMs),
    // The silence may have swallowed a read's repeat too.
    tap(() => (repeatAtMs = 2 * silentMs)),
    take(isRead ? Infinity : 1),
    mergeMap(() => request),
  );
  return merge(request, repeat, doubts).pipe(take(1));
}
