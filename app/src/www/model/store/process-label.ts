import { Entity } from '../entity';

/** A named step in the processing of a unit. */
export class ProcessLabel extends Entity {
  override Controller = 'ProcessLabels';
  declare ProcessLabelId: string;
  declare Name: string;
  declare Percentage: number;
  PreventMultiUse = false;

  protected override rebuild(source: Partial<ProcessLabel>): void {
    this.copyFrom(source);
    // The back-end gives these rows no number, and a save updates only a row that has one.
    if (source.ProcessLabelId) this.Id = 1;
  }
}
