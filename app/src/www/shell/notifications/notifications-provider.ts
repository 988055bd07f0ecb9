/*
 * Adds to the shared notices the step from a notice's kind to the dialog that shows it. Text
 * message replies have a dialog of their own, and the other kinds share a general one, which is
 * told its kind and title after it has opened. The code of both is loaded on demand, and if none
 * arrives, nothing opens.
 */
import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { loadOnce } from '@core/dialogs/load-once';
import { NotificationType } from '@model/messaging/notification';
import { Notices } from '@shared/notification/notices';

const loadNotices = loadOnce(() => import('@shared/notification/notification-dialog'));
const loadReplies = loadOnce(() => import('../reply-inbox/text-replies-dialog'));

/** The notices behind the bell, and the dialogs that show them. */
@Injectable({ providedIn: 'root' })
export class NotificationsProvider extends Notices {
  readonly #dialogProvider = inject(DialogProvider);

  async viewNotifications(type: NotificationType, title: string): Promise<void> {
    if (type === NotificationType.CustomerReply) return this.#viewReplies();
    const code = await loadNotices();
    if (!code) return;
    const dialog = this.#dialogProvider.openDialog(code.NotificationDialog).componentInstance;
    // No await stands between the opening and these two calls, so no other task runs while the
    // dialog lacks its kind and title.
    dialog.notificationType.set(type);
    dialog.notificationTitle.set(title);
  }

  async #viewReplies(): Promise<void> {
    const code = await loadReplies();
    if (code) this.#dialogProvider.openFullScreenNarrow(code.TextRepliesDialog, { width: '560px' });
  }
}
