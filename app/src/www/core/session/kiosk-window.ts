import { inject, Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { LocalKey } from '../databases/local-key';
import { LocalStorageProvider } from '../databases/local-storage-provider';
import { StateProvider } from '../state/state-provider';
import { Utilities } from '../utilities/utilities';

const KIOSK_HERE = 'kioskHere';

/** What a kiosk needs of the store before that is loaded, or once the log-in has ended. */
export interface KioskNote {
  shop?: string;
  /** Who started it. */
  userId?: string;
  exitPin?: string;
}

/**
 * Remembers that customers have been given this window, until the staff take it back. `isWithStaff` is false meanwhile.
 *
 * A window goes by its own mark, so that the till beside a kiosk stays a till. One that has none is what the device was
 * last: the kiosk of a browser that was closed, or lost its power, comes back.
 */
@Injectable({ providedIn: 'root' })
export class KioskWindow {
  readonly #keys = inject(LocalStorageProvider);
  readonly #state = inject(StateProvider);
  #found: Promise<void> | undefined;
  #note: KioskNote | undefined;

  get note(): KioskNote {
    return this.#note ?? {};
  }

  /** Whether this very window was given to them, whatever the device was last. */
  get isMarked(): boolean {
    return !!sessionStorage.getItem(KIOSK_HERE);
  }

  /** To be asked before any page of the staff opens: right after a reload, the state does not know yet. */
  async isWithCustomers(): Promise<boolean> {
    await (this.#found ??= this.#find());
    return !this.#state.isWithStaff;
  }

  give(note: KioskNote): void {
    this.#mark(note);
    this.#keys.setItem(LocalKey.Kiosk, note).subscribe();
  }

  takeBack(): void {
    this.#mark(undefined);
    this.#keys.deleteItem(LocalKey.Kiosk).subscribe();
  }

  async #find(): Promise<void> {
    const own = sessionStorage.getItem(KIOSK_HERE);
    const ofDevice = () => firstValueFrom(this.#keys.getItem<KioskNote>(LocalKey.Kiosk));
    this.#mark((own === null ? await ofDevice() : Utilities.parseJson<KioskNote>(own)) ?? undefined);
  }

  #mark(note: KioskNote | undefined): void {
    this.#note = note;
    this.#state.showHeader = !note;
    sessionStorage.setItem(KIOSK_HERE, note ? JSON.stringify(note) : '');
  }
}
