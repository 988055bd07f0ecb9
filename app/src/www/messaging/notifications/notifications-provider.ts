import { inject, Injectable } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { NotificationType } from '@model/messaging/notification';
import { ModelFactory } from '@model/model-factory';

/** The in-app notifications. They live in memory only. */
@Injectable({ providedIn: 'root' })
export class NotificationsProvider {
  readonly #modelFactory = inject(ModelFactory);
  readonly #stateProvider = inject(StateProvider);

  /** A customer's reply is announced once for each message; everything else once for each header. */
  addNotification(type: NotificationType, header: string, copy: string, queuedTextMessageId?: string | null): void {
    const { notifications } = this.#stateProvider;
    const isDuplicate = notifications.some((other) =>
      queuedTextMessageId ? other.QueuedTextMessageId === queuedTextMessageId : other.Header === header,
    );
    if (isDuplicate) return;
    const notification = this.#modelFactory.createNotification(type, header, copy, queuedTextMessageId);
    this.#stateProvider.notifications = [...notifications, notification];
  }
}
