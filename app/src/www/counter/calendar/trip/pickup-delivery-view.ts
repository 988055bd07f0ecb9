/*
 * Shows one stop of a route and lets the driver send messages about its order, mark it done or
 * mark it collected. The stop comes in either as a transaction with a side, from which the trip is
 * derived, or as a bare address. The transaction is brought up to date when the view opens and
 * again before each message, so that what is sent doesn't rest on the state at planning time.
 * Finishing the work closes the dialogs; sending a message leaves them open.
 */
import { TitleCasePipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, inject, input, type OnInit } from '@angular/core';
import { TemplateType } from '@core/configuration/template-type';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import type { AddressFields } from '@model/contact/address';
import { UserIdToDisplayNamePipe } from '@model/pipes/user-id-to-display-name-pipe';
import type { EmailTemplate } from '@model/templates/email-template';
import type { HttpRequestTemplate } from '@model/templates/http-request-template';
import type { TextMessageTemplate } from '@model/templates/text-message-template';
import type { Transaction } from '@model/transaction/transaction';
import { NavigationLink } from '@shared/address/navigation-link';
import { KIT } from '@shared/kit';
import { EmailMenu } from '@shared/template-menus/email-menu';
import { HttpRequestMenu } from '@shared/template-menus/http-request-menu';
import { TextMessageMenu } from '@shared/template-menus/text-message-menu';
import { SavedTransactions } from '@www/counter/saved-transaction/actions/saved-transactions';
import { EmailServiceProvider } from '@www/messaging/email/email-service-provider';
import { HttpRequestServiceProvider } from '@www/messaging/http-requests/http-request-service-provider';
import { TextMessageServiceProvider } from '@www/messaging/text-messages/text-message-service-provider';
import { CardDialog } from '../card-dialog';
import { IconAction } from '../icon-action';
import { TripPlace } from './trip-place';
import { type Side, tripOf } from './trip-side';

/** A stop on the map, with what a driver does on the spot. The start and the return have only an address. */
@Component({
  selector: 'pickup-delivery-view',
  imports: [
    EmailMenu,
    HttpRequestMenu,
    IconAction,
    KIT,
    NavigationLink,
    TextMessageMenu,
    TitleCasePipe,
    TripPlace,
    UserIdToDisplayNamePipe,
  ],
  templateUrl: './pickup-delivery-view.html',
  host: { class: 'dialog' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PickupDeliveryView extends CardDialog<Transaction> implements OnInit {
  /**
   * The inputs are optional because a stop may be no more than an address. A transaction counts
   * only together with an event type, since the side decides which of its two addresses is meant.
   */
  readonly transaction = input<Transaction>();
  readonly eventType = input<Side>();
  readonly address = input<AddressFields>();

  readonly #dialogs = inject(DialogProvider);
  readonly #emails = inject(EmailServiceProvider);
  readonly #requests = inject(HttpRequestServiceProvider);
  readonly #saved = inject(SavedTransactions);
  readonly #texts = inject(TextMessageServiceProvider);
  readonly #toasts = inject(ToastProvider);

  protected readonly transactionTemplates = [TemplateType.Transaction];
  /**
   * Undefined when the transaction or the side is missing. The trip is read from what watch
   * returns and not from the input itself.
   */
  protected readonly trip = computed(() => {
    const [transaction, side] = [this.transaction(), this.eventType()];
    return transaction && side && tripOf(this.#saved.watch(transaction), side);
  });
  /**
   * The trip's own address goes first. The address input is used when there is no trip, and also
   * when the transaction has no address on that side.
   */
  protected readonly place = computed(() => this.trip()?.address ?? this.address());

  /** The route was planned hours ago, and the shop may have moved or voided the order since. */
  ngOnInit(): void {
    const transaction = this.transaction();
    // Not awaited, so the view opens at once with what is known.
    if (transaction) void this.#saved.bringUpToDate(transaction);
  }

  protected async emailTransaction(transaction: Transaction, template: EmailTemplate): Promise<void> {
    // Must be awaited: the mail is made from this transaction, and sending it earlier could tell
    // the customer an old time. If the update throws, nothing is sent.
    await this.#saved.bringUpToDate(transaction);
    // The subscription starts the sending; the method doesn't wait for its end.
    this.#emails.emailTransaction(transaction, template).subscribe();
  }

  protected async textMessageTransaction(transaction: Transaction, template: TextMessageTemplate): Promise<void> {
    // The same order as for the mail: first the update, then the text message.
    await this.#saved.bringUpToDate(transaction);
    this.#texts.textMessageTransaction(transaction, template).subscribe();
  }

  protected async sendHttpRequestTransaction(transaction: Transaction, template: HttpRequestTemplate): Promise<void> {
    await this.#saved.bringUpToDate(transaction);
    // Unlike the mail and the text message, this call takes the id of the template and not the
    // template.
    void this.#requests.sendTransactionHttpRequest(transaction, template.HttpRequestTemplateId);
  }

  protected async markDone(transaction: Transaction): Promise<void> {
    // When the work isn't done, for whatever reason, the dialogs stay open and no toast appears.
    if (!(await this.work.markAllDone(transaction))) return;
    // Closes every open dialog and not only this one, so the driver doesn't come back to whatever
    // lay beneath it.
    this.#dialogs.closeAll();
    this.#toasts.toast('Transaction processed');
  }

  /**
   * Closing and the toast depend on different things. A result with a transaction closes the
   * dialog, but the toast comes only if it was collected as well. Without a transaction the view
   * stays as it is.
   */
  protected override async markCollected(transaction: Transaction): Promise<void> {
    const result = await this.work.markCollected(transaction);
    if (result.transaction) this.dialog.close(transaction);
    if (result.transaction && result.collected) this.#toasts.toast('Transaction marked collected');
  }
}
