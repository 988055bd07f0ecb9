import { filter, type Observable, skip } from 'rxjs';

/** A company's realtime document. It holds one message at a time. */
export interface RealtimeMessage {
  functionId: string;
  /** JSON text, or empty. */
  payload: string;
}

/** The service through which the back-end reaches all devices of a company. Its streams end only when unsubscribed. */
export abstract class Realtime {
  /** Reports whether the service is reached; a report may repeat the one before. */
  abstract connected(companyId: string): Observable<boolean>;

  /** The document as it stands, or null, and then after each change. */
  abstract document(companyId: string): Observable<RealtimeMessage | null>;

  /** What is written from now on. The standing document was meant for others: a "logout" must not be obeyed twice. */
  messages(companyId: string): Observable<RealtimeMessage> {
    return this.document(companyId.toUpperCase()).pipe(
      skip(1),
      filter((message) => message !== null),
    );
  }
}
