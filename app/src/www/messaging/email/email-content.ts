/*
 * Turns a template and a record (transaction, invoice, contact, register closure or user) into the
 * text fields of a queued mail. Each exported builder wraps its record's `replaceTags` in a fill
 * function and passes that to `letter`, which fills the body and subject; the builders for records
 * with a page then add the attachment. Nothing is sent from here, and the recipient and sending
 * date are still absent: EmailServiceProvider adds them. Tags are filled at the moment of the
 * call, so whatever they show must be loaded before.
 */
import { type Dayjs, dayjs } from '@core/utilities/dates';
import { Utilities } from '@core/utilities/utilities';
import type { User } from '@model/company/user';
import type { Contact } from '@model/contact/contact';
import type { Invoice } from '@model/invoice/invoice';
import { parseRecord } from '@model/json-twins';
import type { QueuedEmail } from '@model/messaging/queued-message';
import type { RegisterClosure } from '@model/register/register-closure';
import { Encoders } from '@model/tags/encoders';
import type { FillOptions } from '@model/tags/fill-tags';
import type { AttachmentOptions, CalendarEvent, EmailTemplate } from '@model/templates/email-template';
import type { PageTemplate } from '@model/templates/page-template';
import type { Transaction } from '@model/transaction/transaction';

export type EmailContent = Partial<QueuedEmail>;

/** A mail's template, and the page that it attaches. */
export interface Stationery {
  template: EmailTemplate;
  page?: PageTemplate;
}

/**
 * The record and the template's settings are already bound in; `options` carries just what differs
 * for one text, such as the subject's encoder.
 */
type Fill = (text: string | undefined, options?: FillOptions) => string;

const LINE_WIDTH = 80;
/** The attachment is always rendered as a page, whatever its template looks like. */
const AS_PAGE = { encoder: Encoders.html };

/**
 * `as const` keeps the field names literal, so that indexing a transaction with one of them is
 * type-checked.
 */
const EVENT_DATES = {
  Due: 'DueDateTime',
  Pickup: 'PickupDateTime',
  Delivery: 'DeliveryDateTime',
  Appointment: 'BookingDateTime',
} as const;

export function transactionEmail(transaction: Transaction, { template, page }: Stationery): EmailContent {
  const shared = { lineWidth: LINE_WIDTH, autoAddCurrency: template.AutoAddCurrency };
  // Body and page share line width and currency setting, but price, attributes, categories and
  // booking come from the page's own template. Without a page the attachment fields become empty
  // text.
  const fillPage = (text: string | null | undefined) =>
    page ? transaction.replaceTags(text, { ...shared, ...pageOptions(page), booking: page.Booking }) : '';
  // `options` is spread last, so that the text encoder which `letter` asks for in the subject wins
  // over the body's settings. A customer without an `Id` counts as none and leaves `ContactId`
  // empty.
  return {
    ...letter(template, (text, options) =>
      transaction.replaceTags(text, { ...shared, ...bodyOptions(template), ...options }),
    ),
    ContactId: transaction.Customer?.Id ? transaction.Customer.ContactId : '',
    TransactionId: transaction.TransactionId,
    AttachmentHeader: fillPage(page?.Header),
    AttachmentCopy: fillPage(page?.Template),
    AttachmentFooter: fillPage(page?.Footer),
    AttachmentOptions: completedOptions(template, transaction),
  };
}

export function invoiceEmail(invoice: Invoice, { template, page }: Stationery): EmailContent {
  const shared = { autoAddCurrency: template.AutoAddCurrency, config: template.Config };
  // Gives undefined without a page or without text. The copy then falls back to empty text, while
  // header and footer stay undefined.
  const fillPage = (text: string | null | undefined) =>
    page && text
      ? invoice.replaceTags(text, { ...shared, ...pageOptions(page), customer: page.Customer, booking: true })
      : undefined;
  return {
    ...letter(template, (text, options) =>
      invoice.replaceTags(text, { ...shared, ...bodyOptions(template), customer: template.Customer, ...options }),
    ),
    ContactId: invoice.ContactId ?? '',
    AttachmentHeader: fillPage(page?.Header),
    AttachmentCopy: fillPage(page?.Template) ?? '',
    AttachmentFooter: fillPage(page?.Footer),
  };
}

export function contactEmail(contact: Contact, { template, page }: Stationery): EmailContent {
  const autoAddCurrency = template.AutoAddCurrency;
  // The body is filled without an encoder, which leaves the choice to `replaceTags`; the page
  // below passes the HTML one.
  const fill: Fill = (text, options) => contact.replaceTags(text, { autoAddCurrency, ...options });
  return {
    ...letter(template, fill),
    ContactId: contact.ContactId ?? '',
    AttachmentCopy: fill(page?.Template, AS_PAGE),
  };
}

export function closureEmail(closure: RegisterClosure, { template, page }: Stationery): EmailContent {
  const fill: Fill = (text, options) => closure.replaceTags(text, options);
  return { ...letter(template, fill), AttachmentCopy: fill(page?.Template, AS_PAGE) };
}

/**
 * `week` goes to `replaceTags` as an argument of its own, before the options. No page is attached
 * to these mails.
 */
export function userEmail(user: User, template: EmailTemplate, week?: Dayjs): EmailContent {
  return letter(template, (text, options) => user.replaceTags(text, week, options));
}

/**
 * The subject is plain text, hence its own encoder. WaitingMessages recognises a queued message by
 * looking in `Copy` for the template's words between the tags, in their order, so these must
 * survive the filling.
 */
function letter(template: EmailTemplate, fill: Fill): EmailContent {
  return {
    Copy: fill(template.Template),
    Subject: fill(template.Subject, { encoder: Encoders.text }),
    ReplyToEmail: template.ReplyToEmail,
    ReplyToName: template.ReplyToName,
    AttachmentFileName: template.AttachmentFileName ?? '',
  };
}

/**
 * Mail and page templates name their attributes and categories differently; this and `pageOptions`
 * bring both to the same option names.
 */
function bodyOptions({ Price, EmailAttributes, EmailCategories, Booking }: EmailTemplate) {
  return { price: !!Price, attributes: EmailAttributes, categories: EmailCategories, booking: Booking };
}

function pageOptions({ Price, PageAttributes, PageCategories }: PageTemplate) {
  return { ...AS_PAGE, price: !!Price, attributes: PageAttributes, categories: PageCategories };
}

/** The template's attachment options, with the calendar event completed for this transaction. */
function completedOptions(template: EmailTemplate, transaction: Transaction): string | undefined {
  const options: Partial<AttachmentOptions> | undefined = parseRecord(template.AttachmentOptionsJson);
  const event = options?.CalendarEvent;
  // Options without a calendar event give undefined, whatever else they hold.
  if (!event) return undefined;

  const now = dayjs();
  // Undefined or empty when the event names no date, or the transaction lacks the one it names;
  // the event then starts now.
  const start = event.Event && transaction[EVENT_DATES[event.Event]];
  // The template's event is spread first, so that the values below replace its own. With the
  // transaction's id as `Uid`, every mail about one transaction carries the same event identity.
  const completed: CalendarEvent = {
    ...event,
    Location: event.IncludeLocation ? event.Location : '',
    DtStamp: calendarTime(now),
    DtStart: calendarTime(start || now),
    Uid: transaction.TransactionId,
  };
  return Utilities.stringify({ ...options, CalendarEvent: completed });
}

/** "20240131T093000Z" */
function calendarTime(time: Dayjs): string {
  // `toISOString` gives UTC, which the final Z states. "2024-01-31T09:30:00.000Z" loses its
  // dashes, colons and ".000", and becomes the form above.
  return time.toISOString().replace(/[-:]|\.\d+/g, '');
}
