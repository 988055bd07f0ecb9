/*
 * Shows the details of one calendar card in a panel 320px wide. The card, its event type and the
 * texts derived from them come from CardText, whose two required inputs the parent template must
 * bind; the class itself adds only the application's state.
 */
import { Component, inject } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { UserIdToDisplayNamePipe } from '@model/pipes/user-id-to-display-name-pipe';
import { AddressPipe } from '@shared/address/address-pipe';
import { NavigationLink } from '@shared/address/navigation-link';
import { ClickToCall } from '@shared/click-to-call/click-to-call';
import { KIT } from '@shared/kit';
import { TransactionDetailsReview } from '@www/counter/saved-transaction/details-review/transaction-details-review';
import { LineAttributes } from '@www/counter/saved-transaction/lines/line-attributes';
import { CardText } from './card-text';

/** What a card has no room for. */
@Component({
  selector: 'hover-card',
  imports: [
    AddressPipe,
    ClickToCall,
    KIT,
    LineAttributes,
    NavigationLink,
    TransactionDetailsReview,
    UserIdToDisplayNamePipe,
  ],
  templateUrl: './hover-card.html',
  styles: `
    :host {
      inline-size: 320px;
    }
  `,
  host: { class: 'stack tight' },
})
export class HoverCard extends CardText {
  /**
   * Protected is enough for the template to read it. A field initialiser runs during construction,
   * where inject is allowed.
   */
  protected readonly state = inject(StateProvider);
}
