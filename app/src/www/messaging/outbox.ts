import { inject, Injectable } from '@angular/core';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { type Dayjs, dayjs } from '@core/utilities/dates';
import { Utilities } from '@core/utilities/utilities';
import type { Delay } from '@model/settings/delay';
import type { QueuedEmail, QueuedTextMessage } from '@model/messaging/queued-message';
import { defer, finalize, firstValueFrom, map, type Observable, share } from 'rxjs';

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
  /** The posts that wait for their reply, by what they say to whom. */
  readonly #underWay = new Map<string, Observable<unknown>>();

  dateToSend({ delay, base }: SendOptions): string {
    if (!delay) return dayjs().toISOString();
    const dateToSend = Utilities.getDelay(delay, base).toISOString();
    this.#logProvider.log(`dateToSend: ${dateToSend}`);
    return dateToSend;
  }

  /**
   * A message may hold a verification code, so it stays out of the log. The caller tells of a failure, which must not stop
   * the counter with a message box. A second press does not send the same message again: it gets the same reply.
   */
  post<Reply>(
    path: 'queuedemails' | 'queuedtextmessages',
    body: QueuedEmail | QueuedTextMessage,
  ): Observable<Reply | null> {
    return defer(() => {
      const isDue = !dayjs(body.DateToSend).isAfter(dayjs());
      const key = JSON.stringify([path, { ...body, DateToSend: isDue || body.DateToSend }]);
      const earlier = this.#underWay.get(key) as Observable<Reply | null> | undefined;
      if (earlier) return earlier;
      const post = this.#httpServiceProvider
        .send<Reply>({ method: 'POST', path, body, logRequest: false, reportFailure: false })
        .pipe(
          map((outcome) => outcome.reply),
          finalize(() => this.#underWay.delete(key)),
          share(),
        );
      this.#underWay.set(key, post);
      return post;
    });
  }

  /** Resolves once the posts that are under way now have their reply, or have failed. */
  async idle(): Promise<void> {
    await Promise.allSettled(Array.from(this.#underWay.values(), (post) => firstValueFrom(post)));
  }
}
