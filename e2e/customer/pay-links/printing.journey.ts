/*
 * Prints long order and invoice pages to PDF and looks in the extracted text for the last row and
 * the total, which are lost first if printing stops early.
 */
import { expect } from '../../fixtures';
import { addOrder, test } from './fixtures';
import { pdfText } from './pdf-text';

const ROWS = 60;

test('a page with 60 rows is printed to its last row and its total', async ({ backend, link }, testInfo) => {
  test.slow();
  // 60 rows of 20 shirts at 6.50 come to 7,800.00. The invoice has 60 orders of 200 shirts,
  // 78,000.00.
  const lines = Array.from({ length: ROWS }, (_, row) => ({ item: 'Shirt', amount: 20, notes: `Garment ${row + 1}.` }));
  const order = await addOrder(backend, { lines });
  const orders = [];
  for (let row = 0; row < ROWS; row++) {
    orders.push(await addOrder(backend, { lines: [{ item: 'Shirt', quantity: 200 }] }));
  }
  const last = orders[ROWS - 1];
  // Marks the last order, so that its note on the invoice proves the final row was printed.
  await backend.call('PUT', 'Transactions/1', { ...last, Notes: 'Deliver to the back door' });
  const { ContactId } = await backend.record('Contacts', 'Alice Morgan');
  const TransactionIds = JSON.stringify(orders.map(({ TransactionId }) => TransactionId));
  const { InvoiceId } = await backend.call<{ InvoiceId: string }>('POST', 'Invoices', { ContactId, TransactionIds });

  for (const [address, ...texts] of [
    [`transaction/${order.TransactionId}`, 'Garment 60.', 'Still to pay$7,800.00'],
    [`transaction/pay/${order.TransactionId}`, 'Garment 60.', 'Still to pay$7,800.00'],
    [`invoice/${InvoiceId}`, 'Deliver to the back door', 'Total due', 'Still to pay$78,000.00'],
    [`invoice/pay/${InvoiceId}`, 'Deliver to the back door', 'Total due', 'Still to pay$78,000.00'],
  ]) {
    await link.page.goto(address);
    // The PDF is taken only once the content is there.
    await expect(link.sheet).toContainText('Still to pay');
    const pdf = await link.page.pdf({ format: 'A4', margin: { top: '1cm', right: '1cm', bottom: '1cm', left: '1cm' } });
    await testInfo.attach(address, { body: pdf, contentType: 'application/pdf' });
    // `pdfText` drops blanks, so the expected text loses its spaces too.
    for (const text of texts) expect(pdfText(pdf), address).toContain(text.replaceAll(' ', ''));
  }
});
