import { inject, Injectable } from '@angular/core';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { followBookedLines, keepInTurn } from '@model/transaction/appointment';
import { groupOf, withoutLine } from '@model/transaction/line-groups';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { saveLocally } from '../current-sale';
import { LineDialogs } from './line-dialogs';

/** What the cashier can do to a line of the current sale. Dialogs get a copy, and each edit is saved locally. */
@Injectable({ providedIn: 'root' })
export class LineEditing {
  readonly #dialogs = inject(LineDialogs);
  readonly #factory = inject(ModelFactory);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);

  /** The group follows, add-ons included. */
  async setQuantity(line: TransactionDetail): Promise<void> {
    const picked = Number(await this.#dialogs.pickQuantity(this.#copyToEdit(line, 'Editing transaction quantity:')));
    if (!picked || !line.isEditable) return;
    this.#change(({ TransactionDetails }) => {
      for (const member of countedAs(TransactionDetails, line)) {
        if (line.Item.SoldBy) member.measure(picked);
        else member.Quantity = picked;
      }
    });
  }

  /** The group follows the edited quantity, but for its add-ons. */
  async showDetail(line: TransactionDetail): Promise<void> {
    const edited = await this.#dialogs.edit(this.#copyToEdit(line, 'Editing transaction detail:'));
    if (!edited) return;
    this.#change((sale) => {
      line.updateFrom(edited);
      // Somebody may have moved its booking, and with it the whole appointment.
      followBookedLines(sale);
      this.#updateTurnaround(line);
      if (line.Item.IsAddOn || line.Item.SoldBy) return;
      for (const member of countedAs(sale.TransactionDetails, line)) {
        if (!member.Item.IsAddOn) member.Quantity = line.Quantity;
      }
    });
  }

  removeItem(line: TransactionDetail): void {
    this.#change((sale) => (sale.TransactionDetails = withoutLine(sale.TransactionDetails, line)));
  }

  /** Takes a line out of its group. When it was the head, the next line takes its place. */
  removeTransactionDetail(line: TransactionDetail): void {
    this.#change((sale) => {
      sale.TransactionDetails = withoutLine(sale.TransactionDetails, line);
      if (line.IsGrouped || !line.GroupId) return;
      const heir = groupOf(sale.TransactionDetails, line).find((member) => !member.Item.IsAddOn);
      if (heir) heir.IsGrouped = false;
    });
  }

  removeGroup(head: TransactionDetail): void {
    this.#change((sale) => {
      const group = groupOf(sale.TransactionDetails, head);
      sale.TransactionDetails = sale.TransactionDetails.filter((line) => !group.includes(line));
    });
  }

  #updateTurnaround(line: TransactionDetail): void {
    line.followPrice();
    this.#log.log(`New turnaround time minutes: ${line.TurnaroundTimeMinutes}`);
    this.#log.log('Updated transaction detail: ');
    this.#log.log(line);
  }

  #copyToEdit(line: TransactionDetail, logText: string): TransactionDetail {
    this.#log.log([logText, line]);
    return filled(this.#factory.createTransactionDetail(), line);
  }

  #change(edit: (sale: Transaction) => unknown): void {
    const sale = this.#state.currentTransaction;
    if (!sale) return;
    const hadWork = sale.TransactionDetails.some(({ Processes, Collections }) => Processes.length + Collections.length);
    try {
      keepInTurn(sale, () => edit(sale));
    } catch (error) {
      this.#log.handleError(error);
    }
    // Without its last worked-on line, it would be taken for a list row, and keep the progress of what has gone.
    if (hadWork) {
      sale.refreshAverageProcessed(true);
      sale.refreshTotalCollected(true);
    }
    saveLocally(sale);
  }
}

/** Those of the line's group that go by the same measure: 6 kg of washing are not 6 stains, and 2 coats not 2 kg. */
function countedAs(lines: readonly TransactionDetail[], line: TransactionDetail): TransactionDetail[] {
  return groupOf(lines, line).filter((member) => (member.Item.SoldBy || 0) === (line.Item.SoldBy || 0));
}
