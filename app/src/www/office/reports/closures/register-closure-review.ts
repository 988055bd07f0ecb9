/*
 * Reads the closure and its register once, while the dialog is being built, so whoever opens it
 * must set the state first.
 */
import { Component, inject } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { StateProvider } from '@core/state/state-provider';
import { KIT } from '@shared/kit';
import { ClosureRows } from '@www/counter/closing/closure-rows/closure-rows';

/** Shows the state's `currentRegisterClosure`, and changes nothing. */
@Component({
  selector: 'register-closure-review',
  imports: [ClosureRows, KIT],
  templateUrl: './register-closure-review.html',
})
export class RegisterClosureReview {
  readonly #state = inject(StateProvider);

  protected readonly dialog = inject(MatDialogRef);
  protected readonly closure = this.#state.currentRegisterClosure;
  /**
   * Initialized after `closure`, which the search reads. It stays undefined when the current store
   * has no register with that id.
   */
  protected readonly register = this.#state.Store?.Registers.find(
    ({ RegisterId }) => RegisterId === this.closure?.RegisterId,
  );
}
