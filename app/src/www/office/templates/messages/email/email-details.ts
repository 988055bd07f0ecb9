/*
 * Edits one email template on top of the shared template editor. It supplies the service that
 * holds the email list, the types and check boxes to offer, and the email's own checks. When an
 * email is shown, the base does its part first and then the text or HTML editor is picked from the
 * email. Faults particular to emails are looked for before the shared ones.
 */
import { Component, inject, signal } from '@angular/core';
import { TemplateType } from '@core/configuration/template-type';
import { Utilities } from '@core/utilities/utilities';
import type { EmailTemplate } from '@model/templates/email-template';
import { RecipientType } from '@model/templates/recipient-type';
import { HtmlEditor } from '@shared/html-editor/html-editor';
import { TemplateTypeToNamePipe } from '@shared/pipes/template-type-to-name-pipe';
import { TagMenu } from '../common/tag-menu';
import { EDITOR_PARTS, type Filters, TemplateEditor } from '../common/template-editor';
import { TYPES_WITH_AMOUNTS, TYPES_WITH_LINES } from '../common/template-rules';
import type { TemplateSwitch } from '../common/template-switches';
import { RecipientPicker } from '../widgets/recipient-picker';
import { EmailAttachments } from './email-attachments';
import { EmailTemplateSettingsService } from './email-template-settings-service';

@Component({
  selector: 'email-details',
  imports: [EDITOR_PARTS, EmailAttachments, HtmlEditor, RecipientPicker, TagMenu, TemplateTypeToNamePipe],
  templateUrl: './email-details.html',
  styles: 'mat-button-toggle-group { align-self: flex-start; }',
})
export class EmailDetails extends TemplateEditor<EmailTemplate> {
  /**
   * The same instance that the list page hands to its frame, so both work on one selection and one
   * pair of save events.
   */
  protected readonly templates = inject(EmailTemplateSettingsService);
  /** Which editor shows the body. Switching converts nothing. */
  protected readonly emailType = signal<'text' | 'html'>('text');
  /**
   * The types an email can be given. `ItemLabels` also lists lines but is not offered here.
   */
  protected readonly types = [
    TemplateType.Transaction,
    TemplateType.Customer,
    TemplateType.Register,
    TemplateType.StoreCredit,
    TemplateType.TransactionsList,
    TemplateType.CustomerTransactionsList,
    TemplateType.BulkInvoice,
    TemplateType.EmployeeSchedule,
  ];
  /**
   * The type decides which of these appear. `Transaction` gets prices, currency sign and booking;
   * `CustomerTransactionsList` gets all four; `Customer` gets only the currency sign;
   * `EmployeeSchedule` gets none, which hides the whole row.
   */
  protected readonly switches: TemplateSwitch<EmailTemplate>[] = [
    { field: 'Price', label: 'Show prices', types: TYPES_WITH_LINES },
    { field: 'AutoAddCurrency', label: 'Add currency sign for prices', types: TYPES_WITH_AMOUNTS },
    {
      field: 'Customer',
      label: 'Include customer info for each transaction',
      types: [TemplateType.TransactionsList, TemplateType.CustomerTransactionsList, TemplateType.BulkInvoice],
    },
    {
      field: 'Booking',
      label: 'Booking/allocation info',
      types: [TemplateType.Transaction, TemplateType.TransactionsList, TemplateType.CustomerTransactionsList],
    },
  ];

  /**
   * Sets the editor again for each email shown, otherwise the choice made for the previous one
   * would carry over.
   */
  protected override show(email: EmailTemplate): void {
    super.show(email);
    this.emailType.set(email.isHtml ? 'html' : 'text');
  }

  /**
   * Only the body is put to the check.
   */
  protected override isSafe(email: EmailTemplate): boolean {
    return Utilities.isSafe(email.Template);
  }

  /** The addresses are checked as they are typed, and only valid ones count. */
  protected override faultOf(email: EmailTemplate, filters: Filters): string | undefined {
    // An empty `Recipient` matters only for the `Custom` type; with any other recipient type the
    // email goes straight on to the shared checks.
    const isForNobody = email.RecipientType === RecipientType.Custom && !email.Recipient;
    return isForNobody ? 'Please enter a valid recipient email.' : super.faultOf(email, filters);
  }
}
