/*
 * Checks which sales are flagged before an invoice is created and how the question words them.
 * Both tests build sales in a fresh test shop, pass them to flaggedTransactions and match the text
 * that flaggedQuestion makes of the result.
 */
import { line, openShop } from '@model/transaction/testing/shop';
import { expect, it } from 'vitest';
import { flaggedQuestion, flaggedTransactions } from './flagged-transactions';

function orders() {
  const { sale } = openShop();
  return (Id: number, price: number, ...codes: number[]) =>
    sale([line(price, { Id })], { TransactionStatuses: codes.map((Status) => ({ Status })) });
}

it('flags the voided and returned that no counter transaction cancels, also by fetched statuses', () => {
  const order = orders();
  const unloaded = order(5, 9);
  // The two sales numbered 1 add up to 25 - 25 = 0 and drop out together. Sale 3 has both codes
  // and is labelled voided.
  const sales = [order(1, 25, 100), order(2, 25, 50), order(3, 25, 200, 100), order(1, -25, 100), unloaded];

  const flagged = flaggedTransactions(sales, [
    { TransactionId: unloaded.TransactionId, TransactionStatuses: [{ Status: 200 }] },
  ]);

  expect(flaggedQuestion(flagged, 5)).toMatch(
    /^<b>2<\/b> of the <b>5<\/b> .* are voided .*<br>W3 \(voided\)<br>W5 \(returned\)<br><br>/,
  );
});

it('names at most ten', () => {
  const order = orders();
  const flagged = flaggedTransactions(Array.from({ length: 12 }, (_, index) => order(index + 1, 5, 100)));
  expect(flaggedQuestion(flagged, 12)).toContain('W10 (voided)<br>and 2 more<br>');
});
