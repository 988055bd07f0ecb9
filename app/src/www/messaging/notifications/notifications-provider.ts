/*
 * Adds, removes and shows the notices that the state provider holds. Adding and deleting both read
 * the current list and assign a new array in its place. Customer replies are shown together in a
 * message box, while the other types open a dialog that picks up its type and title after it has
 * opened.
 */
import { inject, Injectable, untracked } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { StateProvider } from '@core/state/state-provider';
import { type Notification, NotificationType } from '@model/messaging/notification';
import { ModelFactory } from '@model/model-factory';
import { markup } from '@model/tags/markup';
import { NotificationDialog } from '@shared/notification/notification-dialog';

/** The notices behind the bell. They live in memory only. */
@Injectable({ providedIn: 'root' })
export class NotificationsProvider {
  readonly #dialogProvider = inject(DialogProvider);
  readonly #modelFactory = inject(ModelFactory);
  readonly #stateProvider = inject(StateProvider);

  /** A customer's reply is listed once by its id; any other notice once by its header. */
  addNotification(type: NotificationType, header: string, copy: string, queuedTextMessageId?: string | null): void {
    const isSame = (listed: Notification) =>
      queuedTextMessageId ? listed.QueuedTextMessageId === queuedTextMessageId : listed.Header === header;
    // The notice listed first stays as it is, and the copy of the later one is dropped.
    if (this.#listed.some(isSame)) return;

    const notification = this.#modelFactory.createNotification(type, header, copy, queuedTextMessageId);
    this.#stateProvider.notifications = [...this.#listed, notification];
  }

  deleteNotifications(type: NotificationType): void {
    // Removes all notices of the type, not a single one.
    this.#stateProvider.notifications = this.#listed.filter((listed) => listed.NotificationType !== type);
  }

  viewNotifications(type: NotificationType, title: string): void {
    if (type === NotificationType.CustomerReply) {
      this.#viewReplies(title);
      return;
    }
    const dialog = this.#dialogProvider.openDialog(NotificationDialog).componentInstance;
    dialog.notificationType.set(type);
    dialog.notificationTitle.set(title);
  }

  /** Replies are the customer's own words, so they are escaped. */
  #viewReplies(title: string): void {
    const replies = this.#listed.filter((listed) => listed.NotificationType === NotificationType.CustomerReply);
    this.#dialogProvider.showMessage(
      title,
      replies.map((reply) => markup`<p>${reply.Copy}</p>`.html).join(''),
      'Close',
    );
  }

  get #listed(): Notification[] {
    // Read untracked, so that an effect which adds a notice does not come to depend on the list it
    // has just changed and run again.
    return untracked(() => this.#stateProvider.notifications);
  }
}
