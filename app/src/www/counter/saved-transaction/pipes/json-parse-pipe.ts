import { inject, Pipe, type PipeTransform } from '@angular/core';
import { LogProvider } from '@core/log/log-provider';
import { Utilities } from '@core/utilities/utilities';

/** A stored JSON text as an object, or one property of it. Unreadable text is reported and shows as nothing. */
@Pipe({ name: 'jsonparse' })
export class JsonParsePipe implements PipeTransform {
  readonly #log = inject(LogProvider);

  transform(text: string | null | undefined): object | null;
  transform(text: string | null | undefined, key: string): unknown;
  transform(text: string | null | undefined, key?: string): unknown {
    try {
      const parsed = Utilities.parseJson<Record<string, unknown>>(text);
      return key ? parsed?.[key] : parsed;
    } catch (error) {
      this.#log.handleError(error);
      return null;
    }
  }
}
