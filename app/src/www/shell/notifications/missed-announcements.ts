import { inject, Injectable } from '@angular/core';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { NotificationType } from '@model/messaging/notification';
import { Notices } from '@shared/notification/notices';
import { firstValueFrom, from, skip, takeUntil } from 'rxjs';

interface TextReply {
  Sender?: string | null;
  Copy: string;
  QueuedTextMessageId: string;
}

/** Customers who have replied or checked in are announced once. Whoever may not have been listening asks for them here. */
@Injectable({ providedIn: 'root' })
export class MissedAnnouncements {
  readonly #connection = inject(ConnectionStatusProvider);
  readonly #http = inject(HttpServiceProvider);
  readonly #log = inject(LogProvider);
  readonly #notices = inject(Notices);
  readonly #state = inject(StateProvider);

  /** Never rejects. */
  async catchUp(): Promise<void> {
    await Promise.all([this.#countServiceQueue(), this.#announceReplies()]).catch((error: unknown) =>
      this.#log.handleError(error),
    );
  }

  /** Who checks in meanwhile is announced, and may be missing from the reply. */
  async #countServiceQueue(): Promise<void> {
    const queue = this.#state.serviceQueueUpdate;
    const counted = from(this.#ask<number>('QueuedServiceRequests/GetTotalRequests'));
    const count = await firstValueFrom(counted.pipe(takeUntil(queue.pipe(skip(1)))), { defaultValue: null });
    if (count !== null) queue.next(count);
  }

  async #announceReplies(): Promise<void> {
    const counted = this.#notices.replies();
    const replies = await this.#ask<TextReply[]>('TextReplies/unseen');
    if (replies) this.#notices.dropAnswered(counted, replies);
    for (const { Sender, Copy, QueuedTextMessageId } of replies ?? []) {
      const name = Sender?.length ? Sender : 'A customer';
      this.#notices.addNotification(
        NotificationType.CustomerReply,
        `${name}: ${Copy}`,
        `${name} replied: ${Copy}`,
        QueuedTextMessageId,
      );
    }
  }

  /** The counter works without these answers, so a failure does not interrupt it. Another store may be open by then. */
  async #ask<T>(path: string): Promise<T | null> {
    const storeId = this.#state.Store?.StoreId;
    if (!this.#connection.IsOnline) return null;
    const { reply } = await firstValueFrom(this.#http.send<T>({ method: 'GET', path, reportFailure: false }));
    return storeId === this.#state.Store?.StoreId ? reply : null;
  }
}
