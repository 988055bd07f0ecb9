/*
 * Runs PrintServiceProvider against a transport that prints nothing and just records the lines it
 * is given, so that a test can compare them with the rows expected at the printer. The helpers
 * build a template and sale lines, the provider turns them into a job, and `printed` writes the
 * last recorded job as short strings. The recorded jobs and the shop are shared by all tests and
 * made anew before each one. Receipts, contact prints, closure reports and lists come first, then
 * the labels of the thermal and impact printers.
 */
import { TransactionType } from '@core/state/transaction-type';
import { TestBed } from '@angular/core/testing';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { dayjs } from '@core/utilities/dates';
import { ContactType } from '@model/contact/contact-type';
import type { PrintLine } from '@model/templates/print-line';
import { PrinterType } from '@model/templates/printer-type';
import { filled } from '@model/entity';
import { line, openShop, type Shop } from '@model/transaction/testing/shop';
import { coreTestProviders } from '@www/testing/test-session';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { PrintServiceProvider } from './print-service-provider';
import { PrintTransport } from './transport/print-transport';

/**
 * Phones is a JSON string, not an array. The name has 27 characters, more than an impact label has
 * room for, so the label tests also show where it is cut off.
 */
const CUSTOMER = { ContactId: 'al', DisplayName: 'Alexandra Featherstonehaugh', Phones: '[{"Number":"5550100"}]' };
/**
 * A Friday afternoon: the day names and the twelve-hour clock (03:30 pm) in the expected texts
 * come from it.
 */
const DUE = '2026-03-06T15:30:00';

let shop: Shop;
let printing: PrintServiceProvider;
let jobs: PrintLine[][];

// The module has to be configured before the first inject, which builds the injector. The
// transport reads the variable `jobs` when it is called, so it adds to the array that the current
// test started with.
beforeEach(() => {
  jobs = [];
  const transport = { print: (lines: PrintLine[]) => jobs.push(lines) };
  TestBed.configureTestingModule({
    providers: [coreTestProviders(), { provide: PrintTransport, useValue: transport }],
  });
  shop = openShop();
  printing = TestBed.inject(PrintServiceProvider);
});

/**
 * The texts go in as the JSON string `Template`, one object per line. `fields` is assigned last
 * and so wins over what was filled in.
 */
function template(texts: string[], fields: object = {}) {
  const Template = JSON.stringify(texts.map((Text) => ({ Text })));
  return Object.assign(filled(shop.factory.createPrintTemplate(), { Template }), fields);
}

/** A line with its number, of an item that tracks due dates. */
function numbered(Id: number, fields: object = {}, item: object = {}) {
  // Both the sale line and its item get the category. The arguments are spread after the defaults,
  // so a test can change the category of either one, or of both.
  const CategoryId = 'clean';
  return line(5, { Id, CategoryId, ...fields }, { CategoryId, DueDateTimeTracking: true, ...item });
}

/** The last job, each line as its text and the fields in which it differs from a new line. */
function printed(): string[] {
  // A fresh line supplies the defaults, so just the changed fields show up. A line with Text W8,
  // BarcodeHeight 40 and HdriPosition 2 becomes 'W8¦BarcodeHeight=40¦HdriPosition=2'. Sorting
  // makes the result independent of the order in which a layout sets its fields, and without any
  // job the result is empty.
  const plain: Record<string, unknown> = { ...shop.factory.createPrintLine() };
  return (jobs.at(-1) ?? []).map(({ Text, ...fields }) => {
    if (fields.CutLine) return 'CUT';
    const own = Object.entries(fields).filter(([name, value]) => value !== plain[name]);
    return [Text, ...own.map((field) => field.join('=')).sort()].join('¦');
  });
}

describe('a receipt', () => {
  const LINES = ['Dear {DisplayName}', 'Due {DueDay}', 'Thanks'];

  // A line whose tag has no value is dropped when the customer or due date is missing, with one
  // exception: a sale with a customer but no due date keeps 'Due ' with nothing behind it.
  it.each([
    ['neither customer nor due date', {}, ['Thanks']],
    ['a due date only', { DueDateTime: DUE }, ['Due Friday', 'Thanks']],
    ['a customer only', { Customer: CUSTOMER }, ['Dear Alexandra Featherstonehaugh', 'Due ', 'Thanks']],
  ])('keeps the right lines with %s', (_, fields, expected) => {
    // The promise can be ignored here: printTransaction awaits just when there are figures to
    // refresh, and otherwise the job is recorded before the call returns. The next line depends on
    // that.
    void printing.printTransaction(shop.sale([numbered(7)], fields), template(LINES));
    expect(printed()).toEqual([...expected, '\n\n\n', 'CUT']);
  });

  it('prints the logo, and a barcode for each number in its categories', () => {
    // Number 8 occurs twice but gets one barcode, and the order is that of first appearance: 8,
    // then 7. Number 9 falls out because its category is not in PrintCategories. The 'x' beside
    // the barcode tag is not printed.
    const sale = shop.sale([numbered(8), numbered(7), numbered(8), numbered(9, {}, { CategoryId: 'other' })]);
    const receipt = template(['{Logo}Hello', 'x{Barcode}'], { AutoCut: false, PrintCategories: ['clean'] });
    void printing.printTransaction(sale, receipt);

    expect(printed()).toEqual([
      'Hello¦ImageKeyCode=32',
      'W8¦BarcodeHeight=40¦HdriPosition=2',
      'W7¦BarcodeHeight=40¦HdriPosition=2',
      '\n\n\n',
    ]);
    // Filling in the tags must leave the template as it was, or a later print from it would repeat
    // the values of this sale.
    expect(receipt.PrintLines[0].Text).toBe('{Logo}Hello');
  });

  it('says so when no line is of its categories', () => {
    const toast = vi.spyOn(TestBed.inject(ToastProvider), 'toast');
    void printing.printTransaction(shop.sale([numbered(7)]), template(LINES, { PrintCategories: ['alter'] }));

    expect(jobs).toEqual([]);
    expect(toast).toHaveBeenCalledWith('Print template does not include the categories in this transaction.');
  });

  it('prints as far as it got when a tag fails', () => {
    const handleError = vi.spyOn(TestBed.inject(LogProvider), 'handleError').mockReturnValue();
    const sale = shop.sale([numbered(7)]);
    // The first line gives 'One' and the second throws. Lines are added as the generator yields
    // them, so 'One' is already in the list, and the feed and the cut still follow it.
    vi.spyOn(sale, 'replaceTags').mockReturnValueOnce('One').mockThrow(new Error('No such tag'));
    void printing.printTransaction(sale, template(['1', '2', '3']));

    expect(printed()).toEqual(['One', '\n\n\n', 'CUT']);
    expect(handleError).toHaveBeenCalledOnce();
  });
});

describe('other prints', () => {
  const contact = (fields: object = {}) => filled(shop.factory.createContact(), { ...CUSTOMER, ...fields });

  it('cuts a closure report always, and a contact print only when the template says so', () => {
    // With AutoCut off the contact print ends after its feed. The closure report below has the
    // same setting but adds its cut itself, without looking at the template.
    const uncut = template(['{DisplayName} {NewPointsEarned}'], { AutoCut: false });
    void printing.printContact(contact(), uncut, { newPoints: 12 });
    expect(printed()).toEqual(['Alexandra Featherstonehaugh 12', '\n\n\n']);

    const closure = filled(shop.factory.createRegisterClosure(), { OpeningDate: DUE });
    printing.printClosureReport(closure, template(['{OpeningDay}'], { AutoCut: false }));
    expect(printed()).toEqual(['Friday', '\n\n\n', 'CUT']);
  });

  it('totals a list, in which a quote is not owed, and fills its dates and its contact', () => {
    // Sales are rounded before they are added: 10.005 and 5.505 become 10.01 and 5.51, together
    // 15.52, while the raw sum would be 15.51. The quote of 7 counts in TotalIncTax (22.52) but
    // not in TotalDue. No end date is given, so nothing follows the hyphen, and a list ends with
    // two line feeds where a receipt has three.
    const list = template(['{TotalDue} {TotalIncTax} {TotalTax}', '{ShortFromDay} {FromDate}-{ToDate} {Phone}']);
    const quote = shop.sale([line(7)], { TransactionType: TransactionType.Quote });
    const sales = [...[10.005, 5.505].map((price) => shop.sale([line(price)])), quote];
    void printing.printTransactionsList(sales, list, { contact: contact(), fromDate: dayjs(DUE) });

    expect(printed()).toEqual(['15.52 22.52 0.00', 'Fri 03/06/2026- 5550100', '\n\n', 'CUT']);
  });

  // Both sales have the same customer, and the name is still expected once per sale. A list that
  // belongs to a single customer leaves it out.
  it.each([
    [undefined, 2],
    [ContactType.Group, 2],
    [ContactType.Customer, 0],
  ])('names the customers in a list for the contact type %s', (ContactType, names) => {
    const sales = [7, 8].map((number) => shop.sale([numbered(number)], { Customer: CUSTOMER }));
    const owner = ContactType === undefined ? undefined : contact({ ContactType });
    void printing.printTransactionsList(sales, template(['{Transactions}'], { Customer: true }), { contact: owner });

    expect(printed().filter((text) => text === CUSTOMER.DisplayName)).toHaveLength(names);
  });
});

describe('labels', () => {
  function labels(lines: object[], fields: object, sale: object = { Customer: CUSTOMER, DueDateTime: DUE }): string[] {
    // Type 1 sends the print down the label branch of printTransaction. `fields` comes last and
    // can override it. The result is the latest job, so a call that prints nothing would give the
    // one before it.
    void printing.printTransaction(shop.sale(lines, sale), template([], { Type: 1, Price: false, ...fields }));
    return printed();
  }

  // The search runs over the whole string, text and fields alike, so it can pick rows by a field
  // name such as FontWidth or by a word such as Starch.
  const textsOf = (lines: string[], field: string) =>
    lines.filter((text) => text.includes(field)).map((text) => text.split('¦')[0]);

  it('lays out a thermal label', () => {
    expect(labels([numbered(1007)], { Customer: true, CustomerPhone: true })).toEqual([
      'W1007            1/1¦FontHeight=1¦FontWidth=10',
      'Alexandra Featherstonehaugh | 5550100',
      'Fri 06 Mar 03:30 pm¦FontHeight=1¦FontWidth=10',
      expect.stringMatching(/^Shirt #1\s+$/),
      'W1007-1/0¦Alignment=1¦BarcodeHeight=40¦HdriPosition=2',
      '\n\n\n',
      'CUT',
    ]);
    // Without a barcode the closing feed is two lines, not three. Without AutoCut a row of 36
    // hyphens divides the labels in place of the cut.
    expect(labels([numbered(7)], { Barcode: false }).slice(-2)).toEqual(['\n\n', 'CUT']);
    expect(labels([numbered(7)], { AutoCut: false }).at(-1)).toBe('-'.repeat(36));
  });

  it('numbers thermal labels by piece and unit, counts skipped groups and gives an add-on none', () => {
    // The suit has two pieces and a quantity of 2, which makes four labels; W8 adds the fifth. The
    // starch shares the suit's group, gets no label of its own and is named on all four. In a
    // barcode the piece counts from 1 and the group from 0: number 6 is group 0 although it is not
    // printed, so W7 has /1 and W8 has /2.
    const lines = [
      numbered(6, { CategoryId: 'other' }, { CategoryId: 'other' }),
      numbered(7, { GroupId: 1 }, { ItemId: 'starch', Name: 'Starch', IsAddOn: true }),
      numbered(7, { GroupId: 1, Quantity: 2 }, { ItemId: 'suit', Name: 'Suit', Pieces: 2, AllowAddOns: true }),
      numbered(8),
    ];
    const job = labels(lines, { PrintCategories: ['clean'] }, {});

    expect(textsOf(job, 'FontWidth').map((text) => text.replace(/ +/, ' '))).toEqual([
      'W7 1/5',
      'W7 2/5',
      'W7 3/5',
      'W7 4/5',
      'W8 5/5',
    ]);
    expect(textsOf(job, 'BarcodeHeight')).toEqual(['W7-1/1', 'W7-2/1', 'W7-1/1', 'W7-2/1', 'W8-1/2']);
    expect(textsOf(job, 'Starch')).toHaveLength(4);
  });

  it('prints nothing without a piece to label', () => {
    labels([numbered(7, {}, { IsAddOn: true })], {});
    expect(jobs).toEqual([]);
  });

  it('labels what is taken in exchange, and not what comes back', () => {
    // The returned line adds no label to the count, which stays 1/1, but its number is still in
    // the heading: 'W7, W8'.
    const exchange = [numbered(7, { Quantity: -1 }), numbered(8, {}, { DueDateTimeTracking: true })];
    expect(textsOf(labels(exchange, {}), 'FontWidth')[0]).toBe('W7, W8           1/1');
    expect(labels(exchange, { PrinterType: PrinterType.Epson_TM_U220 })).toContainEqual(
      expect.stringContaining('1/1 Fri'),
    );
  });

  // The size is asked for but empty, and the brand is filled but not asked for. Both must vanish
  // without leaving an extra slash: 'Blue/Silk'.
  const ItemAttributes = Object.entries({ colour: 'Blue', size: '', brand: 'Acme', fabric: 'Silk' }).map(
    ([AttributeId, Value]) => ({ AttributeId, Value }),
  );
  const shirts = (Quantity: number) => [numbered(7, { Quantity }, { Attributes: JSON.stringify(ItemAttributes) })];
  const ATTRIBUTES = { PrintAttributes: ['colour', 'size', 'fabric'] };
  const BOTH = { ...ATTRIBUTES, Customer: true, CustomerPhone: true };

  it('cuts a TM-U220 label inside the next one', () => {
    const printer = { PrinterType: PrinterType.Epson_TM_U220 };
    const number = 'W7¦LineFeed=false¦PrintMode=48';
    const due = (count: number) => `${count}/2 Fri 03/06/2026 03:30 PM`;

    const item = ' Shirt              Blue/Silk¦LineSpacing=17¦PrintMode=8';
    const customer = 'Alexandra Featherst 5550100¦PrintMode=8';
    // The first cut comes after two rows of label 2, before its customer row. Behind the last
    // label, blank rows with a large line spacing move the paper on for the cuts that remain.
    expect(labels(shirts(2), { ...printer, ...BOTH, Layout: 0 })).toEqual([
      ...[number, item, customer, `${due(1)}¦PrintMode=16`],
      ...[number, item, 'CUT', customer, `${due(2)}¦PrintMode=16`],
      ...['¦LineSpacing=35', 'CUT', '¦LineSpacing=105', 'CUT'],
    ]);

    const compact = (text: string) => [
      ...[number, `${text}¦LineSpacing=18¦PrintMode=8`, `${due(1)}¦LineSpacing=18¦PrintMode=16`],
      ...[number, `${text}¦LineSpacing=18¦PrintMode=8`, `${due(2)}¦LineSpacing=18¦PrintMode=16`, 'CUT'],
      ...['¦LineSpacing=70', 'CUT', '¦LineSpacing=10', '¦LineSpacing=65', 'CUT'],
    ];
    // With the customer on the compact label, one row holds attributes, phone and name, and the
    // item's name gives way. Attributes and name are cut to seven characters each: 'Blue/Si' and
    // 'Alexand'.
    expect(labels(shirts(2), { ...printer, ...BOTH, Layout: 1 })).toEqual(compact(' Blue/Si      5550100 Alexand'));
    expect(labels(shirts(2), { ...printer, ...ATTRIBUTES })).toEqual(compact(' Shirt              Blue/Silk'));
  });

  it('cuts an SRP275 label inside the next one', () => {
    const printer = { PrinterType: PrinterType.Bixolon_SRP275_Impact };
    const number = 'W7¦EmphasizedMode=1¦Font=1¦FontHeight=1¦FontWidth=10¦LineFeed=false';
    const item = ' Shirt              Blue/Silk¦EmphasizedMode=1';
    const customer = 'Alexandra Featherst    5550100¦EmphasizedMode=1';
    const due = (count: number) => `${count}/2 Fri 03/06/2026 03:30 PM¦EmphasizedMode=1¦FontHeight=1¦LineFeed=false`;
    const space = (spacing: number) => `\n¦LineSpacing=${spacing}`;

    // The customer row changes both the spacing (11 instead of 8) and the place of the first cut.
    // Without that row the cut comes after the whole second label.
    expect(labels(shirts(2), { ...printer, ...BOTH })).toEqual([
      ...[number, item, customer, due(1), space(11)],
      ...[number, item, 'CUT', customer, due(2), space(11)],
      ...[space(20), 'CUT', space(54), 'CUT', ''],
    ]);
    expect(labels(shirts(2), { ...printer, ...ATTRIBUTES })).toEqual([
      ...[number, item, due(1), space(8)],
      ...[number, item, due(2), space(8), 'CUT'],
      ...[space(38), 'CUT', space(38), 'CUT', ''],
    ]);
  });

  it('cuts an SRP270 label two labels later', () => {
    const printer = { PrinterType: PrinterType.Bixolon_SRP270_Impact, ...BOTH };
    // This sale has neither customer nor due date, although the template asks for the customer.
    // The label still sends blank rows with the usual line spacing.
    expect(labels(shirts(1), printer, {})).toEqual([
      '¦Init=true',
      '¦ReverseFeed=255',
      'W7¦LineFeed=false¦LineSpacing=23¦PrintMode=48',
      ' Shirt               Blue/Silk¦LineSpacing=23¦PrintMode=8',
      ' ¦LineSpacing=23',
      '¦LineSpacing=23¦PrintMode=8',
      '\n\n\n¦LineFeed=false¦LineSpacing=21',
      '\n\n\n\n\n¦LineFeed=false¦LineSpacing=23',
      '¦PartialCut=true',
      '\n\n\n\n\n\n¦LineFeed=false¦LineSpacing=15',
    ]);

    // Keeps the row behind each cut. The first cut falls just before the '3/4' row, so label 1 is
    // cut inside label 3 and label 2 inside label 4; the next one comes in the closing feeds.
    const afterCuts = labels(shirts(4), printer).filter((_, index, job) => job[index - 1] === 'CUT');
    expect(afterCuts.map((text) => text.slice(0, 3))).toEqual(['3/4', '4/4', '\n\n\n']);
  });
});
