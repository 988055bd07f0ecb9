import { ExtraFieldTarget } from '@core/utilities/field-lists';
import { NameValue } from '@core/utilities/name-value';
import { Entity } from '../entity';
import { parseList } from '../json-twins';

export enum ExtraFieldType {
  Text = 0,
  Select = 1,
  Date = 2,
  DateTime = 3,
}

/** A field that the company adds to its customers or its transactions. */
export class ExtraField extends Entity {
  override Controller = 'ExtraFields';
  declare ExtraFieldId: string;
  declare Name: string;
  Type = ExtraFieldType.Text;
  Target = ExtraFieldTarget.Customer;
  /** For a Select field, the JSON text of `options`. */
  DefaultValue = '';
  IsRequired?: boolean;
  options: string[] = [];

  protected override rebuild(source: object): void {
    this.copyFrom(source);
    if (this.ExtraFieldId) this.Id = 1;
    if (this.Type === ExtraFieldType.Select && this.DefaultValue) this.options = parseList<string>(this.DefaultValue);
  }
}

export function isDateField({ Type }: ExtraField): boolean {
  return Type === ExtraFieldType.Date || Type === ExtraFieldType.DateTime;
}

/** The `ExtraDataArray` of a new record: a slot for each field of the target. Only Text fields start with a value. */
export function extraDataSlots(fields: readonly ExtraField[] | undefined, target: ExtraFieldTarget): NameValue[] {
  return (fields ?? [])
    .filter((field) => field.Target === target)
    .map((field) => {
      const slot = new NameValue({ Key: field.ExtraFieldId, Name: field.Name });
      if (field.Type === ExtraFieldType.Text) slot.Value = field.DefaultValue || '';
      return slot;
    });
}

/** The `ExtraData` text, which stores each value under its field's name. */
export function extraDataText(slots: readonly NameValue[]): string {
  return JSON.stringify(slots.map(({ Name, Value }) => ({ Key: Name, Value })));
}
