/*
 * Models a text message template whose attribute and category ids exist both as JSON text and as
 * lists, matched by `rebuild` after it copies a source.
 */
import { TemplateType } from '@core/configuration/template-type';
import { twinList } from '../json-twins';
import type { RecipientType } from './recipient-type';
import { Template } from './template';

export class TextMessageTemplate extends Template {
  override Controller = 'TextMessageTemplates';
  override Type = TemplateType.Transaction;
  declare TextMessageTemplateId: string;
  RecipientType?: RecipientType;
  Recipient?: string;
  Sender = '';
  TextMessageAttributes: string[] = [];
  TextMessageCategories: string[] = [];

  protected override rebuild(source: object): void {
    // Asked before the copy, which can overwrite both lists. Here the attributes, too, depend on
    // what this template held itself, and not on whether the source brings a list.
    const held = {
      attributes: this.holds(this.TextMessageAttributes),
      categories: this.holds(this.TextMessageCategories),
    };
    this.copyFrom(source);

    [this.Attributes, this.TextMessageAttributes] = twinList(
      held.attributes,
      this.Attributes,
      this.TextMessageAttributes,
    );
    [this.Categories, this.TextMessageCategories] = twinList(
      held.categories,
      this.Categories,
      this.TextMessageCategories,
    );
  }
}
