/*
 * Edits one text message template on top of the shared template editor. It adds what only text
 * messages need: a sender id where the store's country allows one, a credit count and a line with
 * a reply link. The body is changed in place on the message being edited.
 */
import { Component, inject } from '@angular/core';
import { TemplateType } from '@core/configuration/template-type';
import { Utilities } from '@core/utilities/utilities';
import type { TextMessageTemplate } from '@model/templates/text-message-template';
import { withReplyLink } from '@shared/entry-form/reply-link';
import { TemplateTypeToNamePipe } from '@shared/pipes/template-type-to-name-pipe';
import { usesSenderId } from '@www/messaging/text-messages/text-recipients';
import { TagMenu } from '../common/tag-menu';
import { EDITOR_PARTS, TemplateEditor } from '../common/template-editor';
import type { TemplateSwitch } from '../common/template-switches';
import { RecipientPicker } from '../widgets/recipient-picker';
import { TextMessageTemplateSettingsService } from './text-message-template-settings-service';

const { Transaction, Customer, Register, CustomerTransactionsList, BulkInvoice, EmployeeSchedule } = TemplateType;

@Component({
  selector: 'textMessage-details',
  imports: [EDITOR_PARTS, RecipientPicker, TagMenu, TemplateTypeToNamePipe],
  templateUrl: './text-message-details.html',
})
export class TextMessageDetails extends TemplateEditor<TextMessageTemplate> {
  protected readonly templates = inject(TextMessageTemplateSettingsService);
  /**
   * Worked out once, when the editor is created; a later change of the store's country is not
   * picked up by an open editor.
   */
  protected readonly hasSenderId = usesSenderId(this.state.Store?.CountryCode);
  /**
   * From 3 to 11 characters, with no white space and no apostrophe. "MyShop" passes, while "My
   * Shop" fails on the space and "Al" is too short.
   */
  protected readonly senderPattern = /^[^\s']{3,11}$/;
  protected readonly TemplateType = TemplateType;
  protected readonly types = [Transaction, Customer, Register, CustomerTransactionsList, BulkInvoice, EmployeeSchedule];
  /**
   * Only `Transaction` offers a switch; for the other types the row is hidden.
   */
  protected readonly switches: TemplateSwitch<TextMessageTemplate>[] = [
    { field: 'Booking', label: 'Booking/allocation info', types: [Transaction] },
  ];

  /**
   * Counted afresh from the body on each call, so it keeps up with edits made in place.
   */
  protected getCredits(message: TextMessageTemplate): number {
    return Utilities.getMessageLength(message.Template);
  }

  /**
   * Swaps the whole body for the one that `withReplyLink` returns; nothing is saved until the user
   * saves the template.
   */
  protected addReplyLinkLine(message: TextMessageTemplate): void {
    message.Template = withReplyLink(message.Template);
  }

  protected override usedTwice(noun: string, name: string | undefined): string {
    return name ? `${noun} "${name}"used more than once.` : super.usedTwice(noun, name);
  }
}
