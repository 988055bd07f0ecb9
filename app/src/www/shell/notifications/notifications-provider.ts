import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { NotificationType } from '@model/messaging/notification';
import { Notices } from '@shared/notification/notices';

/** The notices behind the bell, and the dialogs that show them. */
@Injectable({ providedIn: 'root' })
export class NotificationsProvider extends Notices {
  readonly #dialogProvider = inject(DialogProvider);

  async viewNotifications(type: NotificationType, title: string): Promise<void> {
    if (type === NotificationType.CustomerReply) return this.#viewReplies();
    const { NotificationDialog } = await import('@shared/notification/notification-dialog');
    const dialog = this.#dialogProvider.openDialog(NotificationDialog).componentInstance;
    dialog.notificationType.set(type);
    dialog.notificationTitle.set(title);
  }

  async #viewReplies(): Promise<void> {
    const { TextRepliesDialog } = await import('../reply-inbox/text-replies-dialog');
    this.#dialogProvider.openFullScreenNarrow(TextRepliesDialog, { width: '560px' });
  }
}
