/*
 * Hands its template the notices and the shared state; with the pipe among its imports, the
 * template can turn a list of notices into one entry for each listed kind.
 */
import { Component, inject } from '@angular/core';
import { MatBadge } from '@angular/material/badge';
import { StateProvider } from '@core/state/state-provider';
import { KIT } from '@shared/kit';
import { NotificationsPipe } from './notifications-pipe';
import { NotificationsProvider } from './notifications-provider';

@Component({
  selector: 'notification-bell',
  imports: [KIT, MatBadge, NotificationsPipe],
  templateUrl: './notification-bell.html',
})
export class NotificationBell {
  protected readonly notificationsProvider = inject(NotificationsProvider);
  protected readonly state = inject(StateProvider);
}
