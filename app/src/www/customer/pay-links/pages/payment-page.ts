import { Component, inject, signal } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { StateProvider } from '@core/state/state-provider';
import type { PaymentMethod } from '@model/payment-method/payment-method';
import { PaymentGuard } from '@www/payments/charging/payment-guard';
import { type Bill, OnlineCard } from '@www/payments/online-card/online-card';
import { LinkedDocument, type PageReply } from '../linked-document';
import { LinkLoads } from './link-loads';
import { PageFrame } from './page-frame';
import { cutAtProcessorTag, onlyText } from './page-pieces';
import { PageText } from './page-text';

interface CardEntry extends Bill {
  method: PaymentMethod;
  /** While this stays the same, so does the card entry, with what was typed. */
  key: string;
}

@Component({
  selector: 'payment-page',
  imports: [OnlineCard, PageFrame, PageText],
  templateUrl: './payment-page.html',
})
export class PaymentPage {
  protected readonly state = inject(StateProvider);
  protected readonly loads = new LinkLoads('payment');
  protected readonly pieces = signal(onlyText(''));
  /** One or none: a list, so that a new key makes a new entry. */
  protected readonly entries = signal<CardEntry[]>([]);
  /** The store has no method for paying online, so a card would go nowhere. */
  protected readonly takesNoCards = signal(false);

  readonly #document = inject(LinkedDocument);
  readonly #guard = inject(PaymentGuard);
  readonly #route = inject(ActivatedRoute).snapshot;
  readonly #router = inject(Router);

  constructor() {
    this.loads.replies.subscribe((reply) => this.#show(reply));
  }

  /** Not while a card is under way or charged: a new entry would miss its answer, and offer to pay again. */
  reload(): boolean {
    if (this.#guard.isInFlight) return false;
    this.loads.reload();
    return true;
  }

  protected paymentSucceeded({ method }: CardEntry, processorRef: string): void {
    this.#document.showAsPaid(method, processorRef);
    this.#leaveFor('receipt');
  }

  #show(reply: PageReply | 'unknown'): void {
    const document = this.#document;
    // A cancelled order says so on its own page.
    if (reply === 'unknown') return this.#leaveFor(this.#route.paramMap.get(`${document.path}Id`) ?? '');
    document.install(reply);
    const bill = document.bill();
    if (bill.amount <= 0) return this.#leaveFor('receipt');

    const template = document.template('payment');
    const pieces = template
      ? cutAtProcessorTag(template.Template, (text) => document.fill(template, text))
      : onlyText('');
    const method = this.state.Store?.PaymentMethods.find(({ EcommerceRegisterId }) => EcommerceRegisterId);
    const key = [bill.paymentReference, bill.amount, method?.PaymentMethodId, method?.StripeUserId].join();
    this.pieces.set(pieces);
    this.entries.set(pieces.hasCardEntry && method ? [{ ...bill, method, key }] : []);
    this.takesNoCards.set(pieces.hasCardEntry && !method);
    document.listener.setupRealtimeListenner(reply.Company.CompanyId.toUpperCase());
  }

  /** Going back to this page would only lead here again. */
  #leaveFor(page: string): void {
    void this.#router.navigate(['/', this.#document.path, page], { replaceUrl: true });
  }
}
