/*
 * Runs a dialog in two steps: a code is requested for the visitor, then the typed code is checked
 * together with `url`. Both calls go to SignupService through #whileBusy, which holds `isBusy`
 * while one is under way. The dialog closes with true only after a right code; a problem is shown
 * as a toast and leaves it open for another try.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { ToastProvider } from '@core/dialogs/toast-provider';
import type { VisitorInfo } from '@core/visitor/visitor-info';
import { KIT } from '@shared/kit';
import { firstValueFrom, type Observable } from 'rxjs';
import { SignupService } from '../signup-service';
import { phoneWordsFor } from './phone-words';

/** Confirms a mobile number with a texted code, and closes with true when it is right. */
@Component({
  selector: 'textmessage-identification',
  imports: [KIT],
  templateUrl: './text-message-identification.html',
  host: { class: 'dialog' },
})
export class TextMessageIdentification {
  /** The number as it is shown. */
  readonly mobileCell = input.required<string>();
  /** The id of the set-up link. */
  readonly url = input.required<string>();
  readonly visitorInfo = input.required<VisitorInfo>();

  readonly #signupService = inject(SignupService);
  readonly #toasts = inject(ToastProvider);
  protected readonly dialog = inject<MatDialogRef<unknown, boolean>>(MatDialogRef);

  protected readonly isBusy = signal(false);
  protected readonly codeSent = signal(false);
  protected readonly haveCode = signal(false);
  protected readonly code = signal('');
  protected readonly phone = computed(() => phoneWordsFor(this.visitorInfo()).noun);

  protected async sendCode(): Promise<void> {
    this.codeSent.set(true);
    await this.#whileBusy(this.#signupService.sendCode(this.visitorInfo()));
  }

  protected async confirmCode(): Promise<void> {
    const problem = await this.#whileBusy(this.#signupService.confirmCode(this.url(), this.code()));
    // confirmCode gives an empty string for a right code, so any text here is the message to show.
    if (problem) this.#toasts.toastError(problem);
    else this.dialog.close(true);
  }

  /**
   * firstValueFrom subscribes to the call and takes its first value. The `finally` clears the flag
   * after a failure too; otherwise it would stay set.
   */
  #whileBusy<T>(call: Observable<T>): Promise<T> {
    this.isBusy.set(true);
    return firstValueFrom(call).finally(() => this.isBusy.set(false));
  }
}
