import { Component, inject, signal } from '@angular/core';
import { LogProvider } from '@core/log/log-provider';
import { LinkedDocument, type PageReply } from '../linked-document';
import { linkLoads } from './link-loads';
import { PageFrame } from './page-frame';
import { PageText } from './page-text';

@Component({
  selector: 'view-page',
  imports: [PageFrame, PageText],
  template: `
    <page-frame>
      @if (html()) {
        <page-text [html]="html()" />
      }
    </page-frame>
  `,
})
export class ViewPage {
  protected readonly html = signal('');

  readonly #document = inject(LinkedDocument);
  readonly #log = inject(LogProvider);

  constructor() {
    linkLoads('view').subscribe((reply) => {
      try {
        this.html.set(reply ? this.#render(reply) : this.#document.notFound);
      } catch (error) {
        this.#log.handleError(error);
      }
    });
  }

  #render(reply: PageReply): string {
    const document = this.#document;
    document.install(reply);
    if (!reply.Templates?.length) return document.withoutTemplates;
    const template = document.template('view');
    return template ? document.fill(template) : '';
  }
}
