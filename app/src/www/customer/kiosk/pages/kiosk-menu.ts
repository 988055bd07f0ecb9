/*
 * Offers check-in and collection, each only where the settings enable it. Creating the menu clears
 * the last customer out of the shared KioskService. A press then notes the chosen operation there
 * and opens the search screen that goes with it.
 */
import { Component, inject } from '@angular/core';
import { KioskService } from '../kiosk-service';
import { LargeButton } from './large-button';
import { StoreHtml } from './store-html';

/** Where every customer starts. */
@Component({
  selector: 'kiosk-menu',
  imports: [LargeButton, StoreHtml],
  template: `
    @let settings = kioskService.settings;
    <store-html [html]="settings.menuPageContent" />
    <div class="row">
      @if (settings.enableCheckIn) {
        <large-button icon="exit_to_app" [text]="settings.checkInButtonLabel" (onClick)="checkInClicked()" />
      }
      @if (settings.enableCollection) {
        <large-button icon="logout" [text]="settings.collectionButtonLabel" (onClick)="collectionClicked()" />
      }
    </div>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      gap: var(--space-7);
      margin-block: auto;
    }

    store-html {
      font: var(--mat-sys-title-large);
    }

    .row {
      justify-content: center;
      gap: min(var(--space-7), 5vw);
    }
  `,
})
export class KioskMenu {
  protected readonly kioskService = inject(KioskService);

  constructor() {
    // Done on creation, so it happens whichever way the menu was reached. It also dismisses a
    // verification sheet that is still open.
    this.kioskService.forgetCustomer();
  }

  protected checkInClicked(): void {
    this.kioskService.currentOperation = 'Check-In';
    this.kioskService.goTo('customersearch');
  }

  /**
   * `forgetCustomer` leaves `currentOperation` as it was, so both buttons must set their own
   * before they navigate.
   */
  protected collectionClicked(): void {
    this.kioskService.currentOperation = 'Collection';
    this.kioskService.goTo('transactionsearch');
  }
}
