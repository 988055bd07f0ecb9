/*
 * Fills a store with the wording it sends and prints: paper, e-mail, text message and HTTP request
 * templates, with pages added through `addPages`. The letterhead's names and addresses are written
 * into each text at once, while placeholders in braces, such as `{TransactionId}`, are stored as
 * they stand. `printAdder`, `emailAdder` and `textAdder` each bind a context and some shared
 * fields, and return a function that creates one record and gives back its id. `addTemplates`
 * returns a few of those ids by name, whereas `addKioskTemplates` uses the same adders and returns
 * nothing.
 */
import { TemplateType as TYPE } from '@core/configuration/template-type';
import type { StoreContext } from '../frame/context';
import {
  emailTemplates,
  httpRequestTemplates,
  printTemplates,
  textMessageTemplates,
} from '../settings/settings-records';
import type { Fields } from '../storage/fields';
import { addPages, MIDDLE_COLUMNS } from './pages';

/**
 * Without a `letterhead`, `name` ends up in the default one's `place`: a shop called Northside
 * becomes "Harbour Cleaners, Northside". With one, these templates do not use `name` at all.
 */
export interface Shop {
  name: string;
  address: string;
  phone: string;
  /** For a shop that is not one of the demo company's. */
  letterhead?: ReturnType<typeof harbourLetterhead>;
}

/**
 * The ampersand is a plain character here, as prints and the reply-to name need it. Where the
 * title goes into HTML it is replaced by `&amp;`.
 */
export const COMPANY_NAME = 'Harbour Cleaners & Tailors';

/**
 * Its return type is also the type of `Shop.letterhead`, so a field added here becomes required of
 * every shop that brings its own.
 */
const harbourLetterhead = (shopName: string) => ({
  title: COMPANY_NAME,
  shortTitle: 'Harbour Cleaners',
  place: `Harbour Cleaners, ${shopName}`,
  replyTo: 'hello@harbourcleaners.example',
  accounts: 'accounts@harbourcleaners.example',
  sender: 'Harbour',
  taxLabel: 'Includes GST',
  logo: '',
  website: '',
});
/**
 * A shop's own letterhead replaces the default as a whole. The two are not merged field by field.
 */
const letterheadOf = (shop: Shop) => shop.letterhead ?? harbourLetterhead(shop.name);

/**
 * Each printed line starts from this full set of fields, and its own are spread over it, so a line
 * names only what differs. `{ Text, Alignment: 1 }` still gets `LineFeed: true` and `CutLine:
 * false`.
 */
const PLAIN_LINE = {
  FontWidth: 0,
  FontHeight: 0,
  Font: 0,
  CharacterSet: 0,
  Alignment: 0,
  CharacterCode: 0,
  Underline: 0,
  EmphasizedMode: 0,
  LineSpacing: 0,
  PrintMode: 0,
  LineFeed: true,
  CutLine: false,
};
// No line is bold: a printer stays bold for the rest of the job, whereas each line sets its own size.
const LARGE = { FontWidth: 10, FontHeight: 1 };
/**
 * Sets no width, which therefore stays at the 0 of `PLAIN_LINE`.
 */
const TALL = { FontHeight: 1 };
const RULE = '-'.repeat(42);

/**
 * The style comes last: `centred('A', LARGE)` gives Text A, Alignment 1, FontWidth 10 and
 * FontHeight 1, and a style with an `Alignment` of its own would win.
 */
const centred = (Text: string, style: Fields = {}) => ({ Text, Alignment: 1, ...style });
const right = (Text: string, style: Fields = {}) => ({ Text, Alignment: 2, ...style });

/**
 * Shared by the prints, through `KIND`, and by the e-mailed order summary, so that both word a
 * booking's time alike.
 */
const BOOKED_FOR = '{BookingDay} {BookingDate} {BookingStartTime}';
/** A booking's says when it is. */
const KIND = centred(`{TransactionType} ${BOOKED_FOR}`, TALL);

/**
 * Gives back the ids under `receipt`, `labels`, `closure`, `emailedReceipt` and `readyText`. The
 * other templates are created without their ids being handed on.
 */
export function addTemplates(context: StoreContext, shop: Shop, attributeIds: string[]) {
  // Lists are stored as JSON text, hence the stringified ids and the '[]'. The print and e-mail
  // adders spread these fields first, so a single template can override them.
  const common = { Price: true, AutoAddCurrency: true, Attributes: JSON.stringify(attributeIds), Categories: '[]' };
  const { title, taxLabel } = letterheadOf(shop);
  addPages(
    context,
    { name: title.replace('&', '&amp;'), taxLabel, contact: `${shop.address} · ${shop.phone}` },
    common,
  );
  // The request body is itself JSON text. Each placeholder stands between quotes, so that what
  // replaces it lands inside a JSON string.
  httpRequestTemplates.create(context, {
    ...common,
    Name: 'Book a courier',
    Type: TYPE.Transaction,
    RequestType: 'POST',
    Template: 'https://courier.example/jobs',
    RequestBody: '{"reference": "{TransactionId}", "name": "{DisplayName}", "street": "{Street}"}',
    RequestHeaders: '[]',
  });
  // The three results share no key, so no spread overwrites another. A new id needs a name that
  // the others do not use.
  return {
    ...addPrints(context, shop, common),
    ...addEmails(context, shop, common),
    ...addTexts(context, shop, common),
  };
}

/** The queue ticket and the messages of the kiosk, for an owner to put on its buttons. */
export function addKioskTemplates(context: StoreContext, shop: Shop): void {
  // Unlike in `addTemplates`, the price and currency fields are left out: none of the four
  // templates below shows an amount.
  const common = { Attributes: '[]', Categories: '[]' };
  const { title, shortTitle } = letterheadOf(shop);
  // `${shortTitle}` is filled in now. `{VerificationCode}` has no dollar sign and so stays in the
  // stored text as a placeholder. The e-mail and the text message share this sentence.
  const code = `Your ${shortTitle} code is {VerificationCode}.`;
  const ticket = [centred(title, TALL), RULE, centred('Your number {QueueNumber}', LARGE), centred('{DisplayName}')];
  printAdder(context, common)('Queue ticket', TYPE.Customer, ticket);
  emailAdder(context, shop, common)('Verification code', TYPE.Customer, 'Your code', `<p>${code}</p>`);
  const addText = textAdder(context, shop, common);
  addText('Verification code', TYPE.Customer, code);
  addText('Queue number', TYPE.Customer, `Hi {FirstName}, you are number {QueueNumber} at ${shortTitle}.`);
}

/**
 * The order of the spreads decides who wins: `common` first, then the printer settings, then the
 * `fields` of the single template.
 */
function printAdder(context: StoreContext, common: Fields) {
  // A bare string is short for `{ Text: line }`. All lines are completed from `PLAIN_LINE` and
  // stored together as one JSON text, so an empty list becomes '[]'.
  return (Name: string, Type: TYPE, lines: (string | Fields)[], fields: Fields = {}) =>
    printTemplates.create(context, {
      ...common,
      Name,
      Type,
      PrinterName: 'Receipt printer',
      PrinterInterface: 0,
      PrinterType: 0,
      AutoCut: true,
      Barcode: true,
      Template: JSON.stringify(
        lines.map((line) => ({ ...PLAIN_LINE, ...(typeof line === 'string' ? { Text: line } : line) })),
      ),
      ...fields,
    }).PrintTemplateId;
}

function addPrints(context: StoreContext, shop: Shop, common: Fields) {
  const add = printAdder(context, common);
  // Ends with the rule, so a template that spreads it can go straight on with its own lines.
  const heading = [centred(letterheadOf(shop).title, TALL), centred(shop.address), centred(shop.phone), RULE];
  // The order list and the statement both end with these lines, so a change here shows on both.
  const listTotals = [
    right('Total, with taxes and discounts {TotalIncTax}'),
    right(`${letterheadOf(shop).taxLabel} {TotalTax}`),
    right('Owing {TotalDue}', TALL),
  ];

  // A left-aligned line that needs a size is written as an object, as the "Ready" line is:
  // `centred` and `right` would set an alignment, and a bare string can carry no style.
  const receipt = add('Receipt', TYPE.Transaction, [
    ...heading,
    KIND,
    centred('Order {TransactionId}', LARGE),
    '{TransactionDate} {TransactionTime}, served by {ServedBy}',
    '{DisplayName} {Phone}',
    { Text: 'Ready {DueDay} {DueDate} {DueTime}', ...TALL },
    RULE,
    '{TransactionDetails}',
    RULE,
    right('Before discount or surcharge {TotalBeforeSurchargeDiscount}'),
    right('Discount or surcharge {TransactionSurchargeDiscount}'),
    right('Total {TotalIncTax}', TALL),
    right(`${letterheadOf(shop).taxLabel} {TotalTax}`),
    right('Paid {TotalPaid}'),
    right('Change given {ChangeDue}'),
    right('Balance {TotalDue}', TALL),
    '{Notes}',
    centred('{Barcode}'),
    centred('Thank you. Please bring this with you.'),
  ]);
  const ticket = [
    centred('{TransactionId}', LARGE),
    centred('{DisplayName}'),
    centred('Due {ShortDueDay} {DueDate}', LARGE),
    KIND,
  ];
  // `Price: false` is spread after `common` and so replaces its `Price: true` for this template
  // alone. The amounts stay on for the receipt.
  add('Workroom ticket', TYPE.Transaction, [...ticket, RULE, '{TransactionDetails}', '{Notes}', centred('{Barcode}')], {
    Price: false,
  });
  // Has no lines, so its `Template` is '[]'. What sets it apart are the extra fields, which land
  // on the record itself.
  const labels = add('Garment labels', TYPE.ItemLabels, [], {
    Price: false,
    Customer: true,
    CustomerPhone: false,
    Layout: 0,
  });
  add('Customer card', TYPE.Customer, [
    ...heading,
    centred('{DisplayName}', LARGE),
    'Points: {TotalPoints}',
    'Store credit: {InStoreCredits}',
  ]);
  const closure = add('Closure report', TYPE.Register, [
    ...heading,
    'Opened {OpeningDate} {OpeningTime}',
    'Closed {ClosingDate} {ClosingTime} by {ClosedBy}',
    RULE,
    '{ClosureTable}',
    right('Difference {TotalDifference}', TALL),
    '{Notes}',
  ]);
  // Sets `Customer: true`, whereas the statement below names its one customer in a line of its
  // own.
  add('Order list', TYPE.TransactionsList, [...heading, '{Transactions}', ...listTotals], { Customer: true });
  add('Statement', TYPE.CustomerTransactionsList, [
    ...heading,
    'Statement for {DisplayName}',
    RULE,
    '{Transactions}',
    ...listTotals,
  ]);
  return { receipt, labels, closure };
}

/** So that each table fits on a phone, an invoice leaves columns out, and the week's days stand one below the other. */
const LETTER_STYLE = `<style>
.trdetail, .transaction, .trtotalsrow, .trsummary, .closuretable { width: 100%; border-collapse: collapse }
.trdetail td { padding: 6px 0; vertical-align: top; white-space: pre-line }
.trdetail td + td, .trsummary tr, .closuretable tr { text-align: right; vertical-align: top }
.transaction { margin-top: 16px }
.transaction th, .trsummary tr > :first-child, .trsummary tr > :last-child, .closuretable tr > :first-child, .timetable th { text-align: left }
.trsummary { font-size: 12px }
.trsummary tr > * + *, .closuretable tr > * + * { padding-left: 6px }
.subitemseparator, .tempty { display: none }
.timetable, .timetable thead, .timetable tbody, .timetable tr { display: grid }
.timetable { grid-template-columns: auto 1fr; gap: 16px }
.timetable tr { grid-auto-rows: 1fr; gap: 8px }
@media (max-width: 599px) { ${MIDDLE_COLUMNS} { display: none } }
</style>`;

/**
 * Wraps a body in the styles and the shop's heading. `logo` and `body` go in as HTML, so a caller
 * passes finished markup. When `website` is empty, `&&` yields the empty text and the line break
 * before it disappears too.
 */
function letter(shop: Shop, body: string): string {
  const { title, logo, website } = letterheadOf(shop);
  return `<div style="font-family: Arial, Helvetica, sans-serif; max-width: 560px; margin: 0 auto; line-height: 1.5">
${LETTER_STYLE}
${logo}<h2 style="margin-bottom: 0">${title.replace('&', '&amp;')}</h2>
<p style="margin-top: 0">${shop.address}<br>${shop.phone}${website && `<br>${website}`}</p>
<hr>
${body}
</div>`;
}

/**
 * Lists the same amounts in the same order as the printed receipt, from the sum before discount
 * down to the balance. Change both together, or paper and e-mail will differ.
 */
const orderSummary = (shop: Shop) => `<h3>{TransactionType} for order {TransactionId}</h3>
<p><strong>${BOOKED_FOR}</strong></p>
<p>Taken on {TransactionDay} {TransactionDate}</p>
{TransactionDetails}
<hr>
<p style="text-align: right">Before discount or surcharge {TotalBeforeSurchargeDiscount}<br>Discount or surcharge {TransactionSurchargeDiscount}<br><strong>Total {TotalIncTax}</strong><br>${letterheadOf(shop).taxLabel} {TotalTax}<br>Paid {TotalPaid}<br>Change given {ChangeDue}<br><strong>Balance {TotalDue}</strong></p>`;

/**
 * Callers pass only the content of the message, since `letter` puts the heading and styles around
 * it. As with prints, `fields` come last and can replace any default, the recipient included.
 */
export function emailAdder(context: StoreContext, shop: Shop, common: Fields) {
  const { title, replyTo } = letterheadOf(shop);
  return (Name: string, Type: TYPE, Subject: string, body: string, fields: Fields = {}) =>
    emailTemplates.create(context, {
      ...common,
      Name,
      Type,
      Subject,
      Template: letter(shop, body),
      RecipientType: 0,
      Recipient: '',
      ReplyToEmail: replyTo,
      ReplyToName: title,
      ...fields,
    }).EmailTemplateId;
}

function addEmails(context: StoreContext, shop: Shop, common: Fields) {
  const { accounts } = letterheadOf(shop);
  const add = emailAdder(context, shop, common);
  const emailedReceipt = add(
    'Receipt',
    TYPE.Transaction,
    '{TransactionType} for order {TransactionId}',
    `<p>Hi {FirstName}, thank you for choosing us.</p>
${orderSummary(shop)}
<p><a href="{PublicPageUrl}">View it online</a></p>
{Barcode}`,
  );
  add(
    'Ready to collect',
    TYPE.Transaction,
    'Order {TransactionId} is ready',
    '<p>Hi {FirstName},</p>\n<p>Order {TransactionId} is ready to collect. To pay: {TotalDue}.</p>\n<p><a href="{PaymentPageUrl}">Pay online</a></p>',
  );
  // Has the same type and subject as "Invoice" further down. This one only gives the sum and links
  // to the public page, while that one lays out `{TransactionsSummary}` and the totals in the
  // letter itself.
  add(
    'Bulk invoice',
    TYPE.BulkInvoice,
    'Invoice {InvoiceNo}',
    `<p>Dear {DisplayName},</p>
<p>Invoice {InvoiceNo} comes to {TotalDue}, due on {InvoiceDueDate}.</p>
<p><a href="{PublicPageUrl}">View the invoice</a> or <a href="{PaymentPageUrl}">pay it online</a>.</p>`,
  );
  add(
    'Welcome',
    TYPE.Customer,
    'Welcome, {FirstName}',
    '<p>Hi {FirstName},</p>\n<p>Thank you for choosing us. We look forward to caring for your clothes.</p>',
  );
  add(
    'Store credit added',
    TYPE.StoreCredit,
    'Your store credit',
    '<p>Hi {FirstName},</p>\n<p>Your store credit is now {InStoreCredits}.</p>',
  );
  add(
    'Invoice',
    TYPE.BulkInvoice,
    'Invoice {InvoiceNo}',
    `<h3>Invoice {InvoiceNo} for {DisplayName}</h3>
<p>Dated {InvoiceDate}, due {InvoiceDueDate}</p>
{TransactionsSummary}
<hr>
<p style="text-align: right">Total {TotalIncTax}<br>${letterheadOf(shop).taxLabel} {TotalTax}<br>Paid {TotalPaid}<br><strong>To pay {TotalDue}</strong></p>
<p><a href="{PaymentPageUrl}">Pay online</a></p>`,
  );
  // The last argument replaces the adder's default recipient, so this report goes to the
  // letterhead's `accounts` address.
  add(
    'Closure report',
    TYPE.Register,
    'Register closed on {ClosingDate}',
    '<p>Closed by {ClosedBy} at {ClosingTime}.</p>\n{ClosureTable}\n<p>{Notes}</p>',
    {
      RecipientType: 1,
      Recipient: accounts,
    },
  );
  add(
    'Weekly roster',
    TYPE.EmployeeSchedule,
    'Your shifts, {FirstName}',
    '<p>Hi {FirstName}, here is your week.</p>\n{TimeTable}',
  );
  add(
    'Order list',
    TYPE.TransactionsList,
    'Your list of orders',
    '<p>These orders are on your list:</p>\n{Transactions}',
    {
      Customer: true,
    },
  );
  return { emailedReceipt };
}

/**
 * Takes no extra fields, so what `common` and the adder set holds for each text message. The
 * template is stored as plain text, with no letter around it.
 */
function textAdder(context: StoreContext, shop: Shop, common: Fields) {
  const { sender } = letterheadOf(shop);
  return (Name: string, Type: TYPE, Template: string) =>
    textMessageTemplates.create(context, {
      ...common,
      Name,
      Type,
      Template,
      RecipientType: 0,
      Recipient: '',
      Sender: sender,
    }).TextMessageTemplateId;
}

function addTexts(context: StoreContext, shop: Shop, common: Fields) {
  const { shortTitle, place } = letterheadOf(shop);
  const add = textAdder(context, shop, common);
  // Uses `place`, which by default includes the shop's name, because the customer has to know
  // which shop to go to. The other two texts make do with `shortTitle`.
  const readyText = add(
    'Ready to collect',
    TYPE.Transaction,
    `Hi {FirstName}, order {TransactionId} is ready to collect at ${place}. To pay: {TotalDue}.`,
  );
  // A full stop right after `{PaymentPageUrl}` could be taken for part of the link, so only a
  // space follows it.
  add(
    'Collection reminder',
    TYPE.Transaction,
    `Hi {FirstName}, order {TransactionId} is still waiting for you at ${shortTitle}. Pay ahead at {PaymentPageUrl} Questions? Call ${shop.phone}.`,
  );
  add('Points balance', TYPE.Customer, `Hi {FirstName}, you have {TotalPoints} points to spend at ${shortTitle}.`);
  return { readyText };
}
