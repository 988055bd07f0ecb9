/*
 * Shows a linked document as HTML. A reply from the loads is installed in the shared document,
 * whose view template is then filled; an id that is unknown shows the document's not-found text
 * instead.
 */
import { Component, inject, signal } from '@angular/core';
import { LogProvider } from '@core/log/log-provider';
import { LinkedDocument, type PageReply } from '../linked-document';
import { LinkLoads } from './link-loads';
import { PageFrame } from './page-frame';
import { withoutPayLinks } from './page-pieces';
import { PageText } from './page-text';

@Component({
  selector: 'view-page',
  imports: [PageFrame, PageText],
  template: `
    <page-frame [loads]="loads">
      @if (isVoided()) {
        <p class="banner info">This order has been cancelled. There is nothing to pay.</p>
      }
      @if (html()) {
        <page-text [html]="html()" />
      }
    </page-frame>
  `,
  // By which a template can leave out what a cancelled order does not ask for.
  host: { '[class.voided]': 'isVoided()' },
})
export class ViewPage {
  protected readonly html = signal('');
  protected readonly isVoided = signal(false);
  /**
   * Made in a field initializer because LinkLoads injects its services and ends its stream when
   * this page is destroyed.
   */
  protected readonly loads = new LinkLoads('view');

  readonly #document = inject(LinkedDocument);
  readonly #log = inject(LogProvider);

  constructor() {
    this.loads.replies.subscribe((reply) => {
      try {
        this.html.set(reply === 'unknown' ? this.#document.notFound : this.#render(reply));
      } catch (error) {
        // The text shown before stays, as `html` is set only once the rendering has succeeded.
        this.#log.handleError(error);
      }
    });
  }

  #render(reply: PageReply): string {
    const document = this.#document;
    // Comes first: the voided flag, the bill and the template below are read from what is
    // installed here.
    document.install(reply);
    if (!reply.Templates?.length) return document.withoutTemplates;
    this.isVoided.set(document.isVoided);
    const template = document.template('view');
    const html = template ? document.fill(template) : '';
    // With nothing due, a pay link would only lead on to the receipt.
    return document.isVoided || document.bill().amount <= 0 ? withoutPayLinks(html) : html;
  }
}
