/*
 * Gives each invoice route a component that only wraps a page shared with other linked documents.
 */
import { Component } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { LinkArea } from '../pages/link-area';
import { PaymentPage } from '../pages/payment-page';
import { ReceiptPage } from '../pages/receipt-page';
import { ViewPage } from '../pages/view-page';

/**
 * Holds the outlet in which the child routes appear. All its behaviour is inherited from LinkArea.
 */
@Component({ selector: 'invoice-ext', imports: [RouterOutlet], template: '<router-outlet />' })
export class InvoiceExt extends LinkArea {}

@Component({ selector: 'invoice-public-page', imports: [ViewPage], template: '<view-page />' })
export class InvoicePublicPage {}

@Component({ selector: 'invoice-payment', imports: [PaymentPage], template: '<payment-page />' })
export class InvoicePayment {}

@Component({ selector: 'invoice-receipt', imports: [ReceiptPage], template: '<receipt-page />' })
export class InvoiceReceipt {}
