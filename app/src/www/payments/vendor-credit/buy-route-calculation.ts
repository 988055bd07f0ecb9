/*
 * Offers packages of route calculations; it supplies the category and the wording, and
 * PackageOffer does the rest.
 */
import { Component } from '@angular/core';
import { OFFER_PARTS, PackageOffer } from './package-offer';

@Component({ selector: 'buy-route-calculation', imports: [OFFER_PARTS], templateUrl: './package-offer.html' })
export class BuyRouteCalculation extends PackageOffer {
  protected readonly credit = { category: 'Route', title: 'Buy route calculation package', icon: 'route' };
}
