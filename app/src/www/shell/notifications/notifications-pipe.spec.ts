/*
 * Checks the grouping on six notices of three kinds, calling the pipe directly without setting up
 * Angular.
 */
import { NotificationType } from '@model/messaging/notification';
import { expect, it } from 'vitest';
import { NotificationsPipe } from './notifications-pipe';

it('groups notifications by kind, in the order of their first, and leaves out messages from other users', () => {
  const { CustomerReply, MessageFromAnotherUser, UseAppForPrints } = NotificationType;
  const notifications = [
    UseAppForPrints,
    CustomerReply,
    MessageFromAnotherUser,
    UseAppForPrints,
    CustomerReply,
    CustomerReply,
  ].map((type, index) => ({ NotificationType: type, Header: `Header ${index}` }));
  // UseAppForPrints has no title of its own, so its group takes 'Header 0'; the notice at index 3
  // only raises the count to 2.
  expect(new NotificationsPipe().transform(notifications)).toEqual([
    { type: UseAppForPrints, title: 'Header 0', icon: 'print', count: 2 },
    { type: CustomerReply, title: 'Text message replies', icon: 'sms', count: 3 },
  ]);
});
