/*
 * Turns a scanned item label into work on one unit of one order line. The label is parsed, the
 * orders with its number are fetched and opened, and those without the labelled unit are dropped;
 * if several remain, the cashier chooses. A dialog then asks whether to process the unit, hand it
 * over or open the transaction. Processing records the work, saves it, updates the history's list
 * and runs the follow-up actions, in that order.
 */
import { inject, Injectable } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { unitsOf } from '@model/transaction/progress';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { EventActions, FIRES } from '@www/counter/saved-transaction/actions/event-actions';
import { Refusals } from '@www/counter/saved-transaction/actions/refusals';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { unitSelection, WorkRecorder } from '@www/counter/saved-transaction/actions/work-recorder';
import { UnitCollector } from '@www/counter/saved-transaction/lines/unit-collector';
import { TransactionHistoryService } from '@www/counter/saved-transaction/queries/transaction-history-service';
import { TransactionDialogs } from '@www/counter/saved-transaction/transaction-dialogs';
import { WorkDialogs } from '@www/counter/saved-transaction/work-dialogs/work-dialogs';
import { lineMark } from '@www/print/labels/line-mark';
import { firstValueFrom } from 'rxjs';
import { OrderChoice } from '../order-choice';
import { type ItemLabelBarcode, parseItemLabel } from './item-label';
import { LabelChoice, ProcessOrCollection } from './process-or-collection';

/**
 * Positions on labels count only these lines, so an index into all the order's lines would be off
 * as soon as a grouped line comes earlier.
 */
const ungrouped = (sale: Transaction) => sale.TransactionDetails.filter(({ IsGrouped }) => !IsGrouped);

/** Nothing without the unit: it would count as collected in place of a real one. */
function lineOf(sale: Transaction, { position, unit, mark }: ItemLabelBarcode): TransactionDetail | undefined {
  const lines = ungrouped(sale);
  // With a mark, the line at the label's position is tried first and then all lines, so
  // "A12-2/0KX" still finds KX after it has moved from position 0. The slice is simply empty when
  // the position is past the end. Without a mark only the position counts.
  const line: TransactionDetail | undefined = mark
    ? [...lines.slice(position, position + 1), ...lines].find((each) => lineMark(each) === mark)
    : lines[position];
  return line && unitsOf(line).includes(unit) ? line : undefined;
}

/** Processes or hands back the one unit that a scanned item label names. */
@Injectable({ providedIn: 'root' })
export class LabelScan {
  readonly #history = inject(TransactionHistoryService);
  readonly #choice = inject(OrderChoice);
  readonly #refusals = inject(Refusals);
  readonly #saved = inject(SavedTransactions);
  readonly #work = inject(WorkRecorder);
  readonly #collector = inject(UnitCollector);
  readonly #actions = inject(EventActions);
  readonly #dialogs = inject(DialogProvider);
  readonly #workDialogs = inject(WorkDialogs);
  readonly #transactionDialogs = inject(TransactionDialogs);
  readonly #toasts = inject(ToastProvider);
  readonly #log = inject(LogProvider);
  readonly #busy = inject(Busy);

  async processOrCollection(text: string): Promise<void> {
    const label = parseItemLabel(text);
    const { unit } = label;
    const sale = await this.#find(label);
    const line = sale && lineOf(sale, label);
    if (!line) return;
    // Taken from the line that was found, as the position on the label may be out of date.
    const position = ungrouped(sale).indexOf(line);
    if (sale.isWithdrawn) return this.#refusals.takenBack(sale);

    this.#log.log(['Chosen transaction: ', sale]);
    this.#log.log(`Transaction detail number: ${position}, Quantity number: ${unit}`);

    const transactions = this.#history.Transactions();
    // Closing the dialog without a choice gives undefined, which matches no case, so nothing
    // happens.
    switch (await this.#ask(sale, line, position, unit)) {
      case LabelChoice.Process:
        return this.#processItem(sale, line, unit);
      case LabelChoice.Collection:
        return this.#collector.collectUnits(sale, [unitSelection(line, unit)], transactions);
      case LabelChoice.OpenTransaction:
        await this.#transactionDialogs.open(sale, { transactions });
    }
  }

  async #find(label: ItemLabelBarcode): Promise<Transaction | undefined> {
    const rows = await this.#busy.during(this.#history.getTransactionByTransactionNumber(label.displayId));
    this.#log.log(['Found transaction: ', rows]);
    if (!Array.isArray(rows)) return undefined;
    // An empty reply is reported here and runs on to the end with no sales. The check of
    // rows.length below keeps it from being reported a second time as a missing item.
    if (rows.length === 0) this.#toasts.toastError('Transaction not found');
    const found = await Promise.all(rows.map((row) => this.#saved.open(row)));
    const sales = found.filter((sale) => lineOf(sale, label));
    if (rows.length && !sales.length) {
      this.#log.log('No item selected');
      this.#toasts.toastError(`This label's item is no longer part of ${label.displayId}.`);
    }
    return this.#choice.among(sales);
  }

  #ask(sale: Transaction, line: TransactionDetail, position: number, unit: number): Promise<LabelChoice | undefined> {
    const name = line.Item?.Name ?? '';
    this.#log.log(`Item to process or collect: ${name}`);
    const dialog = this.#dialogs.openNarrowVarHeight<unknown, LabelChoice>(ProcessOrCollection);
    // Lines count from 0 on the label but from 1 for the user: position 0 and unit 2 show as "1-
    // name #2".
    dialog.componentRef?.setInput('title', `${position + 1}- ${name} #${unit}`);
    dialog.componentRef?.setInput('transactionIds', sale.TransactionIds);
    return firstValueFrom(dialog.afterClosed());
  }

  async #processItem(sale: Transaction, line: TransactionDetail, unit: number): Promise<void> {
    const result = await firstValueFrom(this.#workDialogs.askProcess(), { defaultValue: null });
    if (!result) return;

    // Read before the work is added, because that can make the sale done, and the actions need to
    // know whether it was so already.
    const wasDone = sale.IsDone;
    // A line in a group takes the others along: unit 2 of a line with GroupId 3 processes unit 2
    // of every line with GroupId 3.
    const lines = line.GroupId > 0 ? sale.TransactionDetails.filter(({ GroupId }) => GroupId === line.GroupId) : [line];
    const units = lines.map((member) => unitSelection(member, unit));
    if (!this.#work.addProcesses(sale, result, units)) return;
    // Without a saved result, the success message, the list update and the actions are all
    // skipped.
    const saved = await this.#saved.save(sale, { cloudOnly: true });
    if (!saved) return;

    this.#toasts.toast('Item marked done successfully!');
    this.#saved.applySaved(sale, this.#history.Transactions(), saved);
    // Not awaited, so the scan is finished without waiting for the actions.
    void this.#actions.run(sale, FIRES.labelScanned(sale, { wasDone }));
  }
}
