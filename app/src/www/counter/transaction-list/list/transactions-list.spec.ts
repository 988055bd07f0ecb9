/*
 * Runs the transactions list in a real browser page, and its paging helper `PagedTransactions`
 * without any view. The list tests build sales with the shop helpers, render the component and
 * read the result back from the DOM, with toasts, log and CSV export replaced by spies. The paging
 * tests pass a query function of their own over an array in memory, so they can count the
 * requests, change the data between two of them or hold an answer back.
 */
import { TestBed } from '@angular/core/testing';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { ViewSize } from '@core/state/view-size';
import { CUSTOMER, GST, line, openShop } from '@model/transaction/testing/shop';
import type { SavedTransaction } from '@model/transaction/transaction';
import { FileExportProvider } from '@shared/file-export/file-export-provider';
import { chosen, TransactionListFilter } from '@www/counter/saved-transaction/transaction-list-filter';
import { TransactionsListService } from '@www/counter/saved-transaction/transactions-list-service';
import { render } from '@www/testing/render';
import { of, Subject } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { PagedTransactions, type PageRequest, type TransactionsPage } from './paged-transactions';
import { TransactionsList } from './transactions-list';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const texts = (selector: string) =>
  [...document.querySelectorAll(selector)].map((element) => element.textContent.trim());

function shop() {
  const opened = openShop();
  opened.state.currentViewSize = ViewSize.LG;
  return opened;
}

it('keeps a selection across pages, prunes it by the filters, and limits a batch to 200', async () => {
  await page.viewport(1280, 800);
  const { sale } = shop();
  vi.spyOn(TestBed.inject(LogProvider), 'log').mockReturnValue();
  // 201 sales are one more than a batch may hold. The first three have a payment of 0 and the
  // others one of 10, which the filter below tells apart.
  const transactions = Array.from({ length: 201 }, (_, index) =>
    sale([line(10, { Id: index + 1 })], { Payments: [{ Amount: index < 3 ? 0 : 10 }] }),
  );
  const refusal = vi.spyOn(TestBed.inject(ToastProvider), 'toastError').mockReturnValue(undefined as never);
  await render(TransactionsList, { transactions });

  await page.getByRole('checkbox').first().click();
  await button('Next page').click();
  await page.getByRole('listitem').getByRole('checkbox').first().click();
  await expect.poll(() => texts('selection-toolbar label')).toEqual(['2 selected']);

  // The box ticks the sales of all pages and not just the rows on show, which brings the selection
  // to 201 and over the limit.
  await page.getByRole('checkbox', { name: 'Select all / none' }).click();
  await button('Mark paid').click();
  expect(refusal).toHaveBeenCalledWith('Maximum of 200 transactions can be selected.');

  TestBed.inject(TransactionsListService).initiallySelectedFilters = [
    chosen(new TransactionListFilter(), { Name: 'Paid', NumberSelected: -70 }),
  ];
  // Ticked rows stay on show even when the filters exclude them, so three rows are left only once
  // the effect has pruned the selection. That happens after the filters are set, hence the poll.
  await expect.poll(() => texts('selection-toolbar label')).toEqual(['3 selected']);
  expect(texts('transaction-row')).toHaveLength(3);
});

it('shows the pinned fields that have a value, and rows without the totals strip', async () => {
  const { sale, state } = shop();
  state.Company?.PinnedFieldsArray.push(
    ...['Notes', 'Ext-Rack', 'InsertedBy', 'OutsourcedStoreId'].map((Name) => ({ Type: 'transaction', Name })),
  );
  const fields = { ExtraData: '[{"Key":"Rack","Value":"7"}]', TransactionStatuses: [{ Status: 50, StatusBy: 'sam' }] };
  await render(TransactionsList, { transactions: [sale([line(10)], fields)], showTransactionsSummary: false });

  // Notes and OutsourcedStoreId are pinned as well, but this sale has nothing for them, so neither
  // label appears. The name after `Ext-` is looked up as a key in ExtraData.
  expect(texts('dt, dd')).toEqual(['Rack', '7', 'Inserted by', 'Sam']);
  expect(texts('transactions-summary')).toEqual([]);
});

it('gives a table the columns that its transactions fill', async () => {
  const { sale } = shop();
  const taxed = sale([line(11, { TransactionDetailTaxes: [GST] })], {
    Customer: CUSTOMER,
    PickupDateTime: '2024-03-05',
  });
  // Table mode neither filters nor sorts the loaded sales, so the taxed one stays last, where the
  // check of the amounts looks for it.
  await render(TransactionsList, { transactions: [sale([]), taxed], mode: 'table', customerApp: true });

  // One sale with a pickup date is enough for the Pickup column, and one with tax for Pre-tax and
  // Tax. Booking, Delivery and Due are missing because neither sale fills them.
  expect(texts('th')).toEqual(['#', 'Customer', 'Date', 'Pickup', 'Pre-tax', 'Tax', 'Total', 'Action']);
  expect(texts('tbody tr:last-child .amount')).toEqual(['$10.00', '$1.00', '$11.00']);
});

it('appends pages, and starts again on the first page when the size or the order changes', async () => {
  shop();
  const all = Array.from({ length: 40 }, (_, Id) => ({ Id, TransactionId: `t${Id}` }) as SavedTransaction);
  const query = vi.fn(({ skip, pageSize }: PageRequest) =>
    of({ Transactions: all.slice(skip, skip + pageSize), Count: 40 }),
  );
  const paged = TestBed.runInInjectionContext(() => new PagedTransactions(query));
  const moves: number[] = [];
  // Counts the rows only after the step has settled, since the query's answer is added during it.
  const loadedAfter = async (step: Promise<unknown>) => step.then(() => paged.transactions().length);
  await paged.restart();
  // Subscribed after the first restart, so `moves` records just the jumps that the later steps
  // cause.
  paged.pageSetter.subscribe((index) => moves.push(index));

  expect(await loadedAfter(paged.pageChanged({ pageIndex: 1, pageSize: 10 }))).toBe(20);
  expect(moves).toEqual([]);
  // The new size discards the 20 rows loaded so far: the answer is the first 25, not rows 25 to
  // 39, and the paginator is sent to page 0.
  expect(await loadedAfter(paged.pageChanged({ pageIndex: 1, pageSize: 25 }))).toBe(25);
  expect(await loadedAfter(paged.sortChanged(['Total', true, 25]))).toBe(25);
  expect(moves).toEqual([0, 0]);
  // The second page of 25 finds only 15 more, which makes 40 and completes the list.
  expect(await loadedAfter(paged.pageChanged({ pageIndex: 1, pageSize: 25 }))).toBe(40);

  query.mockClear();
  await paged.sortChanged(['Total', false, 25]);
  expect(query, 'the whole list is there').not.toHaveBeenCalled();
  // The same order for a second time is how the list reports a changed row, so here the rows are
  // queried again although all are loaded.
  await paged.sortChanged(['Total', false, 25]);
  expect(query, 'an action has changed a row').toHaveBeenCalledOnce();
});

it('loads all rows of a list, also when a sale moves them across the pages meanwhile', async () => {
  shop();
  const all = Array.from({ length: 700 }, (_, Id) => ({ Id, TransactionId: `t${Id}` }) as SavedTransaction);
  const asked: number[] = [];
  const paged = TestBed.runInInjectionContext(
    () =>
      new PagedTransactions(({ skip, pageSize }) => {
        // `push` answers the new length, so the third request, the one for row 500 on, finds a
        // sale added in front. All rows have then moved down by one, and row 499 would come a
        // second time.
        if (asked.push(skip) === 3) all.unshift({ Id: 700, TransactionId: 't700' } as SavedTransaction);
        return of(all.length > 701 ? null : { Transactions: all.slice(skip, skip + pageSize), Count: all.length });
      }),
  );
  await paged.restart();

  expect((await paged.loadAll())?.map(({ Id }) => Id)).toEqual(all.map(({ Id }) => Id));
  // The first 0 is the restart. The next two requests belong to the attempt that the new sale
  // spoils, and the last two read the list again from the start.
  expect(asked).toEqual([0, 0, 500, 0, 500]);

  await paged.restart({ clear: true });
  // The list now has 702 sales, for which the query above answers null, so `loadAll` must give
  // null rather than the rows it has.
  all.push({ ...all[0], TransactionId: 't701' });
  expect(await paged.loadAll()).toBeNull();
});

it('loads a whole list although its first page is still on the way, and another till has it read again', async () => {
  shop();
  const all = Array.from({ length: 40 }, (_, Id) => ({ Id, TransactionId: `t${Id}` }) as SavedTransaction);
  const replies: Subject<TransactionsPage>[] = [];
  // The assignment stores the new subject and also returns it, so each request waits until
  // `answer` replies to it.
  const paged = TestBed.runInInjectionContext(
    () => new PagedTransactions(() => (replies[replies.length] = new Subject<TransactionsPage>())),
  );
  const answer = async () => {
    // `splice(0)` empties the list while answering, so what is in `replies` afterwards was asked
    // later.
    for (const reply of replies.splice(0)) reply.next({ Transactions: all, Count: all.length });
    await Promise.resolve();
  };
  void paged.restart();
  const whole = paged.loadAll();
  void paged.refresh();
  await answer();
  await expect.poll(() => replies).toHaveLength(1);
  await answer();
  expect(await whole).toHaveLength(40);

  // The restart overtakes the first `loadAll`, which ends with null. The one asked for after it
  // gets the whole list.
  const overtaken = paged.loadAll();
  void paged.restart();
  const next = paged.loadAll();
  await answer();
  expect(await overtaken).toBeNull();
  expect(await next).toHaveLength(40);
});

it.each([
  ['are there', {}, [5]],
  ['fail', { hasFailed: true }, []],
  ['are not all there', { totalTransactions: 3 }, []],
])(
  'exports the days that were chosen, and not those before them, when they %s',
  async (_, inputs: object, exported) => {
    const { sale } = shop();
    const refusal = vi.spyOn(TestBed.inject(ToastProvider), 'toastError').mockReturnValue(undefined as never);
    const save = vi.spyOn(TestBed.inject(FileExportProvider), 'exportDataToCsv').mockReturnValue();
    // The row on show belongs to the earlier days. Export is clicked while the new ones are
    // loading, so nothing may be saved yet.
    const fixture = await render(TransactionsList, { transactions: [sale([line(10)])], isLoading: true });
    await button('Export').click();
    await page.getByRole('menuitem', { name: 'CSV' }).click();
    expect(save).not.toHaveBeenCalled();

    const loaded = { transactions: [sale([line(10)]), sale([line(20)])], isLoading: false, ...inputs };
    // All inputs are set without a pause between them, so the waiting export sees the failure or
    // the larger total together with the end of loading.
    for (const [name, value] of Object.entries(loaded)) fixture.componentRef.setInput(name, value);
    // Exactly one of the two must happen, a saved file or a toast. In the last case 2 of 3 sales
    // are loaded, so the list is not whole and the export is refused.
    await expect.poll(() => [...save.mock.calls, ...refusal.mock.calls]).toHaveLength(1);
    expect(save.mock.calls.map(([rows]) => rows.length)).toEqual(exported);
  },
);
