/*
 * Supplies the unit menu with the wording and the rules for processing. What counts is the
 * progress of each unit, so partly processed units are offered again.
 */
import { Component, output } from '@angular/core';
import { KIT } from '@shared/kit';
import type { UnitSelection } from '../actions/work-recorder';
import { UnitMenu, type UnitWork } from './unit-menu';

/** Chooses the units of a line that were worked on. */
@Component({ selector: 'transaction-detail-menu', imports: [KIT], templateUrl: './unit-menu.html' })
export class TransactionDetailMenu extends UnitMenu {
  readonly onProcess = output<UnitSelection[]>();

  /**
   * Must follow the output it refers to, which would otherwise still be undefined here.
   */
  protected readonly chosen = this.onProcess;
  protected readonly work: UnitWork = {
    verb: 'Process',
    icon: 'done_all',
    entry: 'Mark done!',
    finishedEntry: 'All done!',
    logText: 'Processing items: ',
    isTracked: (line) => !!line.Item.ProgressTracking,
    isFinished: (line) => line.AveragePercentProcessed === 100,
    // A unit at 60 percent is still open, and one that has reached 100 is left out.
    isOpen: (line, unit) => line.GetTotalProcessed(unit) < 100,
    nameOf: ({ Item }, unit) => {
      // The values tell variants apart, as in "Shirt # 2 / Blue / Large". Without attributes the
      // name ends after the number.
      const values = Item.ItemAttributes?.map(({ Value }) => Value).join(' / ');
      return `${Item.Name} # ${unit}${values ? ` / ${values}` : ''}`;
    },
  };
}
