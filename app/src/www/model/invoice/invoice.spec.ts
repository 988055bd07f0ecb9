/*
 * Fills templates from one invoice of three sales and checks the printed totals, lists and
 * summaries. The data is picked for the edge cases: prices with fractions of a cent, a customer
 * name that looks like markup and a tag, and a middle sale without a customer in another store.
 */
import { TransactionType } from '@core/state/transaction-type';
import { describe, expect, it } from 'vitest';
import { filled } from '../entity';
import { CUSTOMER, GST, line, openShop } from '../transaction/testing/shop';

/**
 * Builds a new invoice on each call, so a test may change its sales without affecting the others.
 */
function invoice() {
  // The name holds angle brackets and a tag; the tests expect both to be printed literally.
  const al = { ...CUSTOMER, DisplayName: 'Al <{Taxes}>', ExtraData: '[{"Key":"Room","Value":"7"}]' };
  // `fields` is spread last, so a sale can replace the default store.
  const sale = (Id: number, price: number, fields: object) => ({
    StoreId: 'main',
    TransactionDateTime: '2024-03-05T10:00',
    TransactionDetails: [line(price, { Id, TransactionDetailTaxes: [GST] })],
    ...fields,
  });
  return filled(openShop().factory.createInvoice(), {
    Id: 9,
    Customer: al,
    DueDate: '2024-04-01T10:00',
    Transactions: [
      sale(1, 11.004, { Customer: al, Notes: 'Pay by\n{InvoiceDueDate}' }),
      sale(2, 22, { Customer: null, StoreId: 'north', ExtraData: '[{"Key":"Rack","Value":"R2"}]' }),
      sale(3, 11.004, { Customer: al }),
    ],
  });
}

describe('an invoice', () => {
  it('sums its rounded sales, whatever the category filter leaves', () => {
    const template =
      '{InvoiceNo} {DisplayName} {TotalDue} [{InvoiceFromDate}{Transactions}{TransactionsSummary}] {Taxes}';
    // Three rounded sales give 11.00 + 22.00 + 11.00 = 44.00; the raw 44.008 would print as 44.01.
    // The brackets stay empty because no line is in the category and there is no start date.
    expect(invoice().replaceTags(template, { categories: ['alter'] })).toBe(
      '9 Al <{Taxes}> 44.00 [] GST             4.00',
    );
  });

  it('asks nothing for a quote that a customer is sent with their orders', () => {
    const statement = invoice();
    // The quote still counts in the total of 44.00, but its 22.00 is not owed, which leaves 22.00
    // due.
    statement.Transactions[1].TransactionType = TransactionType.Quote;
    expect(statement.replaceTags('{TotalIncTax} {TotalDue}')).toBe('44.00 22.00');
    // The `s` flag lets the pattern run across line breaks, from the transaction block into the
    // summary.
    expect(statement.replaceTags('<div>{Transactions}{TransactionsSummary}</div>')).toMatch(
      /Total: 22\.00<.*Total due: 0\.00<.*22\.00<\/td><td>0\.00<\/td><td>0\.00</s,
    );
  });

  it('lists each sale with its totals', () => {
    const html = invoice().replaceTags('<div>{Transactions}</div>');
    // Inside the block the note's tag is filled and its line break turned into markup.
    expect(html).toContain('class="transactionNotes">Pay by<br>04/01/2024</td>');
    expect(html).toContain(
      '<td>Total ex tax: 20.00</td><td>Total tax: 2.00</td><td>Total: 22.00</td><td>Total due: 22.00</td>',
    );
  });

  it('summarises by customer, with the extra fields that each group uses', () => {
    const html = invoice().replaceTags('<div>{TransactionsSummary}</div>', {
      customer: true,
      config: { GroupBy: 'Customer' },
    });
    // Parsing the HTML compares what a reader sees: entities are decoded, and the break in the
    // note adds no text.
    const tables = [...new DOMParser().parseFromString(html, 'text/html').querySelectorAll('table')];
    const rows = tables.map((table) =>
      [...table.rows].map((row) => [...row.cells].map((cell) => cell.textContent).join('|')),
    );
    // The first and third sale share a table although another stands between them. `Room` and
    // `Rack` appear only where a sale has a value, and the note's tag stays unfilled in a summary.
    expect(rows).toEqual([
      [
        'Transaction|Date|Customer|Phone|Room|Total Pre-tax|Tax|Total|Total paid|Total due|Notes',
        'W1|03/05/2024|Al <{Taxes}>||7|10.00|1.00|11.00|0.00|11.00|Pay by{InvoiceDueDate}',
        'W3|03/05/2024|Al <{Taxes}>||7|10.00|1.00|11.00|0.00|11.00|',
        'Totals (Al <{Taxes}>)|20.00|2.00|22.00|0.00|22.00|',
      ],
      [
        'Transaction|Date|Customer|Phone|Total Pre-tax|Tax|Total|Total paid|Total due|Notes|Rack',
        'W2|03/05/2024|||20.00|2.00|22.00|0.00|22.00||R2',
        'Totals ()|20.00|2.00|22.00|0.00|22.00||',
      ],
    ]);
    // The label spans Transaction, Date, Customer, Phone and, in the first table only, Room.
    expect(html.match(/colspan="\d"/g)).toEqual(['colspan="5"', 'colspan="4"']);
  });

  it('summarises by store in text columns', () => {
    const summary = invoice().replaceTags('{TransactionsSummary}', {
      config: { GroupBy: 'Store', ShowStoreName: true },
    });
    // The last three lines are the whole table of the second store: headings, its one sale and the
    // totals.
    const [header, row, totals] = summary.split('\r\n').slice(-3);
    expect([header.indexOf('Ex tax'), row.indexOf('20.00'), totals.indexOf('20.00')]).toEqual([90, 90, 90]);
    expect(totals).toMatch(/^Totals \(North\) .* 22\.00$/);
  });
});
