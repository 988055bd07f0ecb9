/*
 * Tells the visitor that the page was not found and links to the start; it holds no logic.
 */
import { Component } from '@angular/core';
import { KIT } from '@shared/kit';

@Component({
  selector: 'not-found',
  imports: [KIT],
  host: { class: 'page', role: 'main' },
  template: `
    <empty-state icon="search_off" heading="Page not found">
      <a matButton="filled" routerLink="/">Go to the start</a>
    </empty-state>
  `,
})
export class NotFound {}
