import { afterNextRender, Component, inject, input, output, signal } from '@angular/core';
import { MatDialog, MatDialogState } from '@angular/material/dialog';
import { StateProvider } from '@core/state/state-provider';
import { latinDigits } from '@core/utilities/typed-numbers';
import { TranslatePipe } from '@ngx-translate/core';
import { KIT } from '@shared/kit';
import { CounterExit } from '../counter-exit';
import { fetchCounterAhead } from '../fetch-ahead';

function isTextField(target: EventTarget | null): target is HTMLElement {
  return target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;
}

@Component({
  selector: 'pin-pad',
  imports: [KIT, TranslatePipe],
  templateUrl: './pin-pad.html',
  styleUrl: './pin-pad.scss',
  host: { '(document:keydown)': 'keyPressed($event)' },
})
export class PinPadComponent {
  readonly notice = input('');
  /** The last PIN is being checked. What is typed meanwhile stays. */
  readonly isChecking = input(false);
  readonly pinEntered = output<string>();

  readonly #dialogs = inject(MatDialog);
  protected readonly exit = inject(CounterExit);
  protected readonly state = inject(StateProvider);

  protected readonly digits = [...'123456789'];
  protected readonly pin = signal('');

  constructor() {
    afterNextRender(fetchCounterAhead);
    // The help panel stays open over a lock, and a PIN must not be typed into its search or its ticket.
    const { activeElement } = document;
    if (isTextField(activeElement)) activeElement.blur();
  }

  protected numberClick(digit: string): void {
    this.pin.update((pin) => pin + digit);
  }

  protected deleteLast(): void {
    this.pin.update((pin) => pin.slice(0, -1));
  }

  protected okClicked(): void {
    if (this.isChecking()) return;
    this.pinEntered.emit(this.pin());
    this.pin.set('');
  }

  protected keyPressed(event: KeyboardEvent): void {
    // One that is just closing has been answered, and the PIN begins.
    const isAsked = this.#dialogs.openDialogs.some((dialog) => dialog.getState() === MatDialogState.OPEN);
    if (isAsked || isTextField(event.target)) return;
    if (event.key === 'Enter') {
      // Otherwise it would also press the button that has the focus.
      event.preventDefault();
      this.okClicked();
    } else if (event.key === 'Backspace') this.deleteLast();
    else if (/^\p{Nd}$/u.test(event.key)) this.numberClick(latinDigits(event.key));
  }
}
