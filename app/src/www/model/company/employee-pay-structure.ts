/*
 * Holds a named set of pay rules under an id of its own, and copies one set onto another.
 */
import { newGuid } from '@core/utilities/guid';
import type { StoredDay } from '@core/utilities/stored-days';

export interface PayStructureRule {
  RuleType: 'Specific date' | 'Day of week' | 'Daily overtime' | 'Weekly overtime';
  /** Per cent. */
  Rate: number;
  DayOfWeek?: number;
  Date?: StoredDay;
  /** Hours. */
  DailyOverTime?: number;
  /** Hours. */
  WeeklyOverTime?: number;
}

export class EmployeePayStructure {
  Id = newGuid();
  Name = '';
  Description = '';
  Rules: PayStructureRule[] = [];

  /**
   * Gives the structure a new id as well, because the id is copied from the fresh object too.
   */
  init(): void {
    this.copyFrom(new EmployeePayStructure());
  }

  /**
   * The list is new but its rule objects are shared, so changing a rule in place shows in both
   * structures. A missing list becomes an empty one.
   */
  copyFrom(source: EmployeePayStructure): void {
    this.Id = source.Id;
    this.Name = source.Name;
    this.Description = source.Description;
    this.Rules = [...(source.Rules ?? [])];
  }
}
