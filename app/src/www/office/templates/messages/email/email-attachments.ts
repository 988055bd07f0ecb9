/*
 * Edits the two optional attachments of an email directly on the object passed in. Each has an
 * on/off signal that starts from what the email holds. Turning one off clears its fields, while
 * turning it on writes nothing to the email. The pages offered for the PDF are the store's page
 * templates of the email's current type.
 */
import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { TemplateType } from '@core/configuration/template-type';
import { StateProvider } from '@core/state/state-provider';
import type { EmailTemplate } from '@model/templates/email-template';
import { KIT } from '@shared/kit';
import { JOIN_ENCLOSING_FORM } from '@shared/records/enclosing-form';

/** The PDF and the calendar event that go with an e-mail. */
@Component({
  selector: 'email-attachments',
  imports: [KIT],
  templateUrl: './email-attachments.html',
  viewProviders: [JOIN_ENCLOSING_FORM],
  host: { class: 'stack' },
})
export class EmailAttachments {
  readonly email = input.required<EmailTemplate>();
  readonly type = input.required<TemplateType>();

  readonly #state = inject(StateProvider);
  protected readonly TemplateType = TemplateType;
  /**
   * Starts again from the email whenever another one is passed in, but can also be set by hand. A
   * plain computed could not stay on while `AttachmentFileName` is still empty.
   */
  protected readonly addAttachment = linkedSignal(() => !!this.email().AttachmentFileName);
  protected readonly addCalendarAttachment = linkedSignal(() => !!this.email().AttachmentOptions.CalendarEvent.Event);
  /**
   * Undefined while there is no store, so readers must allow for that.
   */
  protected readonly pages = computed(() =>
    this.#state.Store?.PageTemplates.filter(({ Type }) => Type === this.type()),
  );

  /** After a change of type the old page cannot be filled, so it counts as none and a choice is asked for. */
  protected get chosenPageId(): string | undefined {
    // A getter reads the id afresh each time. It is an ordinary field, so a computed would not
    // notice when it is changed in place.
    const { AttachmentTemplateId } = this.email();
    return this.pages()?.find((page) => page.PageTemplateId === AttachmentTemplateId)?.PageTemplateId;
  }

  protected addRemovePDFAttachment(isOn: boolean): void {
    this.addAttachment.set(isOn);
    // The file name and the page go together: a leftover file name would switch the attachment on
    // again the next time this email is passed in.
    if (!isOn) Object.assign(this.email(), { AttachmentFileName: '', AttachmentTemplateId: null });
  }

  protected addRemoveCalendarAttachment(isOn: boolean): void {
    this.addCalendarAttachment.set(isOn);
    // An empty object, not null, because the signal above reads `.Event` through it.
    if (!isOn) this.email().AttachmentOptions.CalendarEvent = {};
  }
}
