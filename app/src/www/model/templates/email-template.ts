/*
 * Models an e-mail template with its attachment settings, parts of which exist both as JSON text
 * and in parsed form. `rebuild` copies a source and then brings the two forms into line, while
 * `writeTexts` renews the text of the attachment options from their object.
 */
import { TemplateType } from '@core/configuration/template-type';
import { parseRecord, twinList } from '../json-twins';
import { Utilities } from '@core/utilities/utilities';
import { isHtmlTemplate } from '../tags/fill-tags';
import type { RecipientType } from './recipient-type';
import { Template, TemplateConfig } from './template';

export interface CalendarEvent {
  /** Which date of the transaction the event takes. */
  Event?: 'Due' | 'Pickup' | 'Delivery' | 'Appointment';
  Summary?: string;
  Location?: string;
  IncludeLocation?: boolean;
  // Filled when the e-mail is sent.
  Uid?: string;
  DtStamp?: string;
  DtStart?: string;
}

export interface PDFParams {
  PrintMediaType?: boolean;
  DisableSmartShrinking?: boolean;
}

export class AttachmentOptions {
  CalendarEvent: CalendarEvent = {};
  PDFParams: PDFParams = {};
}

export class EmailTemplate extends Template {
  override Controller = 'EmailTemplates';
  override Type = TemplateType.Transaction;
  declare EmailTemplateId: string;
  RecipientType?: RecipientType;
  /** The address of a Custom recipient. */
  Recipient?: string;
  Subject = '';
  ReplyToEmail = '';
  ReplyToName = '';
  Price = true;
  Customer?: boolean;
  /** The page template whose filled text is attached. */
  AttachmentTemplateId?: string | null;
  AttachmentFileName?: string;
  AttachmentOptionsJson?: string;
  AttachmentOptions = new AttachmentOptions();
  ConfigJson?: string;
  Config = new TemplateConfig();
  EmailAttributes: string[] = [];
  EmailCategories: string[] = [];

  get isHtml(): boolean {
    return isHtmlTemplate(this.Template ?? '');
  }

  override writeTexts(): void {
    this.AttachmentOptionsJson = Utilities.stringify(this.AttachmentOptions);
  }

  /** The source's parsed attributes win over their text, but only categories that this template held itself. */
  protected override rebuild(source: Partial<EmailTemplate>): void {
    // Has to be asked before `copyFrom`, which can overwrite the list; the answer decides below
    // which form of the categories wins.
    const heldCategories = this.holds(this.EmailCategories);
    this.copyFrom(source);

    // The source is asked because this template's own list starts as an empty array, which is
    // truthy and would always count as given. For the same reason an empty list in the source wins
    // over the text.
    [this.Attributes, this.EmailAttributes] = twinList(!!source.EmailAttributes, this.Attributes, this.EmailAttributes);
    [this.Categories, this.EmailCategories] = twinList(heldCategories, this.Categories, this.EmailCategories);
    // The text is laid over fresh defaults, so a text with only `ShowStoreName` leaves `GroupBy`
    // at "No grouping". `Object.assign` ignores null and undefined, which then leaves the plain
    // defaults.
    this.Config = Object.assign(new TemplateConfig(), parseRecord(source.ConfigJson));
    // The merge is shallow: a `CalendarEvent` in the text replaces the whole default object, and
    // without one the empty object stays.
    this.AttachmentOptions = Object.assign(new AttachmentOptions(), parseRecord(source.AttachmentOptionsJson));
  }
}
