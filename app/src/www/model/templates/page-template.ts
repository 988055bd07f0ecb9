/*
 * Models a page template with an optional header and footer. Its attributes, categories and
 * `Config` exist as JSON text and in parsed form, which `rebuild` matches after copying a source.
 */
import { TemplateType } from '@core/configuration/template-type';
import { parseRecord, twinList } from '../json-twins';
import { Utilities } from '@core/utilities/utilities';
import { isHtmlTemplate } from '../tags/fill-tags';
import { Template, TemplateConfig } from './template';

/** A public page, or the attachment of an e-mail. */
export class PageTemplate extends Template {
  override Controller = 'PageTemplates';
  override Type = TemplateType.Transaction;
  declare PageTemplateId: string;
  Header?: string | null;
  Footer?: string | null;
  Price = true;
  Customer?: boolean;
  ConfigJson?: string;
  Config = new TemplateConfig();
  PageAttributes: string[] = [];
  PageCategories: string[] = [];

  get isHtml(): boolean {
    return isHtmlTemplate(this.Template ?? '');
  }

  /**
   * `rebuild` reads the source's `ConfigJson`, not its `Config` object, so a change to the object
   * carries over to another template only once it is written here.
   */
  override writeTexts(): void {
    this.ConfigJson = Utilities.stringify(this.Config);
  }

  protected override rebuild(source: Partial<PageTemplate>): void {
    const heldCategories = this.holds(this.PageCategories);
    this.copyFrom(source);

    // An empty list in the source still counts as given; without a list there, the text is used.
    [this.Attributes, this.PageAttributes] = twinList(!!source.PageAttributes, this.Attributes, this.PageAttributes);
    [this.Categories, this.PageCategories] = twinList(heldCategories, this.Categories, this.PageCategories);
    this.Config = Object.assign(new TemplateConfig(), parseRecord(source.ConfigJson));
  }
}
