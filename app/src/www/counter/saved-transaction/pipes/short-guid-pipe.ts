import { Pipe, type PipeTransform } from '@angular/core';
import { Utilities } from '@core/utilities/utilities';

/** The 22-character form of a GUID that public links carry. */
@Pipe({ name: 'shortGuid' })
export class ShortGuidPipe implements PipeTransform {
  transform(value: string): string {
    return Utilities.shortenGuid(value);
  }
}
