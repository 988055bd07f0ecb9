/*
 * Finds the open units of a line when the menu opens, and emits those the user picks. Subclasses
 * supply the rules and wording in one object and their own output under a shared name, so the
 * steps here serve any kind of work. The units found on opening are kept for the choice that
 * follows, so the menu has to be opened before a choice is made.
 */
import { Directive, inject, input, type OutputEmitterRef } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { unitsOf } from '@model/transaction/progress';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { Selector } from '@shared/selection/selector';
import { type UnitSelection, unitSelection } from '../actions/work-recorder';

/** One kind of work that is recorded unit by unit. */
export interface UnitWork {
  verb: string;
  icon: string;
  entry: string;
  finishedEntry: string;
  logText: string;
  isTracked(line: TransactionDetail): boolean;
  isFinished(line: TransactionDetail): boolean;
  /**
   * Decides which units are offered; it is asked once for each unit when the menu opens.
   */
  isOpen(line: TransactionDetail, unit: number): boolean;
  nameOf(line: TransactionDetail, unit: number): string;
}

/** Lets the user choose among the units of a line that are still open. A last unit needs no choosing. */
@Directive()
export abstract class UnitMenu {
  readonly currentTransactionDetail = input.required<TransactionDetail>();

  /**
   * Set by the subclass only after the fields of this class are initialised, so neither this nor
   * the output below may be read in a field initialiser here.
   */
  protected abstract readonly work: UnitWork;
  protected abstract readonly chosen: OutputEmitterRef<UnitSelection[]>;
  protected readonly state = inject(StateProvider);
  protected readonly unitsOf = unitsOf;
  readonly #dialogs = inject(DialogProvider);
  readonly #log = inject(LogProvider);
  /**
   * Empty until the menu has been opened, and replaced on each opening.
   */
  #openUnits: UnitSelection[] = [];

  protected menuOpened(): void {
    this.#log.log('Updating the menu...');
    const line = this.currentTransactionDetail();
    // Worked out anew each time, since units may have been recorded since the last opening. If
    // unit 2 of 3 is no longer open, units 1 and 3 remain.
    this.#openUnits = unitsOf(line)
      .filter((unit) => this.work.isOpen(line, unit))
      .map((unit) => unitSelection(line, unit, this.work.nameOf(line, unit)));
  }

  protected choose(): void {
    const units = this.#openUnits;
    this.#log.log([this.work.logText, units]);
    // The dialog would normally mark the units as selected, so a single unit is marked here before
    // it is emitted.
    if (units.length === 1) return this.chosen.emit(units.map((unit) => Object.assign(unit, { Selected: true })));

    const dialog = this.#dialogs.openFullScreenNarrow<Selector, UnitSelection[]>(Selector);
    dialog.componentInstance.title.set(`${this.work.verb} ${this.currentTransactionDetail().Item.Name}`);
    dialog.componentInstance.Items.set(units);
    // A dismissed dialog gives no list and an empty choice has length 0; in both cases nothing is
    // emitted.
    dialog.afterClosed().subscribe((ticked) => ticked?.length && this.chosen.emit(ticked));
  }
}
