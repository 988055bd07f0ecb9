/*
 * Edits one channel's verification within the identification rules: a tick and a template id. The
 * id is written into the host's rules, while the tick lives in a signal and is mirrored in the
 * draft's `provenFields`. The draft reads that set on saving, to warn of a tick that has no
 * template.
 */
import { ChangeDetectionStrategy, Component, inject, input, type OnInit, signal } from '@angular/core';
import { TemplateType } from '@core/configuration/template-type';
import type { EntryField } from '@model/kiosk/entry-field';
import type { KioskIdentification } from '@model/kiosk/kiosk-settings';
import { KIT } from '@shared/kit';
import { EmailTemplateIdToNamePipe, TextMessageTemplateIdToNamePipe } from '@shared/pipes/lookup-pipes';
import { EmailMenu } from '@shared/template-menus/email-menu';
import { TextMessageMenu } from '@shared/template-menus/text-message-menu';
import { KioskDraft } from '../kiosk-draft';

/** Whether a code is sent by one channel, and with which template. */
@Component({
  selector: 'verification-settings',
  imports: [EmailMenu, EmailTemplateIdToNamePipe, KIT, TextMessageMenu, TextMessageTemplateIdToNamePipe],
  templateUrl: './verification-settings.html',
  host: { class: 'stack tight' },
  // The matching boxes empty the template too.
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class VerificationSettings implements OnInit {
  readonly rules = input.required<KioskIdentification>();
  readonly channel = input.required<'phone' | 'email'>();

  protected readonly TemplateType = TemplateType;
  protected readonly isTicked = signal(false);
  readonly #draft = inject(KioskDraft);

  protected get templateId(): string {
    // The channel completes the property name: 'phone' reads `phoneVerificationTemplateId`.
    return this.rules()[`${this.channel()}VerificationTemplateId`];
  }

  ngOnInit(): void {
    // Required inputs cannot be read before this hook. A tick without a template leaves no mark in
    // the rules, so only the draft's set can restore it when the tab is opened again.
    this.#setTicked(!!this.templateId || this.#draft.provenFields.has(this.#field));
  }

  protected tick(isTicked: boolean): void {
    this.#setTicked(isTicked);
    // Both directions empty the template: a new tick starts without one, and an unticked channel
    // must not keep one.
    this.choose('');
  }

  /** A custom text message has no id. */
  protected choose(templateId = ''): void {
    this.rules()[`${this.channel()}VerificationTemplateId`] = templateId;
  }

  get #field(): EntryField {
    return this.rules()[`${this.channel()}Field`];
  }

  /**
   * The set holds the entry field object itself, so a copy of that field would not count as
   * ticked.
   */
  #setTicked(isTicked: boolean): void {
    this.isTicked.set(isTicked);
    if (isTicked) this.#draft.provenFields.add(this.#field);
    else this.#draft.provenFields.delete(this.#field);
  }
}
