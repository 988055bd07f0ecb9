/*
 * Renders the store's page template with its tags filled in from the current contact, or
 * instructions for making one where there is no template. The text is a computed over the template
 * and the shared state, and goes to page-text as HTML.
 */
import { Component, computed, inject, input } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { Encoders } from '@model/tags/encoders';
import { PageText } from '@www/customer/pay-links/pages/page-text';

/** The store's own home page, or else how to make one. */
@Component({
  selector: 'welcome-card',
  imports: [PageText],
  template: `
    @if (template() !== undefined) {
      <page-text [html]="html()" />
    } @else {
      @if (state.Store?.HeadingLogoUrl; as logo) {
        <img alt="Logo" height="60" [src]="logo" />
      }
      <h2>Welcome to {{ state.Company?.Name }} web/mobile app</h2>
      <p class="muted">
        You can use this app on your website using iframe or as a mobile app on iPhone, iPad and Android device.
      </p>
      <p>This page can be fully customized for your store. Follow steps below to customize this page:</p>
      <ol>
        <li>Create a new page template of type "Customer" under "Settings -> Page templates".</li>
        <li>Select it as the home page template under "Settings -> Customer app".</li>
        <li>Save your changes.</li>
      </ol>
    }
  `,
  styles: `
    img {
      align-self: start;
      max-inline-size: 100%;
      object-fit: contain;
    }
    ol {
      margin: 0;
    }
  `,
  host: { class: 'card' },
})
export class WelcomeCard {
  /**
   * Just undefined brings up the instructions: a template with no text in it still counts as one
   * and is rendered.
   */
  readonly template = input<string>();

  /**
   * Read by the fallback too, for the logo and the company's name, both of which may be absent.
   */
  protected readonly state = inject(StateProvider);
  /** Record values are escaped even where the template is plain text. */
  protected readonly html = computed(
    () =>
      this.state.currentContact?.replaceTags(this.template(), { autoAddCurrency: true, encoder: Encoders.html }) ?? '',
  );
}
