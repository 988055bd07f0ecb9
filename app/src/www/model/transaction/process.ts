import { ModelBase } from '@core/storage/model-base';

/** Work done on one unit of a line; `Id` is the unit's number. */
export class Process extends ModelBase {
  override Controller = 'Processes';
  ProcessId?: string;
  PercentageProcessed = 0;
  ProcessLabelId?: string | null;
  ProcessedByUserId?: string;
  Notes?: string;
  DateTimeProcessed?: string;

  updateFrom(source: object): void {
    this.copyFrom(source);
  }
}
