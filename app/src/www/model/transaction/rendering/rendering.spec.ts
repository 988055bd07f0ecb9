/*
 * Checks what a sale looks like once rendered: as HTML, as text at two widths, as print lines and
 * through template placeholders. Most cases build a sale in a test shop and compare the exact
 * output, so spacing, line breaks and escaping are all part of what is checked. One sale with a
 * group, an add-on, a weighed line and awkward texts serves several tests, and the receipt tests
 * build smaller sales for single rules.
 */
import { Utilities } from '@core/utilities/utilities';
import { beforeEach, describe, expect, it } from 'vitest';
import { PrinterType } from '../../templates/printer-type';
import { CUSTOMER, GST, line, openShop, type Shop } from '../testing/shop';
import { TransactionStatusCode as Status } from '../transaction-status';

/**
 * Holds both markup and a placeholder. HTML output must escape the markup, text output must keep
 * it as typed, and in neither may the placeholder be filled.
 */
const HOSTILE_NAME = '<b>Al</b> & {TransactionJson}';
const ESCAPED_NAME = '&lt;b&gt;Al&lt;/b&gt; &amp; {TransactionJson}';
const attributes = ['colour'];
/**
 * Expected rows are joined with a carriage return and line feed, so a bare line feed in the output
 * would not match.
 */
const text = (...rows: string[]) => rows.join('\r\n');

let shop: Shop;
// Tests change the shop, for instance by emptying its store's users, so each gets a new one.
beforeEach(() => {
  shop = openShop();
});

function hostileSale() {
  const suit = {
    Name: 'Suit',
    AllowAddOns: true,
    CategoryId: 'alter',
    Attributes: '[{"AttributeId":"colour","Value":"Navy"}]',
  };
  // Both lines share Id 12 as well as the group, so their order number WA12 is expected once and
  // not twice.
  const grouped = { GroupId: 1, Id: 12, CategoryId: 'alter' };
  // The amounts are 22.00, then 3 at 2.00 for 6.00, then 2.5 at 4.00 for 10.00, which makes 38.00.
  // The button's original price of 2.50 is what gives the shown change of -20%.
  return shop.sale(
    [
      line(22, { ...grouped, Notes: '<i>rip', TransactionDetailTaxes: [GST] }, suit),
      line(2, { ...grouped, Quantity: 3, OriginalPrice: 2.5 }, { Name: 'Button', IsAddOn: true, CategoryId: 'alter' }),
      line(
        4,
        { Amount: 2.5, Id: 305, CategoryId: 'clean' },
        { Name: 'Wash', SoldBy: 1, UnitText: 'kg', CategoryId: 'clean' },
      ),
    ],
    { Customer: { ...CUSTOMER, DisplayName: HOSTILE_NAME }, TransactionDateTime: '2024-03-05T14:30', Memo: 'secret' },
  );
}

/**
 * The same rows at both widths; only the gap before the amount differs. At 31 columns the wash row
 * has 24 characters of pricing and 5 of amount, which leaves 2 spaces. The mark counts towards the
 * width, so 22.00^ ends in the same column as 28.00.
 */
const LINES_AT = {
  42: text(
    'Suit                                 28.00',
    '-Navy',
    ' *<i>rip                            22.00^',
    '+Button',
    ' 3   @    2.50 ea -20%               6.00^',
    '',
    'Wash',
    '2.5kg   @    4.00 per kg             10.00',
    '',
  ),
  31: text(
    'Suit                      28.00',
    '-Navy',
    ' *<i>rip                 22.00^',
    '+Button',
    ' 3   @    2.50 ea -20%    6.00^',
    '',
    'Wash',
    '2.5kg   @    4.00 per kg  10.00',
    '',
  ),
};

describe('a sale with a group, an add-on, a weighed line and a hostile customer', () => {
  it('renders as HTML', () => {
    const mark = '<span class="subitemseparator">^</span>';
    expect(hostileSale().replaceTags('<p>{DisplayName}</p>{TransactionDetails}{Taxes}', { attributes })).toBe(
      `<p>${ESCAPED_NAME}</p><table class="trdetail">` +
        '<tr class="tradditem"><td>Suit</td><td>28.00</td></tr>' +
        `<tr class="tritemdetail"><td>-Navy<br> *&lt;i&gt;rip</td><td>22.00${mark}</td></tr>` +
        `<tr class="tritemdetail"><td>+Button\r\n 3   @    2.50 ea -20%</td><td>6.00${mark}</td></tr>` +
        '<tr class="tempty"><td></td><td></td></tr>' +
        '<tr class="tritem"><td>Wash\r\n2.5kg   @    4.00 per kg</td><td>10.00</td></tr></table>' +
        '<table class="taxes"><tr><td>GST</td><td>2.00</td></tr></table>',
    );
    // The customer's name is escaped in the transaction table as well, not just where a
    // placeholder is filled.
    expect(hostileSale().getHtml({ customer: true })).toContain(`<td>${ESCAPED_NAME}</td>`);
  });

  it.each([
    [42, PrinterType.Epson_Thermal],
    [31, PrinterType.Bixolon_SRP275_Impact],
  ] as const)('renders as text and as print lines at %i columns', (lineWidth, printer) => {
    const sale = hostileSale();
    expect(sale.replaceTags('{DisplayName}|{TransactionDetails}', { attributes, lineWidth })).toBe(
      `${HOSTILE_NAME}|${LINES_AT[lineWidth]}`,
    );

    // No line width is given, so the printer type has to lead to the expected 42 or 31 columns.
    const fields = { PrinterType: printer, PrintAttributes: attributes, Customer: true, AutoAddCurrency: false };
    const template = Object.assign(shop.factory.createPrintTemplate(), fields);
    // The array must have exactly these five entries, while each print line may hold further
    // fields. There is no entry for a due date or notes, as empty parts are left out.
    expect(sale.getPrintLines(template, true)).toMatchObject([
      { Text: 'WA12, W305', FontHeight: 1, FontWidth: 10 },
      { Text: HOSTILE_NAME },
      { Text: 'Date: Tue 05 Mar 02:30 pm' },
      { Text: LINES_AT[lineWidth] },
      { Text: '-'.repeat(42) },
    ]);
    // No line is of this category, so even the order numbers and the customer are left out.
    expect(sale.getPrintLines(Object.assign(template, { PrintCategories: ['other'] }), true)).toEqual([]);
  });

  // Each row holds a template, its options and the expected text. With prices off at width 22, the
  // wash row keeps its 20 characters of pricing without the figures and is padded by 2 spaces.
  // Placeholder names are case-sensitive, so {totaldue} stays as it is, while known ones without a
  // value become empty.
  it.each([
    ['{TransactionId}|{AllTransactionIds}|{TotalCategoryPieces}', { categories: ['alter'] }, 'WA12|WA12, W305|1'],
    [
      '{TransactionDetails}',
      { categories: ['clean'], price: false, lineWidth: 22 },
      text('Wash', '2.5kg   @     per kg  ', ''),
    ],
    ['{TotalDue}|{TransactionSurchargeDiscount}', { price: false }, '|0.00'],
    ['{TotalDue} {TotalTax} {totaldue}', { autoAddCurrency: true }, '$38.00 $2.00 {totaldue}'],
    ['{TransactionDate} {ShortTransactionDay} {TransactionTime}', {}, '03/05/2024 Tue 02:30 PM'],
    ['[{PickupDate}{BookingStartTime}{DueDay}{Ext-Rack}{ServedBy}]', {}, '[]'],
    ['{TransactionType}: {Categories}', {}, 'Invoice: Alterations,Cleaning'],
  ])('fills %s', (template, options, expected) => {
    expect(hostileSale().replaceTags(template, options)).toBe(expected);
  });
});

describe('a receipt', () => {
  it('names who served, although they work in another store only', () => {
    // With no users left in the store, Sam must be found elsewhere, and an unknown id gives the
    // fallback text.
    shop.store.StoreUsers = [];
    const servedBy = (InsertedBy: string) => shop.sale([line(5)], { InsertedBy }).replaceTags('{ServedBy}');
    expect(['sam', 'gone'].map(servedBy)).toEqual(['Sam', 'User not found']);
  });

  it.each([Status.RETURNED, Status.VOIDED])('names who took a sale back (%i), and not who had sold it', (status) => {
    const reversal = shop.sale([line(5)], { InsertedBy: 'gone' }).getRefundReturn(status);
    // The id gone belongs to no user, so a lookup through InsertedBy would give the fallback text
    // instead of Sam.
    expect([reversal.replaceTags('{ServedBy}'), reversal.InsertedBy]).toEqual(['Sam', 'gone']);
  });

  it('shows the charged lines that no group head shows', () => {
    // Set allows subitems but has no attributes, so it is no head. Each of the three lines must
    // then appear as a plain item with its own amount.
    const sale = shop.sale([
      line(5, { GroupId: 1 }, { Name: 'Set', AllowAddSubitems: true }),
      line(2, { GroupId: 1 }, { Name: 'Starch', IsAddOn: true }),
      line(1, {}, { Name: 'Bag', IsAddOn: true }),
    ]);
    expect(sale.prepareTransactionDetails({ lineWidth: 12 })).toBe(
      text('Set     5.00', 'Starch 2.00^', 'Bag    1.00^', ''),
    );
    expect(sale.prepareTransactionDetails({ html: true }).match(/class="tritem"/g)).toHaveLength(3);
  });

  it('lists payments with their taxes and card receipts', () => {
    const payment = { PaymentMethodId: 'cash', Amount: 11, PaymentDateTime: '2024-03-05T09:05' };
    const Payments = [
      { ...payment, ProcessorReceipt: 'A\n<1>', PaymentTaxes: [{ TaxId: 'gst', Amount: 1 }] },
      { ...payment, ProcessorReceipt: 'B' },
    ];
    const sale = shop.sale([line(22)], { Payments });
    // The heading fills 31 columns: 24 characters, 2 spaces and 5 for the amount. It ends with a
    // line feed even for the second payment, which has no taxes.
    const heading = 'Cash 03/05/2024 09:05 AM  11.00\n';
    expect(sale.replaceTags('{Payments}', { lineWidth: 31 })).toBe(text(`${heading}GST${' '.repeat(24)}1.00`, heading));
    expect(sale.replaceTags('{ProcessorReceipt}</p>{FirstName}')).toBe(
      'A<br>&lt;1&gt;<br>---------<br>B</p>{FirstName}',
    );
  });

  it('shows the total that is charged, also at half a cent', () => {
    // 1.15 times 0.7 is exactly half a cent above 0.80. Neither factor is exact in binary, so the
    // product can fall just short, yet both totals must read 0.81.
    expect(shop.sale([line(1.15, { Amount: 0.7 })]).replaceTags('{TotalIncTax} {TotalDue}')).toBe('0.81 0.81');
  });

  it('shows bookings when asked to', () => {
    const booking = { BookingDateTime: '2024-03-05T10:00', BookingWith: 'sam', TurnaroundTimeMinutes: 90 };
    const sale = shop.sale([line(5, booking, { ProgressTracking: true })]);
    // The line follows the width of 10, but the booking row keeps the page width of 80: 17
    // characters of start and 63 for the padded length.
    expect(
      sale.replaceTags('{BookingDate} {BookingStartTime}|{TransactionDetails}', { booking: true, lineWidth: 10 }),
    ).toBe(text('03/05/2024 10:00 AM|Shirt 5.00', 'Booking: 10:00 AM' + '(1h 30min) - with: Sam'.padStart(63), ''));
    expect(sale.getHtml({ booking: true })).toContain(
      '<tr class="trbookingdetail"><td>Booking: 10:00 AM</td><td>(1h 30min) - with: Sam</td></tr>',
    );
    expect(sale.getHtml()).not.toContain('Booking');
  });

  it('has a barcode for each order number, and a QR code of its page', () => {
    const sale = hostileSale();
    // Parsing the result as a document decodes the attributes, so the addresses can be compared as
    // plain text and in the order in which the images appear.
    const page = new DOMParser().parseFromString(sale.replaceTags('<p>{Barcode}{QRcode}</p>'), 'text/html');
    const host = Utilities.getHost();
    expect([...page.images].map((image) => image.getAttribute('src'))).toEqual([
      `${host}/api/ext/code39?value=WA12`,
      `${host}/api/ext/code39?value=W305`,
      `${host}/api/ext/qrcode?value=${host}/transaction/${Utilities.shortenGuid(sale.TransactionId)}`,
    ]);
  });
});
