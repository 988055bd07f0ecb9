import { Component } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { RouterLink } from '@angular/router';
import { EmptyState } from '@shared/empty-state/empty-state';

@Component({
  selector: 'not-found',
  imports: [EmptyState, MatButton, RouterLink],
  host: { class: 'page', role: 'main' },
  template: `
    <empty-state icon="search_off" heading="Page not found">
      <a matButton="filled" routerLink="/">Go to the start</a>
    </empty-state>
  `,
})
export class NotFound {}
