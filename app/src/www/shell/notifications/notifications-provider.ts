import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { NotificationType } from '@model/messaging/notification';
import { Notices } from '@shared/notification/notices';
import { NotificationDialog } from '@shared/notification/notification-dialog';

/** The notices behind the bell, and the dialogs that show them. */
@Injectable({ providedIn: 'root' })
export class NotificationsProvider extends Notices {
  readonly #dialogProvider = inject(DialogProvider);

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
}
