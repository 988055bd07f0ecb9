/*
 * Edits one page template: its body, an optional header and footer, and what is displayed on it.
 * It builds on the shared template editor and keeps a few signals beside the page for the
 * controls. Those signals are filled from the page each time one is shown, and the handlers then
 * change signal and page together, since neither follows the other by itself.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { TemplateType } from '@core/configuration/template-type';
import { Utilities } from '@core/utilities/utilities';
import type { PageTemplate } from '@model/templates/page-template';
import { HtmlEditor } from '@shared/html-editor/html-editor';
import { EDITOR_PARTS, TemplateEditor } from '../common/template-editor';
import { TYPES_WITH_LINES } from '../common/template-rules';
import type { TemplateSwitch } from '../common/template-switches';
import { PageTemplateSettingsService } from './page-template-settings-service';

const { Transaction, Customer, Register, BulkInvoice } = TemplateType;

@Component({
  selector: 'page-details',
  imports: [EDITOR_PARTS, HtmlEditor],
  templateUrl: './page-details.html',
})
export class PageDetails extends TemplateEditor<PageTemplate> {
  protected readonly templates = inject(PageTemplateSettingsService);
  protected readonly hasHeader = signal(false);
  protected readonly hasFooter = signal(false);
  protected readonly displayed = signal<string[]>([]);
  /**
   * Every tag of the current template but the logo; the header and footer tags below build on this
   * list.
   */
  protected readonly contentTags = computed(() => this.tagNames().filter((name) => name !== 'Logo'));
  /** The back-end's PDF maker fills the page numbers. */
  protected readonly marginTags = computed(() => ['Page', 'ToPage', ...this.contentTags()]);
  protected readonly TemplateType = TemplateType;
  protected readonly types = [Transaction, Customer, Register, BulkInvoice];
  /**
   * Both price switches depend on the type having lines, so `Customer` and `Register` pages offer
   * no switches at all, `BulkInvoice` offers the first two and `Transaction` all three.
   */
  protected readonly switches: TemplateSwitch<PageTemplate>[] = [
    { field: 'Price', label: 'Price', types: TYPES_WITH_LINES },
    { field: 'AutoAddCurrency', label: 'Add currency sign for prices', types: TYPES_WITH_LINES },
    { field: 'Booking', label: 'Booking/allocation info', types: [Transaction] },
  ];

  /**
   * Whether a header or footer is on is not stored as such; it is worked out from whether there is
   * content. One that was turned on but left empty is therefore off when the page is shown again.
   */
  protected override show(page: PageTemplate): void {
    super.show(page);
    this.hasHeader.set(!!page.Header);
    this.hasFooter.set(!!page.Footer);
    // Turns two separate flags into the one list of chosen values that `displayChanged` takes
    // apart again. The strings must be the same in both places.
    this.displayed.set([...(page.Customer ? ['customer'] : []), ...(page.Config.ShowStoreName ? ['store'] : [])]);
  }

  /**
   * The list is the full new choice, not a difference: with `['store']`, `Customer` becomes false
   * and `ShowStoreName` true.
   */
  protected displayChanged(page: PageTemplate, chosen: string[]): void {
    this.displayed.set(chosen);
    page.Customer = chosen.includes('customer');
    page.Config.ShowStoreName = chosen.includes('store');
  }

  protected toggleHeader(page: PageTemplate, isOn: boolean): void {
    this.hasHeader.set(isOn);
    // Cleared in both directions: turning it off drops the content, and turning it on starts with
    // an empty header. Only the signal tells the two apart.
    page.Header = null;
  }

  protected toggleFooter(page: PageTemplate, isOn: boolean): void {
    this.hasFooter.set(isOn);
    page.Footer = null;
  }

  /**
   * All three pieces of HTML must pass, and the first that fails settles it. `Header` and `Footer`
   * may be null here, as the toggles leave them so.
   */
  protected override isSafe({ Template, Header, Footer }: PageTemplate): boolean {
    return [Template, Header, Footer].every((html) => Utilities.isSafe(html));
  }
}
