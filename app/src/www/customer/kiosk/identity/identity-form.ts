/*
 * Builds the phone and e-mail boxes of a search screen, reads back what is typed in them, and can
 * have the customer prove it with codes. The store's rules decide which boxes are shown, while
 * both exist in `boxes` either way. `refuse` sets messages and focus together. `verify` opens the
 * Verification sheet, puts it and a longer idle limit into the shared KioskService, and resolves
 * once the sheet is gone.
 */
import { inject, Injector, signal } from '@angular/core';
import { MatBottomSheet } from '@angular/material/bottom-sheet';
import { StateProvider } from '@core/state/state-provider';
import type { Contact } from '@model/contact/contact';
import type { EntryField } from '@model/kiosk/entry-field';
import type { KioskIdentification } from '@model/kiosk/kiosk-settings';
import { ModelFactory } from '@model/model-factory';
import { firstValueFrom } from 'rxjs';
import { boxLike, focusOnly } from '../entry/entry-boxes';
import { KioskService } from '../kiosk-service';
import type { Channel, Typed } from './matching';
import { Verification, type VerificationRequest, type VerificationResult } from './verification';

const CODE_ARRIVES_WITHIN_MS = 60_000;

/** The phone and e-mail boxes of a search screen, its messages, and the codes that prove what was typed. */
export class IdentityForm {
  readonly #factory = inject(ModelFactory);
  readonly #injector = inject(Injector);
  readonly #kiosk = inject(KioskService);
  readonly #sheets = inject(MatBottomSheet);
  readonly #state = inject(StateProvider);

  readonly errorMessages = signal<string[]>([]);
  readonly boxes: Record<Channel, EntryField>;
  /** Those that the store asks for. */
  readonly shown: EntryField[];

  /** `others` are the screen's further boxes, which share the one focus. */
  constructor(
    readonly rules: KioskIdentification,
    private readonly others: EntryField[] = [],
  ) {
    // The destructuring relies on the order of the array: phone first, then e-mail.
    const [phone, email] = [rules.phoneField, rules.emailField].map((field) => boxLike(this.#factory, field));
    this.boxes = { phone, email };
    // With both rules on, the phone box comes first. With neither, the list is empty, and only
    // `others` can take the focus.
    this.shown = [...(rules.matchByPhone ? [phone] : []), ...(rules.matchByEmail ? [email] : [])];
    this.focus(others.at(0) ?? this.shown.at(0));
  }

  /**
   * A box without text counts as an empty string, so callers never meet undefined there. The
   * country is read anew on each call.
   */
  get typed(): Typed {
    const { phone, email } = this.boxes;
    return { phone: phone.text ?? '', email: email.text ?? '', countryCode: this.#state.Store?.CountryCode };
  }

  get needsCodes(): boolean {
    return !!(this.rules.phoneVerificationTemplateId || this.rules.emailVerificationTemplateId);
  }

  focus(box: EntryField | undefined): void {
    focusOnly(box, [...this.others, ...this.shown]);
  }

  /**
   * Replaces the earlier messages instead of adding to them, so a call without messages clears the
   * list.
   */
  refuse(box: EntryField | undefined, ...messages: string[]): void {
    this.errorMessages.set(messages);
    this.focus(box);
  }

  /** "true", or the channel that the customer gave up on. Nothing when the sheet was closed from outside. */
  async verify(contact: Contact): Promise<VerificationResult | undefined> {
    if (!this.needsCodes) return 'true';
    const sheet = this.#sheets.open<Verification, VerificationRequest, VerificationResult>(Verification, {
      data: { contact, templates: this.rules },
      injector: this.#injector,
      ariaLabel: 'Verification',
      disableClose: true,
      maxHeight: '100dvh',
    });
    // Kept in the service so that `forgetCustomer` can dismiss the sheet from outside. That
    // dismissal carries no result, and `verify` then gives undefined.
    this.#kiosk.verificationComponent = sheet;
    this.#waitForCode(CODE_ARRIVES_WITHIN_MS);
    // Without the default, a stream that ends with no value would make `firstValueFrom` reject.
    const result = await firstValueFrom(sheet.afterDismissed(), { defaultValue: undefined });
    this.#waitForCode(0);
    return result;
  }

  /**
   * Sets an absolute time on the clock of `performance.now()`: called with 60000 when the clock
   * says 5000, it gives 65000. Called with 0, it ends the extension at once.
   */
  #waitForCode(ms: number): void {
    this.#kiosk.idle.busyUntil = performance.now() + ms;
    this.#kiosk.restartIdleTime();
  }
}
