import { Component, inject } from '@angular/core';
import { MatBadge } from '@angular/material/badge';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatMenuModule } from '@angular/material/menu';
import { MatTooltip } from '@angular/material/tooltip';
import { StateProvider } from '@core/state/state-provider';
import { NotificationsPipe } from './notifications-pipe';
import { NotificationsProvider } from './notifications-provider';

@Component({
  selector: 'notification-bell',
  imports: [MatBadge, MatIcon, MatIconButton, MatMenuModule, MatTooltip, NotificationsPipe],
  templateUrl: './notification-bell.html',
})
export class NotificationBell {
  protected readonly notificationsProvider = inject(NotificationsProvider);
  protected readonly state = inject(StateProvider);
}
