import { inject, Injectable } from '@angular/core';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { type Dayjs, dayjs } from '@core/utilities/dates';
import { Utilities } from '@core/utilities/utilities';
import type { Delay } from '@model/settings/delay';
import { map, type Observable } from 'rxjs';

export interface SendOptions {
  delay?: Delay | null;
  /** Where the delay counts from; now by default. */
  base?: Dayjs;
  /** Neither the result nor a missing recipient is shown. */
  silent?: boolean;
}

/** Hands messages to the back-end, which sends them when their time comes. */
@Injectable({ providedIn: 'root' })
export class Outbox {
  readonly #httpServiceProvider = inject(HttpServiceProvider);
  readonly #logProvider = inject(LogProvider);

  dateToSend({ delay, base }: SendOptions): string {
    if (!delay) return dayjs().toISOString();
    const dateToSend = Utilities.getDelay(delay, base).toISOString();
    this.#logProvider.log(`dateToSend: ${dateToSend}`);
    return dateToSend;
  }

  /**
   * A message may hold a verification code, so it stays out of the log. The caller tells of a failure, which must not stop
   * the counter with a message box.
   */
  post<Reply>(path: 'queuedemails' | 'queuedtextmessages', body: object): Observable<Reply | null> {
    return this.#httpServiceProvider
      .send<Reply>({ method: 'POST', path, body, logRequest: false, reportFailure: false })
      .pipe(map((outcome) => outcome.reply));
  }
}
