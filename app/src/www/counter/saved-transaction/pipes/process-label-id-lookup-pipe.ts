/*
 * Finds a process label of the current store by its id, and gives undefined without a store or a
 * match. The pipe is pure, so a template looks again when the id changes, not when the labels do.
 */
import { inject, Injectable, Pipe, type PipeTransform } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { ProcessLabel } from '@model/store/process-label';

@Injectable({ providedIn: 'root' })
@Pipe({ name: 'processlabelidlookup' })
export class ProcessLabelIdLookupPipe implements PipeTransform {
  readonly #state = inject(StateProvider);

  transform(id: string | null | undefined): ProcessLabel | undefined {
    return this.#state.Store?.ProcessLabels.find(({ ProcessLabelId }) => ProcessLabelId === id);
  }
}
