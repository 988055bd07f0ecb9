/*
 * Checks the closure report from stored record to filled template, as plain text and as HTML. Both
 * forms draw on the same closure, so the tests differ only in layout and escaping.
 */
import { describe, expect, it } from 'vitest';
import { filled } from '../entity';
import { entityWorld, json } from '../testing/entity-world';
import { closureTableText } from './closure-table';

function closure() {
  const { factory } = entityWorld({
    company: { Users: [{ UserId: 'ann', DisplayName: 'Ann' }] },
    store: {
      PaymentMethods: [
        { PaymentMethodId: 'cash', Name: 'Cash' },
        { PaymentMethodId: 'card', Name: 'Card <terminal>' },
      ],
    },
  });
  // Cash comes to 150 - 100 = 50 without its float, which is 5 over the recorded 45. The card's
  // empty text counts as 0, so its difference is 0 - 20.10 = -20.10; the stored 99 must not show
  // up, because the difference is calculated.
  return filled(factory.createRegisterClosure(), {
    ClosureDate: '2024-03-05T17:30:00',
    ClosedByUserId: 'ann',
    ClosureNotes: '<i>short</i>',
    PaymentGroups: json([
      { paymentMethodId: 'cash', actual: '150', cashFloat: 100, recorded: 45 },
      { paymentMethodId: 'card', actual: '', recorded: '20.10', difference: 99 },
    ]),
  });
}

describe('RegisterClosure', () => {
  it('fills a text template', () => {
    const lines = closure()
      .replaceTags('{ClosingDay} {ClosingTime} {ClosedBy} {Notes}\r\n{ClosureTable}')
      .split('\r\n');
    // Names are cut to 10 columns, hence "Card <term", and the angle bracket stays as it is in
    // plain text.
    expect(lines.filter((line) => line !== '-'.repeat(42))).toEqual([
      'Tuesday 05:30 PM Ann <i>short</i>',
      '              Actual   Recorded       Diff',
      'Cash          $50.00     $45.00      $5.00',
      'Card <term     $0.00     $20.10    -$20.10',
      'Totals        $50.00     $65.10    -$15.10',
      '',
    ]);
  });

  it('gives large amounts a row of their own', () => {
    // The first amount has 11 characters and its column only 10, so the name gets its own line,
    // uncut, and the amounts follow in three columns of 14.
    const amounts = ['$123,456.78', '$123,400.00', '$56.78'];
    const [, row, figures] = closureTableText([{ name: 'Countertop terminal', amounts }], { name: '', amounts: [] })
      .split('\r\n')
      .filter((line) => !line.startsWith('-'));
    expect([row, figures]).toEqual(['Countertop terminal', '   $123,456.78   $123,400.00        $56.78']);
  });

  it('escapes record values in an HTML template', () => {
    // The same tags as in the text test, but now the notes and the method's name are escaped while
    // the table's own markup is kept.
    const html = closure().replaceTags('<p>{Notes}</p>{ClosureTable}');
    expect(html).toContain('<p>&lt;i&gt;short&lt;/i&gt;</p><table class="closuretable">');
    expect(html).toContain(
      '<tr><th scope="row">Card &lt;terminal&gt;</th><td>$0.00</td><td>$20.10</td><td>-$20.10</td></tr>',
    );
  });
});
