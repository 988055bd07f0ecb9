import { bookNext } from './appointment';
import { withExclusiveTaxes } from './line-amounts';
import { insertionIndex } from './line-groups';
import { giveLinesOwnPrices } from './own-prices';
import type { Transaction } from './transaction';
import type { TransactionDetail } from './transaction-detail';

/** On a return, the lines with an order number come back, and the others are taken in exchange. */
export function isOfReturnedSale({ returnedSale }: Transaction, { Id }: TransactionDetail): boolean {
  return !!returnedSale && !!Id;
}

/** Puts a line on the sale, or more of what comes from stock onto its line. Gives the line that it is on. */
export function addLine(sale: Transaction, line: TransactionDetail): TransactionDetail {
  const lines = sale.TransactionDetails;
  if (sale.returnedSale && lines.every((other) => isOfReturnedSale(sale, other))) giveLinesOwnPrices(sale);
  const sameGoods = lines.find((other) => isMoreOf(other, line, sale));
  if (sameGoods) {
    sameGoods.Quantity += line.Quantity;
    return sameGoods;
  }
  if (!line.BookingDateTime || !line.BookingWith) bookNext(sale, line);
  lines.splice(insertionIndex(lines, line), 0, line);
  return line;
}

/** The same goods by the piece, at the same price and in the same group. What was ordered before keeps its own terms. */
function isMoreOf(present: TransactionDetail, line: TransactionDetail, { TransactionStatuses }: Transaction): boolean {
  const wasOrdered = !!present.Id && TransactionStatuses.length > 0;
  return (
    !wasOrdered &&
    !!line.Item?.StockTracking &&
    !line.Item.SoldBy &&
    present.ItemId === line.ItemId &&
    present.GroupId === line.GroupId &&
    withExclusiveTaxes(present.Price, present) === withExclusiveTaxes(line.Price, line)
  );
}
