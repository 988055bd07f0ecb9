/*
 * Shows the scanning box and the fate of the transactions scanned. The panel provides no services
 * itself: run, payments and choices come from the component around it, so it reads the same state
 * that the actions write. What the user asks for goes back up through the outputs.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { Transaction } from '@model/transaction/transaction';
import { Finder } from '@shared/finder/finder';
import { KIT } from '@shared/kit';
import { customerLine } from '@www/counter/transaction-list/list/customer-line';
import { TransactionFieldPipe } from '@www/counter/transaction-list/summary/transaction-field-pipe';
import { ActionChoices } from './action-choices';
import { ActionRun } from './action-run';
import { RunPayments } from './run-payments';

/** The box into which numbers are scanned, and what has become of each. */
@Component({
  selector: 'start-panel',
  imports: [Finder, KIT],
  templateUrl: './start-panel.html',
  styles: `
    .list-row {
      position: relative;
      flex-wrap: wrap;
    }
    mat-progress-bar {
      position: absolute;
      inset: auto 0 0;
    }
  `,
  host: { class: 'stack' },
})
export class StartPanel {
  /** Each new value puts the cursor into the box. */
  readonly focusSearchBox = input<unknown>();
  readonly offersSaving = input(false);
  readonly newBatch = output();
  readonly savePreset = output();

  protected readonly state = inject(StateProvider);
  protected readonly run = inject(ActionRun);
  protected readonly payments = inject(RunPayments);
  readonly #choices = inject(ActionChoices);
  readonly #fields = inject(TransactionFieldPipe);

  protected readonly customerLine = customerLine;
  /**
   * Either is enough: the app's own busy state or a run that still has work in hand.
   */
  protected readonly isBusy = computed(() => this.state.IsBusy || this.run.isWorking());
  protected readonly fieldName = computed(() => this.#choices.current().selectedExtraField?.Name);

  /**
   * The prefix marks the name as an extra field for the pipe: a field called Colour is looked up
   * as Ext-Colour.
   */
  protected fieldValue(sale: Transaction): string {
    return this.#fields.transform(sale, `Ext-${this.fieldName()}`);
  }

  /**
   * Builds every mark with its condition and keeps those that apply, in this fixed order. A sale
   * with nothing due that is done but not collected, with no field chosen, gets payment and
   * done_all. A credit is not zero and so does not count as fully paid.
   */
  protected marksOf(sale: Transaction): { icon: string; label: string }[] {
    return [
      { icon: 'payment', label: 'Fully paid', applies: sale.TotalDue === 0 },
      { icon: 'done_all', label: 'All done', applies: sale.IsDone },
      { icon: 'loupe', label: `${this.fieldName()} set`, applies: !!this.fieldName() },
      { icon: 'shopping_basket', label: 'All collected', applies: sale.IsCollectedByCustomer },
    ].filter(({ applies }) => applies);
  }
}
