import { inject, Pipe, type PipeTransform } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';

/** The id of an extra field that the current register lists; otherwise nothing. */
@Pipe({ name: 'showextradata', pure: false })
export class ShowExtraDataPipe implements PipeTransform {
  readonly #state = inject(StateProvider);

  transform(extraFieldId: string): string | undefined {
    return this.#state.currentRegister?.RegisterExtraFields?.find((id) => id === extraFieldId);
  }
}
