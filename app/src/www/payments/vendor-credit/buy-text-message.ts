/*
 * Offers text-message packages through PackageOffer, and adds a processor to the query that loads
 * the selling store.
 */
import { Component } from '@angular/core';
import { OFFER_PARTS, PackageOffer } from './package-offer';

@Component({ selector: 'buy-text-message', imports: [OFFER_PARTS], templateUrl: './package-offer.html' })
export class BuyTextMessage extends PackageOffer {
  protected readonly credit = {
    category: 'SMS',
    title: 'Buy SMS package',
    icon: 'sms',
    query: { processor: 'Vendaro' },
  };
}
