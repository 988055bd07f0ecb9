/*
 * Tests mails, text messages and notices, from finding the recipient to the body that is posted.
 * Before each test a new shop is opened with faked posts, replies and toasts, and the clock stands
 * at NOW until a test advances it. Both providers come from the shop's injector, so they work on
 * the same state that the test sets. Most tests queue replies, send something and then compare
 * what the shop collected. The shop configures the test module, so nothing may be injected before
 * it is open.
 */
import { TestBed } from '@angular/core/testing';
import { ConnectionStatusProvider } from '@core/http/connection-status-provider';
import { ErrorQueueProvider } from '@core/log/error-queue-provider';
import { dayjs } from '@core/utilities/dates';
import { filled } from '@model/entity';
import { NotificationType } from '@model/messaging/notification';
import { Delay } from '@model/settings/delay';
import { RecipientType } from '@model/templates/recipient-type';
import { line } from '@model/transaction/testing/shop';
import { EntryFormDialogProvider } from '@shared/entry-form/entry-form-dialog-provider';
import { Notices } from '@shared/notification/notices';
import { firstValueFrom, of } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { EmailServiceProvider } from './email/email-service-provider';
import { ALICE, type MessagingShop, openMessagingShop } from './testing/messaging-shop';
import { TextMessageServiceProvider } from './text-messages/text-message-service-provider';

const { Default, Custom, EnterOnUse, AllocatedTo, PickupBy, DeliveryBy } = RecipientType;
const NOW = '2026-03-02T01:02:03.000Z';

let shop: MessagingShop;
let mail: EmailServiceProvider;
let text: TextMessageServiceProvider;

/**
 * A function, not a constant, because the shop and its factory are new for each test. The given
 * fields come last and so can replace the copy, for example with empty text.
 */
const mailTemplate = (fields: object = {}) => filled(shop.factory.createEmail(), { Template: 'Hi', ...fields });
const textTemplate = (fields: object = {}) => filled(shop.factory.createTextMessage(), { Template: 'Hi', ...fields });
const alice = () => filled(shop.factory.createContact(), ALICE);

beforeEach(() => {
  // The fake clock has to run before the shop opens, so that dates made during the set-up start
  // from NOW too.
  vi.useFakeTimers({ now: new Date(NOW) });
  shop = openMessagingShop();
  mail = TestBed.inject(EmailServiceProvider);
  text = TestBed.inject(TextMessageServiceProvider);
});
afterEach(() => vi.useRealTimers());

describe('recipients', () => {
  // Only the second line is booked with someone, so a search that stops at the first line would
  // find nobody.
  const booked = { TransactionDetails: [line(5), line(5, { BookingWith: 'sam' })] };

  // Each row gives the type, the sale's fields, and the recipient expected for mail and for text.
  // In the last two rows the other role belongs to a user without any address, so mixing up pickup
  // and delivery fails.
  it.each([
    [Default, {}, 'alice@example.com', '0491 570 006'],
    [Custom, {}, 'fixed', 'fixed'],
    [EnterOnUse, {}, 'typed', 'typed'],
    [AllocatedTo, booked, 'sam@example.com', '0400111222'],
    [PickupBy, { PickupBy: 'sam', DeliveryBy: 'unreachable' }, 'sam@example.com', '0400111222'],
    [DeliveryBy, { PickupBy: 'unreachable', DeliveryBy: 'sam' }, 'sam@example.com', '0400111222'],
  ])('of type %i are found', async (RecipientType, sale, address, phone) => {
    // The faked dialog types the same answer in every row, but only the EnterOnUse row may end up
    // with it.
    vi.spyOn(TestBed.inject(EntryFormDialogProvider), 'showDialog').mockReturnValue(of('typed'));
    // The fixed recipient is set for every type, to show that only Custom uses it.
    const fields = { RecipientType, Recipient: 'fixed' };
    expect(await firstValueFrom(mail.getRecipient(mailTemplate(fields), shop.sale(sale)))).toBe(address);
    expect(await firstValueFrom(text.getRecipient(textTemplate(fields), shop.sale(sale)))).toBe(phone);
  });

  // Both details are present but unusable, which has to be told apart from a customer who has
  // none.
  const unreachable = { Customer: { ...ALICE, Email: 'alice', Phones: '[{"Number":"1"}]' } };
  // The rows hold the template's fields, the sale's fields and two refusals, the one for mail
  // first and the one for text second, in the order of the calls below.
  it.each([
    [{}, { Customer: null }, [/have a customer.*email/, /have a customer.*text/]],
    [{}, { Customer: { ContactId: 'bare' } }, [/no email address/, /no phone number/]],
    [{}, unreachable, [/invalid email/, /not have a valid phone/]],
    [{ Categories: '["alterations"]' }, {}, [/^Template categories/]],
    [{ RecipientType: AllocatedTo }, {}, [/^Transaction is not allocated/, /^Transaction not allocated/]],
    [{ RecipientType: Custom, Name: 'Head office' }, {}, [/^"Head office" has no/, /^"Head office" has no/]],
    [{ RecipientType: PickupBy }, {}, [/^Pickup is not/, /^Pickup not/]],
    [{ RecipientType: DeliveryBy }, { DeliveryBy: 'unreachable' }, [/^User .* email address/, /^User .* phone/]],
  ])('are refused for %j and %j, without a word when silent', (template, sale, refusals) => {
    // The silent pass has to come first: toasts add up within a test, so after a loud pass the
    // list could not be empty.
    for (const silent of [true, false]) {
      mail.emailTransaction(shop.sale(sale), mailTemplate(template), { silent }).subscribe();
      text.textMessageTransaction(shop.sale(sale), textTemplate(template), { silent }).subscribe();
      expect(shop.toasts).toEqual(silent ? [] : refusals.map((refusal): unknown => expect.stringMatching(refusal)));
    }
    expect(shop.posts).toEqual([]);
  });

  it('other than the customer are filtered by category for mail, but not for texts', () => {
    // The sale's one line is in category "clean", so "alterations" covers none of it.
    const template = { RecipientType: Custom, Recipient: '0400', Categories: '["alterations"]' };
    mail.emailTransaction(shop.sale(), mailTemplate(template)).subscribe();
    text.textMessageTransaction(shop.sale(), textTemplate(template)).subscribe();
    // The array must match in length too, so this also proves that no mail was posted. The leading
    // zero of 0400 gives way to the store's country code, 61.
    expect(shop.posts).toMatchObject([{ Recipient: '+61-400' }]);
  });
});

describe('e-mail', () => {
  it('goes to each address of a customer, but not to one that was mistyped', () => {
    for (const Email of ['alice@example.com, home@example.com', 'alice@example.com; alice@home']) {
      mail.emailTransaction(shop.sale({ Customer: { ...ALICE, Email } }), mailTemplate()).subscribe();
      mail.emailContact(filled(shop.factory.createContact(), { ...ALICE, Email }), mailTemplate());
    }
    // The posts come in pairs, the sale's mail before the contact's. For the second text, the
    // sale's mail leaves out alice@home, while the contact's mail keeps it.
    expect(shop.posts.map((post) => post?.['Recipient'])).toEqual([
      'alice@example.com,home@example.com',
      'alice@example.com,home@example.com',
      'alice@example.com',
      'alice@example.com,alice@home',
    ]);
  });

  it('tells what the customer owes by now, as texts do', async () => {
    shop.state.currentStoreUser = shop.store.StoreUsers[0];
    TestBed.inject(ConnectionStatusProvider).IsOnline = true;
    const Template = '{FirstName} owes {OutstandingBalance} on {UnpaidCount}';
    const invoice = filled(shop.factory.createInvoice(), { Customer: ALICE, Email: 'accounts@example.com' });
    const sends: (() => unknown)[] = [
      () => mail.emailTransaction(shop.sale(), mailTemplate({ Template })).subscribe(),
      () => mail.emailContact(alice(), mailTemplate({ Template })),
      () => mail.emailBulkInvoice(invoice, mailTemplate({ Template })),
      () => mail.emailTransactionList([shop.sale()], mailTemplate({ Template, Recipient: 'office' }), '', alice()),
      () => text.textMessageTransaction(shop.sale(), textTemplate({ Template })).subscribe(),
      () => text.textMessageContact(alice(), textTemplate({ Template })),
    ];
    for (const send of sends) {
      shop.company.PrePaidTextMessageBalance = 10;
      // Queued before the send, this reply goes to the first call, which asks for the figures. The
      // message's own post then gets the default reply.
      shop.replies.push({ Contact: ALICE, OutstandingBalance: 26, UnpaidCount: 3 });
      send();
      // Lets the refresh and the post that follows it finish before the next round queues its
      // reply.
      await vi.runAllTimersAsync();
    }
    // Requests for figures carry no copy, and the empty array drops them from the list.
    const copies = shop.posts.flatMap((post) => post?.['Copy'] ?? []);
    expect(copies).toEqual(Array(sends.length).fill('Alice owes $26.00 on 3'));
  });

  it('is filled, escaped where it is HTML, delayed from its base and kept out of the log', () => {
    const page = { PageTemplateId: 'page', Header: 'To {FirstName}', Template: '<b>{FirstName}</b>' };
    shop.store.PageTemplates = [filled(shop.factory.createPageTemplate(), page)];
    const template = mailTemplate({
      Subject: 'For {FirstName}',
      Template: '<p>{FirstName}, your code is 424242</p>',
      AttachmentTemplateId: 'page',
      AttachmentOptionsJson:
        '{"CalendarEvent":{"Event":"Pickup","Location":"Quay"},"PDFParams":{"PrintMediaType":true}}',
    });
    // A name with markup in it shows where escaping applies: the subject keeps A<a> as it is,
    // while the body and the attachment get A&lt;a&gt;.
    const sale = shop.sale({ Customer: { ...ALICE, FirstName: 'A<a>' }, PickupDateTime: '2026-03-05T09:30:00Z' });
    const delay = Object.assign(new Delay(), { Hours: 2 });

    // Two hours from the base of 10 March 00:00 gives 02:00 that day; counted from NOW, it would
    // be 2 March.
    const sending = mail.emailTransaction(sale, template, { delay, base: dayjs('2026-03-10T00:00:00Z') });
    // Calling the method posts nothing yet; the subscription below does.
    expect(shop.posts).toEqual([]);
    sending.subscribe();

    expect(shop.posts).toMatchObject([
      {
        ContactId: 'alice',
        Subject: 'For A<a>',
        Copy: '<p>A&lt;a&gt;, your code is 424242</p>',
        AttachmentHeader: 'To A&lt;a&gt;',
        AttachmentCopy: '<b>A&lt;a&gt;</b>',
        DateToSend: '2026-03-10T02:00:00.000Z',
      },
    ]);
    // The options travel as JSON text, so they are parsed before comparing. The stamp is the
    // test's clock, the start is the sale's pickup time and the id is the sale's own.
    expect(JSON.parse(String(shop.posts[0]?.['AttachmentOptions']))).toEqual({
      CalendarEvent: {
        Event: 'Pickup',
        Location: '',
        DtStamp: '20260302T010203Z',
        DtStart: '20260305T093000Z',
        Uid: 'sale-1',
      },
      PDFParams: { PrintMediaType: true },
    });
    expect(shop.toasts).toEqual(['Email sent to alice@example.com']);
    expect(TestBed.inject(ErrorQueueProvider).Logs.join()).not.toContain('424242');
  });

  it('tells why it did not go', async () => {
    // An empty copy is told even when the call is silent, which gives the first toast below.
    mail.emailContact(alice(), mailTemplate({ Template: '' }), { silent: true });
    mail.emailClosureReport(shop.factory.createRegisterClosure(), mailTemplate());
    mail.emailTransactionList([shop.sale()], mailTemplate());
    // The second store user, kim, has a phone but no e-mail address.
    expect(await firstValueFrom(mail.emailUser(shop.store.StoreUsers[1].User, mailTemplate()))).toBeNull();
    expect(shop.posts).toEqual([]);
    // A null reply makes the post fail. It can wait until here because the calls above post
    // nothing.
    shop.replies.push(null);
    mail.emailTransactionList([shop.sale()], mailTemplate(), 'accounts@example.com');

    expect(shop.toasts).toEqual([
      'Email copy is empty. Please add content for your email and try again.',
      'No recipient set for the email.',
      'Invoice has no emails. Edit the invoice to add an email address.',
      'Email recipient not found.',
      'Error sending email',
    ]);
    await vi.runAllTimersAsync();
    expect(shop.state.IsBusy).toBe(false);
  });
});

describe('a text message', () => {
  // A reply to a queued text: how many messages it took, and the balance left after it.
  const queued = (messageLength: number) => ({ messageLength, prePaidMessageBalance: 4 });
  const zero = { prePaidMessageBalance: 0 };

  // With a known balance of 0 the balance is asked for first. In the second row that reply is 6,
  // so the text follows as a second post; in the third it is 0, and nothing more is sent.
  it.each([
    [10, [queued(1)], true, '1 text message queued to send. Remaining balance: 4'],
    [0, [{ prePaidMessageBalance: 6 }, queued(2)], true, '2 text messages queued to send. Remaining balance: 4'],
    [0, [zero], false, 'Text message balance zero'],
    [10, [{ error: 'BalanceZero' }], false, 'Text message balance zero'],
    [10, [{ error: 'Sender is blocked' }], false, 'Sender is blocked'],
    [10, [null], false, 'Error sending text message'],
  ])('with a known balance of %i and the replies %j', async (balance, replies, isQueued, notice) => {
    shop.company.PrePaidTextMessageBalance = balance;
    shop.replies.push(...replies);

    expect(await text.textMessageContact(alice(), textTemplate())).toBe(isQueued);
    expect(shop.posts).toHaveLength(replies.length);
    // A notice may be a toast or the title of a question, so both lists are joined; exactly one of
    // them may hold an entry.
    expect([...shop.toasts, ...shop.questions.map(({ title }) => title)]).toEqual([notice]);
  });

  it('waits until credit that was just bought has arrived', async () => {
    text.justPurchased = true;
    text.textMessageTransaction(shop.sale(), textTemplate({ Template: 'Hi {FirstName}', Sender: 'Quay' })).subscribe();
    // Five seconds pass without a post while the flag is set. Once it is cleared, one more second
    // is enough for the text to go.
    await vi.advanceTimersByTimeAsync(5000);
    expect(shop.posts).toEqual([]);

    text.justPurchased = false;
    await vi.advanceTimersByTimeAsync(1000);
    // Six seconds have passed on the clock, yet the date is still NOW: it is set before the wait,
    // not after it.
    expect(shop.posts).toMatchObject([
      { Copy: 'Hi Alice', Sender: 'Quay', Recipient: '+61-491 570 006', TransactionId: 'sale-1', DateToSend: NOW },
    ]);
  });
});

it('lists a reply once by its id, and any other notice once by its header', () => {
  const notifications = TestBed.inject(Notices);
  notifications.addNotification(NotificationType.SoftwareUpdate, 'News', 'first');
  notifications.addNotification(NotificationType.SetupIncomplete, 'News', 'same header');
  notifications.addNotification(NotificationType.CustomerReply, 'News', 'reply', 'r1');
  notifications.addNotification(NotificationType.CustomerReply, 'Other', 'same reply', 'r1');
  // The second notice is dropped for its header although its type differs. The reply shares that
  // header but is compared by id, so it is listed, and the fourth is dropped because r1 is already
  // there.
  expect(shop.state.notifications.map(({ Copy }) => Copy)).toEqual(['first', 'reply']);

  notifications.deleteNotifications(NotificationType.SoftwareUpdate);
  expect(shop.state.notifications.map(({ Copy }) => Copy)).toEqual(['reply']);
});
