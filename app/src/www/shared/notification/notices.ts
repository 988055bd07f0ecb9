import { inject, Injectable, untracked } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { Notification, NotificationType } from '@model/messaging/notification';
import { ModelFactory } from '@model/model-factory';

/** Notices are sanitised and carry no handlers; a link to this address reloads the application. */
export const RELOAD_LINK = '#reload';

/** The notices behind the bell, to which any area may add. They live in memory only. */
@Injectable({ providedIn: 'root' })
export class Notices {
  readonly #modelFactory = inject(ModelFactory);
  readonly #stateProvider = inject(StateProvider);

  /** A customer's reply is listed once by its id; any other notice once by its header. */
  addNotification(type: NotificationType, header: string, copy: string, queuedTextMessageId?: string | null): void {
    const isSame = (listed: Notification) =>
      queuedTextMessageId ? listed.QueuedTextMessageId === queuedTextMessageId : listed.Header === header;
    if (this.#listed.some(isSame)) return;

    const notification = this.#modelFactory.createNotification(type, header, copy, queuedTextMessageId);
    this.#stateProvider.notifications = [...this.#listed, notification];
  }

  deleteNotifications(type: NotificationType): void {
    this.#stateProvider.notifications = this.#listed.filter((listed) => listed.NotificationType !== type);
  }

  removeNotification(queuedTextMessageId: string): void {
    this.#stateProvider.notifications = this.#listed.filter(
      (listed) => listed.QueuedTextMessageId !== queuedTextMessageId,
    );
  }

  /** The customers' replies that the bell counts. */
  replies(): Notification[] {
    return this.#listed.filter(({ QueuedTextMessageId }) => QueuedTextMessageId);
  }

  /**
   * Another till has answered those that wait no longer.
   *
   * @param counted `replies()` from before the call, since more may have come during it
   */
  dropAnswered(counted: readonly Notification[], waiting: readonly { QueuedTextMessageId: string }[]): void {
    const ids = new Set<string | null>(waiting.map(({ QueuedTextMessageId }) => QueuedTextMessageId));
    const isOver = (listed: Notification) => counted.includes(listed) && !ids.has(listed.QueuedTextMessageId);
    this.#stateProvider.notifications = this.#listed.filter((listed) => !isOver(listed));
  }

  get #listed(): Notification[] {
    return untracked(() => this.#stateProvider.notifications);
  }
}
