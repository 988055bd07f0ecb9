/*
 * Runs the bottom sheet in which a customer enters the codes sent to the contact. Shortly after it
 * opens, it sends a code for each channel that has a template and queues the steps, phone before
 * e-mail. The first step in the queue is the current one: a right code removes it, a wrong one
 * only raises `isRefused`. When the queue is empty, the sheet closes with "true".
 */
import { Component, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MAT_BOTTOM_SHEET_DATA, MatBottomSheetRef } from '@angular/material/bottom-sheet';
import type { Contact } from '@model/contact/contact';
import type { EntryField } from '@model/kiosk/entry-field';
import type { KioskIdentification } from '@model/kiosk/kiosk-settings';
import { ModelFactory } from '@model/model-factory';
import { KIT } from '@shared/kit';
import { timer } from 'rxjs';
import { VirtualInput } from '../entry/virtual-input';
import { CountDown } from '../frame/count-down';
import { KioskService } from '../kiosk-service';
import type { Channel } from './matching';
import { VerificationCodes } from './verification-codes';

/**
 * `templates` needs just the two template ids, so the whole KioskIdentification fits, which is
 * what IdentityForm passes.
 */
export interface VerificationRequest {
  contact: Contact;
  templates: Pick<KioskIdentification, `${Channel}VerificationTemplateId`>;
}

/**
 * A channel's name is as truthy as "true", so a caller has to compare with "true" and not merely
 * test for a value.
 */
export type VerificationResult = 'true' | Channel;

/**
 * `code` is what the entry is compared with. The contact cannot serve for that, as its own copy is
 * cleared as soon as the code is sent.
 */
interface Step {
  channel: Channel;
  box: EntryField;
  code: number;
}

/** The keyboard opens once the sheet has come to rest. */
const START_DELAY_MS = 500;

/** Sends a code by each of the store's channels, and asks for them one after the other. */
@Component({
  selector: 'verification',
  imports: [CountDown, KIT, VirtualInput],
  templateUrl: './verification.html',
  styles: `
    :host {
      display: block;
      min-block-size: min(580px, 90dvh);
      padding-block: var(--space-4) var(--keyboard-room, 0);
    }

    // Over the head of the sheet, where it moves and covers nothing that can be tapped.
    count-down {
      position: fixed;
      inset: 0 0 auto;
      padding: var(--space-3) var(--space-4);
      background: var(--mat-sys-surface);
    }

    section {
      align-items: center;
      gap: var(--space-2);
      text-align: center;
    }

    virtual-input {
      margin-block-start: var(--space-3);
    }
  `,
})
export class Verification {
  readonly #codes = inject(VerificationCodes);
  readonly #factory = inject(ModelFactory);
  readonly #request = inject<VerificationRequest>(MAT_BOTTOM_SHEET_DATA);
  protected readonly idle = inject(KioskService).idle;
  protected readonly sheet = inject<MatBottomSheetRef<unknown, VerificationResult>>(MatBottomSheetRef);

  /**
   * `Phone1` steps in only when `textedNumber` is null or undefined.
   */
  protected readonly wording = {
    phone: {
      sent: 'a text message',
      to: this.#request.contact.textedNumber ?? this.#request.contact.Phone1,
      another: 'Use another number',
    },
    email: { sent: 'an email', to: this.#request.contact.Email, another: 'Use another email' },
  };
  /** Those still to be passed. */
  protected readonly steps = signal<Step[]>([]);
  protected readonly isRefused = signal(false);

  /**
   * `takeUntilDestroyed` without an argument needs an injection context, which the constructor
   * provides. A sheet closed within the delay sends nothing.
   */
  constructor() {
    timer(START_DELAY_MS)
      .pipe(takeUntilDestroyed())
      .subscribe(() => {
        // The e-mail is sent first, yet the phone is asked first. A channel without a template
        // adds an empty list, so with e-mail alone there is one step.
        const [email, phone] = [this.#send('email'), this.#send('phone')];
        this.#ask([...phone, ...email]);
      });
  }

  /**
   * The entry is compared as a number. A blank one becomes 0 or NaN, and the codes start at
   * 100000, so it is refused.
   */
  protected verify({ box, code }: Step): void {
    if (Number(box.text) === code) this.#ask(this.steps().slice(1));
    else this.isRefused.set(true);
  }

  /**
   * Asks for the same step with the same code. Nothing is sent again.
   */
  protected tryAgain(): void {
    this.#ask(this.steps());
  }

  #send(channel: Channel): Step[] {
    const templateId = this.#request.templates[`${channel}VerificationTemplateId`];
    if (!templateId) return [];
    const code = this.#codes.send(this.#request.contact, channel, templateId);
    return [{ channel, code, box: this.#factory.createEntryField('integer', 'Code', '', '') }];
  }

  /**
   * Each new state of the queue comes through here, so the refusal of one step never carries over
   * to the next. With two steps, the first right code leaves one to ask, and the second leaves
   * none and closes the sheet.
   */
  #ask(steps: Step[]): void {
    if (!steps.length) return this.sheet.dismiss('true');
    steps[0].box.focused = true;
    this.steps.set(steps);
    this.isRefused.set(false);
  }
}
