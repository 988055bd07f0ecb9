import { Component, inject } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { MatInputModule } from '@angular/material/input';
import { StateProvider } from '@core/state/state-provider';
import { BackToolbar } from '@shared/back-toolbar/back-toolbar';
import { DatePipe } from '@shared/pipes/date-pipe';
import { ClosureRows } from '@www/counter/closing/closure-rows/closure-rows';

/** Shows the state's `currentRegisterClosure`, and changes nothing. */
@Component({
  selector: 'register-closure-review',
  imports: [BackToolbar, ClosureRows, DatePipe, MatInputModule],
  templateUrl: './register-closure-review.html',
})
export class RegisterClosureReview {
  readonly #state = inject(StateProvider);

  protected readonly dialog = inject(MatDialogRef);
  protected readonly closure = this.#state.currentRegisterClosure;
  protected readonly register = this.#state.Store?.Registers.find(
    ({ RegisterId }) => RegisterId === this.closure?.RegisterId,
  );
}
