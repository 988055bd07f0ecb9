/*
 * Checks which queued messages are withdrawn and which are written anew when an order changes. The
 * tests share one pattern: `openShop` builds a shop with one pickup and scripted back-end replies,
 * `toldOf` notes the order before the change, `follow` is called after it, and then the deleted
 * paths or the posted texts are compared. Replies are used up in the order of the requests, so a
 * test has to queue them in exactly that order. The last table turns to `watchStoredSales` and
 * checks when it calls `follow`, and with what.
 */
import { TestBed } from '@angular/core/testing';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { StorageProvider, type StoredSale } from '@core/storage/storage-provider';
import { TransactionType } from '@core/state/transaction-type';
import { filled } from '@model/entity';
import { ActionType } from '@model/templates/action-type';
import { RecipientType } from '@model/templates/recipient-type';
import { line } from '@model/transaction/testing/shop';
import { toldOf } from '@model/transaction/told';
import { Subject } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { openMessagingShop } from '../testing/messaging-shop';
import { WaitingMessages } from './waiting-messages';
import { watchStoredSales } from './watch-stored-sales';

// The clock stands still at 2 March 2026 unless a test moves it, and due times are judged against
// it. Real timers come back after each test, so a moved clock does not leak into the next one.
beforeEach(() => vi.useFakeTimers({ now: new Date('2026-03-02T01:02:03.000Z') }));
afterEach(() => vi.useRealTimers());

/** An hour of a day of March, by the shop's clock. */
const at = (day: number, hour: number) => new Date(2026, 2, day, hour).toISOString();
/**
 * Three times on the same day, 5 March: ten, two in the afternoon and eight in the morning. Moving
 * between them changes the hour but not the day.
 */
const [TEN, TWO, TWO_HOURS_EARLIER] = [at(5, 10), at(5, 14), at(5, 8)];
/**
 * 11 March at ten is the new appointment; 10 March at ten is when a reminder sent one day ahead of
 * it falls due.
 */
const [DAY_BEFORE_THAT, SIX_DAYS_LATER] = [at(10, 10), at(11, 10)];

/** Drivers and customers are both texted when the pickup begins. The customer's text was switched off, or had no number. */
function openShop() {
  const shop = openMessagingShop();
  // The keys serve as template id, action id and `RecipientId` alike, which ties each action to
  // its template. Their order also counts: the customer's text is expected before the driver's.
  const texts = {
    customer: { Template: 'Hi {FirstName}, we come at {PickupTime}' },
    driver: { Template: 'Pick up at {PickupTime}', RecipientType: RecipientType.PickupBy },
  };
  const { createTextMessage, createAction } = shop.factory;
  shop.store.TextMessageTemplates = Object.entries(texts).map(([TextMessageTemplateId, template]) =>
    filled(createTextMessage(), { TextMessageTemplateId, ...template }),
  );
  // Both actions get the same settings. Tests change them afterwards through the parsed
  // `ActionExtraData`, for instance its `Delay`.
  const ExtraData = JSON.stringify({ TransactionType: TransactionType.PickupDelivery, ActionEvent: 1 });
  shop.store.Actions = Object.keys(texts).map((id) =>
    filled(createAction(), { ActionId: id, RecipientId: id, Type: ActionType.TEXTMESSAGE, ExtraData }),
  );

  const order = shop.sale({ TransactionType: TransactionType.PickupDelivery, PickupDateTime: TEN, PickupBy: 'sam' });
  // Gives a text that still waits, is due at ten and has the driver's words. `fields` is spread
  // last, so it can override any of these.
  const text = (QueuedTextMessageId: string, fields: object = {}) => {
    const waiting = { TransactionId: order.TransactionId, DateToSend: TEN, DeliveryStatus: 0 };
    return { QueuedTextMessageId, Copy: 'Pick up at 10:00 AM', ...waiting, ...fields };
  };
  // The first three each differ from the driver's text in one point: the order, the delivery
  // status or the due time. That is why they have to stay. Nothing here has the customer's words,
  // so no new text to the customer is expected either.
  const TextMessages = [
    text('of another order', { TransactionId: 'other' }),
    text('sent', { DeliveryStatus: 10 }),
    text('at the sale', { DateToSend: at(3, 10) }),
    text('driver'),
  ];
  // The list answers the first request and `true` the DELETE after it. Tests that need other
  // answers replace one or both with `splice`.
  shop.replies.push({ TextMessages }, true);
  // The spy lets the calls through and merely records them. `removed` reads the record when it is
  // called, so it also sees requests made after `openShop` has returned.
  const { calls } = vi.spyOn(TestBed.inject(HttpServiceProvider), 'send').mock;
  const removed = () => calls.flatMap(([{ method, path }]) => (method === 'DELETE' ? path : []));
  return { ...shop, order, text, messages: TestBed.inject(WaitingMessages), removed };
}

// The old text is deleted in all three cases. What differs is the rewriting: 1 March lies before
// the clock's 2 March and `null` is no time at all, so neither gets a new text.
it.each([
  ['moves', TWO, 'Pick up at 02:00 PM'],
  ['turns out to have been long ago', at(1, 10), undefined],
  ['is called off', null, undefined],
])('writes anew only what named the time, when a pickup %s', async (_, PickupDateTime, copy) => {
  const { order, messages, removed, posts } = openShop();
  // Has to be taken before `updateFrom`. Taken later, it would hold the new time and there would
  // be no difference to follow.
  const before = toldOf(order);
  order.updateFrom({ ...order, PickupDateTime });
  await messages.follow(order, before);
  // Lets the timers that are still pending run out, so that a late post is counted too.
  await vi.runAllTimersAsync();
  expect(removed()).toEqual(['QueuedTextMessages/driver']);
  expect(posts.flatMap((post) => post?.['Copy'] ?? [])).toEqual(copy ? [copy] : []);
});

// They are reminded the day before, at ten. That day has come, and it is noon.
const BOTH = ['Hi Alice, we come at 10:00 AM', 'Pick up at 10:00 AM'];
// The clock stands at noon on 4 March. A reminder for the 5th at ten was due two hours ago, one
// for the 11th is due on the 10th. So a move to the 11th brings both texts, and a move to the 5th
// brings none, even where a waiting one is withdrawn.
it.each<[string, from: string | null, known: string[], to: string, copies: string[]]>([
  ['moves to another day, once both reminders have gone out', TEN, ['sent', 'sent to Alice'], SIX_DAYS_LATER, BOTH],
  ['moves within the day that is left', TEN, ['sent'], TWO_HOURS_EARLIER, []],
  ['was moved by mistake, and is put back', SIX_DAYS_LATER, ['waits', 'sent'], TEN, []],
  ['was for next week, and moves to tomorrow', SIX_DAYS_LATER, ['waits'], TEN, []],
  ['was made too late for a reminder, and moves to another day', TEN, [], SIX_DAYS_LATER, BOTH],
  ['had no time, and gets one', null, [], SIX_DAYS_LATER, BOTH],
])('reminds of a pickup that %s', async (_, from, known, to, copies) => {
  const { order, messages, register, store, text, replies, removed, posts } = openShop();
  vi.setSystemTime(at(4, 12));
  for (const { ActionId, ActionExtraData: options } of store.Actions) {
    options.Delay.Days = -1;
    // Two rows begin without any known message, so their reminders cannot come from replacing one.
    // They need actions that belong to the register; the other tests leave it as it is.
    register.RegisterActions.push(ActionId);
  }
  const sent = { DateToSend: at(4, 10), DeliveryStatus: 10 };
  // The keys are the names used in the `known` column. The entry for Alice carries the customer's
  // words, which is what sets it apart from the driver's text with the same date.
  const all = { waits: { DateToSend: DAY_BEFORE_THAT }, sent, 'sent to Alice': { ...sent, Copy: BOTH[0] } };
  const TextMessages = known.map((id) => text(id, all[id as keyof typeof all]));
  // The second reply depends on the next request: `true` for the DELETE when a text waits,
  // otherwise the answer to a posted text.
  replies.splice(0, 2, { TextMessages }, known.includes('waits') ? true : { prePaidMessageBalance: 9 });
  order.updateFrom({ ...order, PickupDateTime: from });
  // Taken between the two updates, so it holds the `from` time and not the one `openShop` has set.
  const before = toldOf(order);
  order.updateFrom({ ...order, PickupDateTime: to });
  await messages.follow(order, before);
  await vi.runAllTimersAsync();
  expect(removed()).toEqual(known.includes('waits') ? ['QueuedTextMessages/waits'] : []);
  expect(posts.flatMap((post) => post?.['Copy'] ?? [])).toEqual(copies);
});

// The driver is told at eight on the day itself. It is nine.
it.each<[string, from: string, known: string[], copies: string[]]>([
  ['tells at once of a pickup that is put on that day', SIX_DAYS_LATER, ['waits'], ['Pick up at 02:00 PM']],
  ['tells nothing more of one that moves within the day', TEN, ['sent'], []],
  ['tells nothing more of one that was moved by mistake, and is put back', SIX_DAYS_LATER, ['waits', 'sent'], []],
])('once the morning text has gone out, %s', async (_, from, known, copies) => {
  const { order, messages, store, text, replies, posts } = openShop();
  // With a fixed hour, ten o'clock and two o'clock on 5 March share one sending time, eight. The
  // clock shows nine, so whether the driver still hears of the pickup depends on whether a text of
  // that morning has already gone out.
  for (const { ActionExtraData: options } of store.Actions) options.Delay.FixedHour = 8;
  vi.setSystemTime(at(5, 9));
  const all = { waits: { DateToSend: at(11, 8) }, sent: { DateToSend: at(5, 8), DeliveryStatus: 10 } };
  // Replaces just the list; the `true` from `openShop` stays next in line for the DELETE of the
  // waiting text.
  replies.splice(0, 1, { TextMessages: known.map((id) => text(id, all[id as keyof typeof all])) });
  order.updateFrom({ ...order, PickupDateTime: from });
  const before = toldOf(order);
  order.updateFrom({ ...order, PickupDateTime: TWO });
  await messages.follow(order, before);
  await vi.runAllTimersAsync();
  expect(posts.flatMap((post) => post?.['Copy'] ?? [])).toEqual(copies);
});

/**
 * The time is the same for whoever it is called with, so swapping one booking for another changes
 * the person and nothing else.
 */
const bookedWith = (BookingWith: string) => ({ TransactionDetails: [line(5, { BookingDateTime: TEN, BookingWith })] });
const { AllocatedTo, PickupBy, DeliveryBy } = RecipientType;
/**
 * Compared with the posted `Recipient` character for character, spaces included, so they must be
 * written exactly as the shop has them.
 */
const [SAM, KIM, ALICE] = ['+61-400111222', '+61-400333444', '+61-491 570 006'];

// The time stays at ten throughout; only who does the work changes. The template's recipient type
// has to match the trip that changes hands: a new driver for the delivery does not touch a text
// about the pickup. When nobody takes over, Sam's text stays and no other is written.
it.each<[string, type: RecipientType, from: object, to: object, isAnew: boolean, hasLeft?: true]>([
  ['his pickup is given to Kim', PickupBy, {}, { PickupBy: 'kim' }, true],
  ['it is, once he has left the store', PickupBy, {}, { PickupBy: 'kim' }, true, true],
  ['his delivery is', DeliveryBy, { DeliveryBy: 'sam' }, { DeliveryBy: 'kim' }, true],
  ['his appointment is', AllocatedTo, bookedWith('sam'), bookedWith('kim'), true],
  ['only another trip is', PickupBy, { DeliveryBy: 'sam' }, { DeliveryBy: 'kim' }, false],
  ['nobody has it any more', PickupBy, {}, { PickupBy: null }, false],
])('writes what waits for Sam anew when %s, and not the customer’s', async (_, type, from, to, isAnew, hasLeft) => {
  const { order, messages, store, text, replies, removed, posts } = openShop();
  // Sam's waiting text has to be found although the store no longer lists him.
  if (hasLeft) store.StoreUsers = store.StoreUsers.filter(({ UserId }) => UserId !== 'sam');
  // The customer's template sets no recipient type and is passed over, so only the colleague's
  // text follows the row.
  for (const template of store.TextMessageTemplates) if (template.RecipientType) template.RecipientType = type;
  // The customer gets the same words.
  const TextMessages = [text('to Alice', { Recipient: ALICE }), text('to Sam', { Recipient: SAM })];
  // Both texts have the same words, order and minute, so the recipient alone tells them apart. The
  // one object is queued twice, for the DELETE and for the post.
  replies.splice(0, 2, { TextMessages }, ...Array<object>(2).fill({ prePaidMessageBalance: 9 }));
  order.updateFrom({ ...order, ...from, told: undefined });
  const before = toldOf(order);
  order.updateFrom({ ...order, ...to });
  await messages.follow(order, before);
  await vi.runAllTimersAsync();
  expect(removed()).toEqual(isAnew ? ['QueuedTextMessages/to Sam'] : []);
  expect(posts.flatMap((post) => post?.['Recipient'] ?? [])).toEqual(isAnew ? [KIM] : []);
});

it.each([
  ['the customer and the driver', [ALICE, SAM]],
  ['the customer alone', [ALICE]],
  ['the driver alone', [SAM]],
])('writes anew to %s who had a text, also in the same words', async (_, recipients) => {
  const { order, messages, store, text, replies, removed, posts } = openShop();
  // With one wording for both templates, the text no longer shows which action wrote it. Only
  // somebody who had a message may get a new one.
  for (const template of store.TextMessageTemplates) template.Template = 'Pick up at {PickupTime}';
  const TextMessages = recipients.map((Recipient) => text(Recipient, { Recipient }));
  // Four answers cover the longest case: two deletions and two posts.
  replies.splice(0, 2, { TextMessages }, ...Array<object>(4).fill({ prePaidMessageBalance: 9 }));
  const before = toldOf(order);
  order.updateFrom({ ...order, PickupDateTime: TWO });
  await messages.follow(order, before);
  await vi.runAllTimersAsync();
  expect(removed()).toHaveLength(recipients.length);
  expect(posts.flatMap((post) => post?.['Recipient'] ?? [])).toEqual(recipients);
});

it.each<[string, object, older: boolean]>([
  ['has gone out', { DeliveryStatus: 10 }, false],
  ['was noted by an older version', {}, true],
])('leaves what a colleague was told if it %s', async (_, fields, isOlder) => {
  const { order, messages, text, replies, removed, posts } = openShop();
  replies.splice(0, 2, { TextMessages: [text('to Sam', { Recipient: SAM, ...fields })] });
  // Without `staff` there is nothing to compare the new driver with, so the change from Sam to Kim
  // goes unnoticed and his text stays.
  const before = { ...toldOf(order), ...(isOlder && { staff: undefined }) };
  order.updateFrom({ ...order, PickupBy: 'kim' });
  await messages.follow(order, before);
  await vi.runAllTimersAsync();
  // Any post with a body would fail this, whatever its fields.
  expect([removed(), posts.flatMap((post) => post ?? [])]).toEqual([[], []]);
});

it('leaves what another action has written for the same minute, such as the thanks of tomorrow at nine', async () => {
  const { order, messages, store, text, replies, removed } = openShop();
  const [{ ActionExtraData: thanks }] = store.Actions;
  // The customer's action now hangs on another event than the pickup. Its text still has the same
  // order and minute as the driver's, so the wording has to tell them apart.
  thanks.ActionEvent = 0;
  replies.splice(0, 1, { TextMessages: [text('driver'), text('thanks', { Copy: 'Hi Alice, we come at 10:00 AM' })] });
  // Empty `times` and no customer stand for an order that is gone: what waits is withdrawn and
  // nothing takes its place.
  await messages.follow(order, toldOf(order), { times: {} });
  expect(removed()).toEqual(['QueuedTextMessages/driver']);
});

// The first two rows share the event and differ in `Days` alone: a text due the day before goes,
// one due the day after stays. The third is also due the day before, but belongs to the other
// event.
it.each([
  ['withdraws what announces their delivery', 2, -1, false],
  ['leaves what asks how it was', 2, 1, true],
  ['leaves what reminds of a pickup', 1, -1, true],
])('once the goods are handed over, %s', async (_, ActionEvent, Days, stays) => {
  const { order, messages, store, text, replies, removed } = openShop();
  for (const { ActionExtraData: options } of store.Actions) {
    options.ActionEvent = ActionEvent;
    options.Delay.Days = Days;
  }
  order.updateFrom({ ...order, DeliveryDateTime: TEN });
  // Gives 4 March for a delay of -1 and 6 March for 1. Both lie ahead of the clock, so the text
  // still waits in each row.
  replies.splice(0, 1, { TextMessages: [text('it', { DateToSend: at(5 + Days, 10) })] });
  const before = toldOf(order);
  // The times are the same before and after; the handover is the only change.
  await messages.follow(order, before, { ...before, isCollected: true });
  expect(removed()).toEqual(stays ? [] : ['QueuedTextMessages/it']);
});

it('withdraws what the workroom has written to ask for the goods, once they are handed over here', async () => {
  const { order, messages, text, replies, removed } = openShop();
  order.updateFrom({ ...order, OutsourcedStoreId: 'workroom' });
  const before = toldOf(order);
  const [StoreId, DateToSend] = ['workroom', at(12, 9)];
  // Each text that stays differs from the withdrawn one in a single point: `is ready` has an
  // earlier date, `thanks` comes from another store.
  const TextMessages = [
    text('still waits', { StoreId, DateToSend }),
    text('is ready', { StoreId, DateToSend: at(2, 1) }),
    text('thanks', { StoreId: 'here', DateToSend }),
  ];
  // Here the e-mails are asked for as well, and before the texts, so an empty list has to come
  // first. The `true` from `openShop` is left for the DELETE.
  replies.splice(0, 1, { Emails: [] }, { TextMessages });
  await messages.follow(order, before, { ...before, isCollected: true });
  expect(removed()).toEqual(['QueuedTextMessages/still waits']);
});

it('asks for nothing while the time stays, and says when the messages could not be changed', async () => {
  const { order, messages, posts, toasts, replies } = openShop();
  const before = toldOf(order);
  order.updateFrom({ ...order, Notes: 'Ring twice' });
  await messages.follow(order, before);
  // The order has changed but its times have not, so the queued replies are still unused when the
  // second half begins.
  expect([posts, toasts]).toEqual([[], []]);

  // Goes in front of the unused list and plays a back-end that does not answer.
  replies.unshift(null);
  await messages.follow(order, before, { times: {} });
  expect(toasts).toEqual([expect.stringContaining('could not be changed')]);
});

it('finds what it has just written when the order is voided at once', async () => {
  const { order, text, messages, removed, replies } = openShop();
  const before = toldOf(order);
  order.updateFrom({ ...order, PickupDateTime: TWO });
  const written = text('written anew', { DateToSend: TWO, Copy: 'Pick up at 02:00 PM' });
  // Continues the two replies of `openShop`: `{}` answers the new text's post, then come the list
  // and the DELETE of the second call.
  replies.push({}, { TextMessages: [written] }, true);
  // Deliberately not awaited. The second call has to wait for the first by itself; otherwise it
  // would ask for the list before the new text is in it and leave that text behind.
  void messages.follow(order, before);
  await messages.follow(order, toldOf(order), { times: {} });
  expect(removed()).toEqual(['QueuedTextMessages/driver', 'QueuedTextMessages/written anew']);
});

it('leaves the wrong customer for the right one, however many messages the first has had since', async () => {
  const { order, text, messages, removed, replies, posts } = openShop();
  const before = toldOf(order);
  // Exactly one full page of 100 texts about another order. The one to withdraw is on the second
  // page, so stopping after the first would miss it.
  const newer = Array.from({ length: 100 }, (_, index) => text(`newer ${index}`, { TransactionId: 'other' }));
  replies.splice(0, 1, { TextMessages: newer }, { TextMessages: [text('driver')] });
  order.updateFrom({ ...order, Customer: { ContactId: 'ben', FirstName: 'Ben' } });
  await messages.follow(order, before);
  await vi.runAllTimersAsync();
  expect(removed()).toEqual(['QueuedTextMessages/driver']);
  // The pickup time is unchanged, so the driver's new text reads the same as the old one.
  expect(posts.flatMap((post) => post?.['Copy'] ?? [])).toEqual(['Pick up at 10:00 AM']);
});

// The last column is the pickup time expected on the order that `follow` receives. `undefined`
// means it is not called; 'none' means it is called with an order that has no pickup time left.
// The two rows with a return differ in the note alone, yet the partial one keeps its time.
it.each<[string, object, string | undefined]>([
  ['is paid or worked on', { Notes: 'Ring twice' }, undefined],
  ['is moved', { PickupDateTime: TWO }, TWO],
  ['is voided', { TransactionStatuses: [{ Status: 100 }] }, 'none'],
  ['is returned', { TransactionStatuses: [{ Status: 50 }, { Status: 200 }] }, 'none'],
  ['comes back in part', { TransactionStatuses: [{ Status: 50 }, { Status: 200, Notes: 'Returned in part' }] }, TEN],
  ['is given to somebody else', { Customer: { ContactId: 'ben' } }, TEN],
  ['is given to a colleague', { PickupBy: 'kim' }, TEN],
])('follows an order that %s, whoever has stored it', async (_, changes, time) => {
  const shop = openShop();
  // Replaced by a stub, since only the call and its arguments matter here; no message is touched.
  const follow = vi.spyOn(shop.messages, 'follow').mockResolvedValue();
  const stored = new Subject<StoredSale>();
  // Has to be in place before `watchStoredSales` runs, or the sale sent through `stored` would not
  // reach it.
  Object.assign(TestBed.inject(StorageProvider), { storedSales: stored });
  TestBed.runInInjectionContext(watchStoredSales);
  const opened = shop.sale({ ...shop.order, Id: 1, told: undefined });
  const edited = opened.remade({ ...opened, ...changes });
  // The stored row goes without `told`, while `sent` keeps it.
  const { told: _told, ...row } = edited;
  stored.next({ row: row as StoredSale['row'], sent: edited });
  // Waits for modules loaded by a dynamic import; without it the calls could be counted too early.
  await vi.dynamicImportSettled();
  expect(follow).toHaveBeenCalledTimes(time ? 1 : 0);
  if (!time) return;
  const [order, before] = follow.mock.calls[0];
  // Whatever the row changes, `before` still describes the order as it was opened: Alice's, with
  // the pickup at ten.
  expect(before).toMatchObject({ customerId: 'alice', times: { pickup: Date.parse(TEN) } });
  expect(order.told?.times.pickup).toBe(time === 'none' ? undefined : Date.parse(time));
});
