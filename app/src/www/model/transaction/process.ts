import { Entity } from '../entity';

/** Work done on one unit of a line; `Id` is the unit's number. */
export class Process extends Entity {
  override Controller = 'Processes';
  ProcessId?: string;
  PercentageProcessed = 0;
  ProcessLabelId?: string | null;
  ProcessedByUserId?: string;
  Notes?: string;
  DateTimeProcessed?: string;
}
