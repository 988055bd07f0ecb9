import { Pipe, type PipeTransform } from '@angular/core';
import { shownFieldValue } from '@core/utilities/stored-days';

/** The value of an extra field, with a date as the store's culture writes it. */
@Pipe({ name: 'extravalue' })
export class ExtraValuePipe implements PipeTransform {
  readonly transform = (value: unknown) => shownFieldValue(value);
}
