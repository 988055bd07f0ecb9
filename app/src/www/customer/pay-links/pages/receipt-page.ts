import { Component, inject } from '@angular/core';
import { LinkedDocument } from '../linked-document';
import { PageFrame } from './page-frame';
import { PageText } from './page-text';

/** Shows what the payment page has left in the state; opened directly, nothing. */
@Component({
  selector: 'receipt-page',
  imports: [PageFrame, PageText],
  template: `
    <page-frame>
      @if (html) {
        <page-text [html]="html" />
      }
    </page-frame>
  `,
})
export class ReceiptPage {
  protected readonly html: string;

  constructor() {
    const document = inject(LinkedDocument);
    const template = document.template('receipt');
    this.html = template ? document.fill(template) : '';
  }
}
