import { Component, inject, signal } from '@angular/core';
import { of } from 'rxjs';
import { LinkedDocument } from '../linked-document';
import { LinkLoads } from './link-loads';
import { PageFrame } from './page-frame';
import { PageText } from './page-text';

/** What the window's history remembers of a receipt, whose address does not name its document. */
const receiptState = () => (history.state ?? {}) as { receiptOf?: string };

/** Shows what the payment page has left in the state, and loads it again after a reload; opened directly, nothing. */
@Component({
  selector: 'receipt-page',
  imports: [PageFrame, PageText],
  template: `
    <page-frame [loads]="loads">
      @if (html()) {
        <page-text [html]="html()" />
      }
    </page-frame>
  `,
})
export class ReceiptPage {
  readonly #document = inject(LinkedDocument);
  protected readonly html = signal('');
  protected readonly loads = new LinkLoads('payment', of(this.#document.id ? '' : (receiptState().receiptOf ?? '')));

  constructor() {
    this.#show();
    this.loads.replies.subscribe((reply) => {
      if (reply === 'unknown') return;
      this.#document.install(reply);
      this.#show();
    });
  }

  #show(): void {
    const { id: receiptOf } = this.#document;
    if (!receiptOf) return;
    history.replaceState({ ...receiptState(), receiptOf }, '');
    const template = this.#document.template('receipt');
    this.html.set(template ? this.#document.fill(template) : '');
  }
}
