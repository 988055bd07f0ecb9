import { Component, input } from '@angular/core';
import { SafeHtmlPipe } from '@shared/html/safe-html-pipe';

/** A filled page template, or a piece of one. */
@Component({
  selector: 'page-text',
  imports: [SafeHtmlPipe],
  template: '<div [innerHTML]="html() | safeHtml"></div>',
  styles: `
    @media screen {
      div {
        overflow-x: auto;
      }
    }
  `,
})
export class PageText {
  readonly html = input.required<string>();
}
