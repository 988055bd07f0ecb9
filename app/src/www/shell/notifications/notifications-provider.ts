import { inject, Injectable, untracked } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { StateProvider } from '@core/state/state-provider';
import { type Notification, NotificationType } from '@model/messaging/notification';
import { ModelFactory } from '@model/model-factory';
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

  viewNotifications(type: NotificationType, title: string): void {
    if (type === NotificationType.CustomerReply) {
      void this.#viewReplies();
      return;
    }
    const dialog = this.#dialogProvider.openDialog(NotificationDialog).componentInstance;
    dialog.notificationType.set(type);
    dialog.notificationTitle.set(title);
  }

  async #viewReplies(): Promise<void> {
    const { TextRepliesDialog } = await import('../reply-inbox/text-replies-dialog');
    this.#dialogProvider.openFullScreenNarrow(TextRepliesDialog, { width: '560px' });
  }

  get #listed(): Notification[] {
    return untracked(() => this.#stateProvider.notifications);
  }
}
