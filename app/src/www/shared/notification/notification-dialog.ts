import { Component, computed, DOCUMENT, inject, signal } from '@angular/core';
import { MatDialogModule } from '@angular/material/dialog';
import { StateProvider } from '@core/state/state-provider';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import type { NotificationType } from '@model/messaging/notification';
import { SafeHtmlPipe } from '../html/safe-html-pipe';
import { KIT } from '../kit';
import { RELOAD_LINK } from './notices';

/** Lists the in-app notifications of one kind. */
@Component({
  selector: 'notification',
  imports: [KIT, MatDialogModule, SafeHtmlPipe],
  templateUrl: './notification-dialog.html',
  host: { '(click)': 'followLink($event)' },
})
export class NotificationDialog {
  readonly notificationTitle = signal('');
  readonly notificationType = signal<NotificationType | undefined>(undefined);

  readonly #state = inject(StateProvider);
  readonly #utilities = inject(UtilitiesProvider);
  readonly #document = inject(DOCUMENT);

  protected readonly notices = computed(() =>
    this.#state.notifications.filter((notice) => notice.NotificationType === this.notificationType()),
  );

  reload(): void {
    this.#document.location.reload();
  }

  protected followLink(event: MouseEvent): void {
    if (event.target instanceof Element && event.target.closest(`a[href="${RELOAD_LINK}"]`)) {
      event.preventDefault();
      this.reload();
    } else {
      this.#utilities.handleClick(event);
    }
  }
}
