/*
 * Holds the contact page together around the current contact in StateProvider. A contact passed to
 * updateContact goes through the customerChanged subject, which puts it in hand and returns to the
 * first tab. Editing takes another path: it waits for the editor, puts the result in hand, and
 * announces it through contactSelected after the next render. Printing, e-mailing and new sales
 * are passed on to their own services.
 */
import { afterNextRender, Component, computed, inject, Injector, type OnDestroy, signal } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { TemplateType } from '@core/configuration/template-type';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import type { InHand } from '@core/state/in-hand';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import { UtilitiesProvider } from '@core/utilities/utilities-provider';
import type { Contact } from '@model/contact/contact';
import { ContactType } from '@model/contact/contact-type';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { EmailTemplate } from '@model/templates/email-template';
import type { PrintTemplate } from '@model/templates/print-template';
import { Finder } from '@shared/finder/finder';
import { KIT } from '@shared/kit';
import { EmailMenu } from '@shared/template-menus/email-menu';
import { PrintMenu } from '@shared/template-menus/print-menu';
import { CartOpener } from '@www/counter/saved-transaction/cart/cart-opener';
import { EmailServiceProvider } from '@www/messaging/email/email-service-provider';
import { PrintServiceProvider } from '@www/print/print-service-provider';
import { Subject } from 'rxjs';
import { MAY_NOT_EDIT_CONTACT } from '../contact-dialogs';
import { ContactTypeToNamePipe } from '../contact-type-to-name-pipe';
import { editContact } from '../editor/new-edit-contact';
import { ContactLedger } from '../ledgers/contact-ledger';
import { ContactEmails } from '../messages/contact-emails';
import { ContactTextMessages } from '../messages/contact-text-messages';
import { searchableStoreId } from '../searchable-store';
import { ContactSubscriptions } from '../subscribers/contact-subscriptions';
import { ContactTransactions } from '../transactions/contact-transactions';
import { ContactGroupTransactions, ContactReferredTransactions } from '../transactions/related-transactions';
import { ContactHeader } from './contact-header';
import { contactTotals } from './contact-totals';

/** Everything about the current contact, as a dialog or as a routed page. */
@Component({
  selector: 'contact',
  imports: [
    ContactEmails,
    ContactGroupTransactions,
    ContactHeader,
    ContactLedger,
    ContactReferredTransactions,
    ContactSubscriptions,
    ContactTextMessages,
    ContactTransactions,
    ContactTypeToNamePipe,
    EmailMenu,
    Finder,
    KIT,
    PrintMenu,
  ],
  host: { class: 'page' },
  templateUrl: './contact-page.html',
  styleUrl: './contact-page.scss',
})
export class ContactPage implements OnDestroy {
  /**
   * Null when the page is reached by its route, since only a dialog provides the reference.
   */
  protected readonly dialog = inject(MatDialogRef, { optional: true });
  protected readonly state = inject(StateProvider);
  readonly #cart = inject(CartOpener);
  readonly #dialogs = inject(DialogProvider);
  readonly #emails = inject(EmailServiceProvider);
  readonly #factory = inject(ModelFactory);
  readonly #injector = inject(Injector);
  readonly #log = inject(LogProvider);
  readonly #printer = inject(PrintServiceProvider);
  readonly #toasts = inject(ToastProvider);
  readonly #utilities = inject(UtilitiesProvider);

  protected readonly ContactType = ContactType;
  protected readonly templateTypes = [TemplateType.Customer];
  protected readonly selectedIndex = signal(0);
  /**
   * Off while the contact editor is open, and on again once it has closed.
   */
  protected readonly autoReloadTransactions = signal(true);
  protected readonly textsConversationView = signal(false);
  protected readonly customerChanged = new Subject<Contact>();
  /**
   * An unknown view size is not taken for a phone here, whereas the contact card falls back to the
   * smallest size.
   */
  protected readonly isPhone = computed(() => this.state.currentViewSize === ViewSize.XS);
  protected readonly storeId = computed(() => searchableStoreId(this.state));

  /** The figures are those of the last list loaded, so they are shown with the contact's own transactions only. */
  protected readonly totals = computed(() => {
    const { currentContact: contact, currentStoreUser: user } = this.state;
    // Without a contact or a role, or on a tab other than the first, there are no totals.
    if (!contact || !user?.Role || this.selectedIndex() !== 0) return [];
    return contactTotals(contact, user.Role, (amount) => this.#utilities.formatCurrency(amount, true));
  });

  constructor() {
    // Subscribed in the constructor, this handler runs before those of later subscribers, so they
    // are told after the new contact has been offered to the state.
    this.customerChanged.subscribe((contact) => {
      this.#show(contact);
      this.selectedIndex.set(0);
    });
  }

  ngOnDestroy(): void {
    // Completing the subject ends the subscription made in the constructor as well as those of
    // other listeners.
    this.customerChanged.complete();
  }

  protected updateContact(contact: Contact): void {
    this.customerChanged.next(contact);
  }

  protected toggleTextsView(): void {
    this.textsConversationView.update((isConversation) => !isConversation);
  }

  protected async editContact({ ContactId: contactId }: Contact): Promise<void> {
    // A missing user or role counts as having no right to edit.
    if (!this.state.currentStoreUser?.Role?.canEditContact) return void this.#toasts.toast(MAY_NOT_EDIT_CONTACT);
    this.autoReloadTransactions.set(false);
    this.#log.log('Editing the current customer: ');
    // Taken before the editor opens, so that putInHand can be told which state the edited contact
    // is meant to replace.
    const inHand = this.state.inHand();
    const edited = await editContact(this.#dialogs, { contactId });
    this.autoReloadTransactions.set(true);
    // Nothing is announced when the editor gives no contact, or when putInHand answers false for
    // the state noted earlier.
    if (!edited || !this.#show(edited, inHand)) return;

    // Only once it is drawn again does the first tab know that it may reload.
    afterNextRender(() => this.state.contactSelected.next(edited), { injector: this.#injector });
  }

  protected addNewTransaction(contact: Contact): Promise<void> {
    return this.#cart.newSaleFor(contact);
  }

  protected printContact(contact: Contact, template: PrintTemplate): void {
    // The print call is wrapped in a function, so it is atPress that starts it.
    void this.#printer.atPress(() => this.#printer.printContact(contact, template));
  }

  protected emailContact(contact: Contact, template: EmailTemplate): void {
    // A template with its own recipient can be sent even if the contact has no address; otherwise
    // the contact's address is required.
    if (template.Recipient || contact.Email) this.#emails.emailContact(contact, template);
    else this.#toasts.toastError('Customer has no email address. Cannot send email.');
  }

  /**
   * Both ways of changing the contact end here. updateContact gives no state to replace and its
   * answer is ignored, while editContact gives the one it noted and stops on false.
   */
  #show(contact: Contact, inPlaceOf?: InHand): boolean {
    return this.state.putInHand({ currentContact: filled(this.#factory.createContact(), contact) }, inPlaceOf);
  }
}
