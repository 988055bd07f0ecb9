import { Component, input, ViewEncapsulation } from '@angular/core';
import { SafeHtmlPipe } from '@shared/html/safe-html-pipe';

/** What the store has written for its kiosk. Its links and forms lead nowhere: they would be a way out. */
@Component({
  selector: 'store-html',
  imports: [SafeHtmlPipe],
  template: '<div [innerHTML]="html() | safeHtml"></div>',
  styles: `
    store-html {
      display: block;
      max-inline-size: 100%;
      overflow-wrap: anywhere;

      h1 {
        font: var(--mat-sys-display-small);
      }

      img {
        max-inline-size: 100%;
        block-size: auto;
      }

      > div > * + * {
        margin-block-start: var(--space-3);
      }
    }
  `,
  encapsulation: ViewEncapsulation.None,
  host: { '(click)': 'stay($event)', '(auxclick)': 'stay($event)', '(submit)': '$event.preventDefault()' },
})
export class StoreHtml {
  readonly html = input.required<string | undefined>();

  protected stay(tap: Event): void {
    if (tap.target instanceof Element && tap.target.closest('a, area')) tap.preventDefault();
  }
}
