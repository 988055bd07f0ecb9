import { Pipe, type PipeTransform } from '@angular/core';
import { type Notification, NotificationType } from '@model/messaging/notification';

export interface NotificationGroup {
  type: NotificationType;
  title: string;
  icon: string;
  count: number;
}

/** A kind without a title takes its first notification's header; one that is not listed stays out of the menu. */
const KINDS: Partial<Record<NotificationType, { icon: string; title?: string }>> = {
  [NotificationType.SetupIncomplete]: { icon: 'settings', title: 'Your setup is incomplete' },
  [NotificationType.SoftwareUpdate]: { icon: 'upgrade', title: 'Software has been updated' },
  [NotificationType.UseAppForPrints]: { icon: 'print' },
  [NotificationType.UseAppForAPI]: { icon: 'api' },
  [NotificationType.MessageFromSoftwareAdmin]: { icon: 'warning' },
  [NotificationType.CustomerReply]: { icon: 'sms', title: 'Text message replies' },
};

/** One group for each kind, in the order in which the kinds first occur. */
@Pipe({ name: 'notifications' })
export class NotificationsPipe implements PipeTransform {
  transform(notifications: readonly Pick<Notification, 'NotificationType' | 'Header'>[]): NotificationGroup[] {
    const groups = new Map<NotificationType, NotificationGroup>();
    for (const { NotificationType: type, Header } of notifications) {
      const kind = KINDS[type];
      if (!kind) continue;
      const group = groups.get(type) ?? { type, title: Header, count: 0, ...kind };
      groups.set(type, { ...group, count: group.count + 1 });
    }
    return [...groups.values()];
  }
}
