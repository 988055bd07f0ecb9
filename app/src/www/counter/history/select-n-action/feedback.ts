import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { ActionChoices } from './action-choices';

/** The person who scans looks at the labels, not the screen, so every outcome has a sound. */
@Injectable()
export class Feedback {
  readonly #choices = inject(ActionChoices);
  readonly #toasts = inject(ToastProvider);
  readonly #sounds = {
    found: new Audio('assets/sounds/Loaded.wav'),
    actioned: new Audio('assets/sounds/Actioned.wav'),
    error: new Audio('assets/sounds/Error.wav'),
  };

  play(name: 'found' | 'actioned' | 'error'): void {
    if (!this.#choices.current().playFeedbackSounds) return;
    const sound = this.#sounds[name];
    sound.currentTime = 0;
    // A device without sound is no reason to stop.
    sound.play().catch(() => undefined);
  }

  refuse(message: string, duration?: number): void {
    this.#toasts.toastError(message, '', duration);
    this.play('error');
  }
}
