/*
 * Offers the kiosk's menu page and the store's saved pages, and emits the choice as a string:
 * 'menu' for the former, the page's id for the latter. The list is read from the app's state, not
 * from the draft.
 */
import { Component, inject, output, viewChild } from '@angular/core';
import { MatMenu } from '@angular/material/menu';
import { StateProvider } from '@core/state/state-provider';
import { KIT } from '@shared/kit';

/** Picks where a "goto" leads. A new page is offered once the settings are saved. */
@Component({
  selector: 'page-menu',
  imports: [KIT],
  template: `
    <mat-menu>
      <button mat-menu-item (click)="onAction.emit('menu')">Kiosk menu page</button>
      @for (page of state.Store?.KioskSettings?.pages; track page.pageId) {
        <button mat-menu-item (click)="onAction.emit(page.pageId)">{{ page.name }}</button>
      }
    </mat-menu>
  `,
})
export class PageMenu {
  readonly onAction = output<string>();
  readonly menu = viewChild.required(MatMenu);

  protected readonly state = inject(StateProvider);
}
