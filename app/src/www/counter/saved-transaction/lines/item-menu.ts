/*
 * Supplies the unit menu with the wording and the rules for collecting. The base class finds the
 * open units and lets the user choose; the choice leaves through the output declared here.
 */
import { Component, output } from '@angular/core';
import { KIT } from '@shared/kit';
import type { UnitSelection } from '../actions/work-recorder';
import { UnitMenu, type UnitWork } from './unit-menu';
import { unitState } from './unit-strip';

/** Chooses the units of a line to hand back. */
@Component({ selector: 'item-menu', imports: [KIT], templateUrl: './unit-menu.html' })
export class ItemMenu extends UnitMenu {
  readonly onMarkCollected = output<UnitSelection[]>();

  /**
   * The same emitter under the name the base class uses. It has to stand after the output, because
   * fields are initialised in order.
   */
  protected readonly chosen = this.onMarkCollected;
  protected readonly work: UnitWork = {
    verb: 'Collect',
    icon: 'shopping_basket',
    entry: 'Mark collected',
    finishedEntry: 'All collected',
    logText: 'Marking item collected. List of items: ',
    isTracked: (line) => !!line.CollectionTracking,
    isFinished: (line) => line.FullyCollected,
    // The Id of a collection is compared with the unit number, so a unit is open until a
    // collection carries its number.
    isOpen: (line, unit) => !line.Collections.some(({ Id }) => Id === unit),
    nameOf: (line, unit) => {
      const name = `${line.Item.Name}#${unit}`;
      // Unit 2 of a shirt reads "Shirt#2", and its state of work follows in brackets only if the
      // item's progress is tracked.
      return line.Item.ProgressTracking ? `${name} (${unitState(line, unit).state})` : name;
    },
  };
}
