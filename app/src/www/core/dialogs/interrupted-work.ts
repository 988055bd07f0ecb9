import { inject, Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { LocalKey } from '../databases/local-key';
import { StateProvider } from '../state/state-provider';
import { LeftNotes } from '../storage/left-notes';
import { escapeHtml } from '../utilities/escape-html';
import { DialogProvider } from './dialog-provider';
import { ToastProvider } from './toast-provider';

const UNDER_WAY =
  'A payment or refund is not finished yet in another window of this device. Please see to it there first.';

export interface Warning {
  title: string;
  text: string;
}

/** Work that moves money in several steps leaves a note on the device, which is found if the window dies, or is logged out, halfway. */
@Injectable({ providedIn: 'root' })
export class InterruptedWork {
  readonly #dialogs = inject(DialogProvider);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #notes = new LeftNotes<Warning>(LocalKey.InterruptedWork);

  /** The note is on the disk before the work begins. */
  async during<T>(warning: Warning, work: () => Promise<T>): Promise<T> {
    const note = await this.#notes.leave(warning);
    try {
      return await work();
    } finally {
      // A log-in that ends closes the work's questions unanswered: whoever logs in again must know.
      if (this.#state.Store?.StoreId === note.storeId) await this.#notes.drop(note);
      else this.#notes.letGo(note);
    }
  }

  /** The windows of a device share one log-in. While one of them is in the middle of such work, no other may end it. */
  async refuseToLeave(): Promise<boolean> {
    const isUnderWay = await this.#notes.isUnderWay();
    if (isUnderWay) this.#toasts.toast(UNDER_WAY);
    return isUnderWay;
  }

  /** Each warning stays until it has been acknowledged. */
  async tellLeftovers(): Promise<void> {
    for await (const note of this.#notes.takeOver()) {
      if (!(await firstValueFrom(this.#dialogs.showWarning(note.title, escapeHtml(note.text)))))
        return this.#notes.letGo(note);
      await this.#notes.drop(note);
    }
  }
}
