/*
 * Tells a store's users that a customer has replied, by mail, by text or both, as their roles ask.
 * The two bodies are built once, and each active user with a known role then gets a call to
 * `queueEmail`, `queueTextMessage`, both or neither.
 */
import { markup } from '@model/tags/markup';
import { grants } from '../accounts/administrators';
import { roles, storeUsers, users } from '../stores/store-records';
import type { Linked } from './conversations';
import { phoneOf, queueEmail, queueTextMessage } from './outbox';

const BY_MAIL = 420;
const BY_TEXT = 430;

/** Sends a customer's reply to the store's users whose role asks for it, with the link at which it can be answered. */
export function tellStaff(context: Linked['context'], customer: string, reply: string, link: string): void {
  const Copy = `${customer} replied: ${reply}\n${link}`;
  const mail = markup`<p>${customer} replied: ${reply}</p><p><a href="${link}">${link}</a></p>`.html;
  for (const { IsActive, UserId, RoleId } of storeUsers.list(context)) {
    const [user, role] = [users.find(context, UserId), roles.find(context, RoleId)];
    if (!IsActive || !user?.IsActive || !role) continue;
    const asksFor = (type: number) => grants(role, type, { unlessSet: false });
    const { Email, Phone } = user;
    if (Email && asksFor(BY_MAIL))
      queueEmail(context, { Recipient: Email, Subject: `${customer} replied`, Copy: mail });
    // Texts are charged to the company. When the balance does not cover one, nothing is queued for
    // it and the loop goes on to the next user.
    if (Phone && asksFor(BY_TEXT)) queueTextMessage(context, { Recipient: phoneOf(context, Phone), Copy });
  }
}
