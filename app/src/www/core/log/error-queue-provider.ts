import { Injectable } from '@angular/core';
import { BehaviorSubject, Subject } from 'rxjs';

/** The last steps before a failure. Whoever mails `Logs` with an error report replaces it by an empty list. */
@Injectable({ providedIn: 'root' })
export class ErrorQueueProvider {
  Logs: string[] = [];
  readonly errorLogged = new Subject<unknown>();
  readonly logged = new BehaviorSubject<unknown>(null);
}
