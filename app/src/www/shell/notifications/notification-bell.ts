import { Component, inject } from '@angular/core';
import { MatBadge } from '@angular/material/badge';
import { MatMenuModule } from '@angular/material/menu';
import { MatTooltip } from '@angular/material/tooltip';
import { StateProvider } from '@core/state/state-provider';
import { BUTTONS } from '@shared/controls/buttons';
import { NotificationsPipe } from './notifications-pipe';
import { NotificationsProvider } from './notifications-provider';

@Component({
  selector: 'notification-bell',
  imports: [BUTTONS, MatBadge, MatMenuModule, MatTooltip, NotificationsPipe],
  templateUrl: './notification-bell.html',
})
export class NotificationBell {
  protected readonly notificationsProvider = inject(NotificationsProvider);
  protected readonly state = inject(StateProvider);
}
