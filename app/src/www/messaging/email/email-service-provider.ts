/*
 * Chooses recipients, has the tags filled and posts the mails to the back-end's queue. Most mails
 * pass through `#send`, which refuses an empty body, and `#queuedEmail`, which adds recipient and
 * date; `#sendAndTell` puts toasts around that. Where texts may show what a customer owes,
 * `#whenKnown` has to emit before the content is built. Methods that return an observable do
 * nothing lasting until it is subscribed to, while those that return nothing start the work
 * themselves.
 */
import { inject, Injectable } from '@angular/core';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import type { Row } from '@core/storage/row';
import type { Dayjs } from '@core/utilities/dates';
import { mailAddresses } from '@core/utilities/mail-addresses';
import type { User } from '@model/company/user';
import type { Contact } from '@model/contact/contact';
import type { Invoice } from '@model/invoice/invoice';
import type { QueuedEmail } from '@model/messaging/queued-message';
import { ModelFactory } from '@model/model-factory';
import type { RegisterClosure } from '@model/register/register-closure';
import type { EmailTemplate } from '@model/templates/email-template';
import type { Transaction } from '@model/transaction/transaction';
import { CustomerTagFigures, type Served } from '@shared/records/customer-tag-figures';
import { settings } from '@www/environments/settings';
import { defer, EMPTY, from, map, type Observable, of, switchMap, tap } from 'rxjs';
import { Outbox, type SendOptions } from '../outbox';
import { RecipientFinder } from '../recipients/recipient-finder';
import { coversAnyLine } from '../recipients/recipient-rules';
import {
  closureEmail,
  contactEmail,
  type EmailContent,
  invoiceEmail,
  type Stationery,
  transactionEmail,
  userEmail,
} from './email-content';
import { customerEmail, emailChannel } from './email-recipients';

const { errors: errorLogMailbox, information: informationMailbox } = settings.mailboxes;

type Delayed = Pick<SendOptions, 'delay'>;
/** `week` is a day of the week that {TimeTable} shows. */
type UserMailOptions = Delayed & { week?: Dayjs };
/**
 * Null stands for a mail that was not stored.
 */
type Reply = Observable<Row<QueuedEmail> | null>;

/** Fills e-mail templates and queues the mails at the back-end. */
@Injectable({ providedIn: 'root' })
export class EmailServiceProvider {
  readonly #busy = inject(Busy);
  readonly #httpServiceProvider = inject(HttpServiceProvider);
  readonly #logProvider = inject(LogProvider);
  readonly #modelFactory = inject(ModelFactory);
  readonly #outbox = inject(Outbox);
  readonly #recipientFinder = inject(RecipientFinder);
  readonly #stateProvider = inject(StateProvider);
  readonly #tagFigures = inject(CustomerTagFigures);
  readonly #toastProvider = inject(ToastProvider);

  /** Nothing is sent until the result is subscribed to. It emits the recipient, or empty text. */
  emailTransaction(transaction: Transaction, template: EmailTemplate, options: SendOptions = {}): Observable<string> {
    const stationery = this.#stationery(template);
    return this.getRecipient(template, transaction, options.silent).pipe(
      switchMap((recipient) => {
        // The recipient is still emitted when the template covers no line of the transaction, so
        // receiving one does not prove that a mail was queued.
        if (!recipient || !coversAnyLine(template.EmailCategories, transaction)) return of(recipient);
        // The mail is built inside `tap`, after the figures have arrived. Its post has a
        // subscription of its own: the caller gets the recipient without waiting for the reply,
        // and unsubscribing does not stop a post under way.
        return this.#whenKnown(transaction, stationery).pipe(
          tap(() => this.#sendAndTell(transactionEmail(transaction, stationery), recipient, options).subscribe()),
          map(() => recipient),
        );
      }),
    );
  }

  getRecipient(template: EmailTemplate, transaction: Transaction, silent = false): Observable<string> {
    const { emailPattern } = this.#stateProvider;
    // Passed as a function, so that the customer's address is checked only if the finder asks for
    // it.
    const customer = () => customerEmail(transaction, template, emailPattern);
    return this.#recipientFinder.find(emailChannel(emailPattern), template, transaction, { customer, silent });
  }

  emailContact(contact: Contact, template: EmailTemplate, options: Omit<SendOptions, 'base'> = {}): void {
    // A recipient fixed in the template goes before the contact's own address. With neither, the
    // method ends without a toast.
    const recipient = template.Recipient || contact.Email;
    if (!recipient) return;
    const stationery = this.#stationery(template);
    this.#whenKnown({ Customer: contact }, stationery)
      .pipe(switchMap(() => this.#sendAndTell(contactEmail(contact, stationery), recipient, options)))
      .subscribe();
  }

  /** Posts when subscribed to, and emits the stored mail or null. The caller tells the result. */
  emailUser(user: User, template: EmailTemplate, { delay, week }: UserMailOptions = {}): Reply {
    // `defer` puts off the choice of recipient, the filling and the sending date until
    // subscription. Each further subscription would post another mail.
    return defer(() => {
      const recipient = template.Recipient || user.Email;
      if (!recipient) {
        this.#toastProvider.toast('Email recipient not found.');
        return of(null);
      }
      // An empty body yields no post; null takes its place, so that the caller still gets an
      // answer.
      return this.#send(userEmail(user, template, week), recipient, { delay }) ?? of(null);
    });
  }

  /**
   * The result must be subscribed to here as well, and `week` decides which timetable is shown.
   */
  emailSchedulesToUser(user: User, template: EmailTemplate, options: UserMailOptions = {}): Reply {
    return this.emailUser(user, template, options);
  }

  emailClosureReport(
    closure: RegisterClosure,
    template: EmailTemplate,
    options: Delayed & { recipient?: string } = {},
  ): void {
    // Here the caller's recipient goes before the template's, the other way round than for
    // contacts and users.
    const recipient = options.recipient || template.Recipient;
    if (!recipient) this.#toastProvider.toastError('No recipient set for the email.');
    else this.#sendAndTell(closureEmail(closure, this.#stationery(template)), recipient, options).subscribe();
  }

  emailBulkInvoice(invoice: Invoice, template: EmailTemplate, options: Delayed = {}): void {
    const recipient = template.Recipient || invoice.Email;
    if (!recipient) {
      this.#toastProvider.toastError('Invoice has no emails. Edit the invoice to add an email address.');
      return;
    }
    const stationery = this.#stationery(template);
    // The customer may still be on the way.
    const arrived = invoice.ContactId && !invoice.Customer ? invoice.customerLoaded : [undefined];
    // The order matters: first the customer, then the figures, then the filling, since
    // `invoiceEmail` reads the invoice as it is at that moment. An array with one undefined emits
    // once, which starts the chain at once when there is nobody to wait for.
    const sending = from(arrived).pipe(
      switchMap(() => this.#whenKnown(invoice, stationery)),
      switchMap(() => this.#sendAndTell(invoiceEmail(invoice, stationery), recipient, options)),
    );
    void this.#busy.during(sending);
  }

  /** With the customer whose list it is, if it is one customer's. */
  emailTransactionList(
    transactions: Transaction[],
    template: EmailTemplate,
    recipient = '',
    customer: Contact | null = null,
  ): void {
    // This invoice merely carries the list and its customer, so that the invoice tags and the
    // sending of `emailBulkInvoice` can be used for them.
    const invoice = this.#modelFactory.createInvoice();
    Object.assign(invoice, { Transactions: transactions, Customer: customer });
    invoice.Email = recipient || template.Recipient;
    this.emailBulkInvoice(invoice, template);
  }

  /**
   * Without a store there is no name for the subject, and nothing is sent.
   */
  sendLog(text: string, recipient = errorLogMailbox): void {
    const store = this.#stateProvider.Store;
    if (!store) return;
    const Subject = `Error Happened in Store: ${store.Name}`;
    const body = this.#queuedEmail({ Subject, Copy: text, ReplyToEmail: recipient, ReplyToName: 'Errors' }, recipient);
    // Goes straight to the back-end and not through the outbox, with repeating and request logging
    // off, so that reporting an error does not produce more log entries or attempts.
    this.#httpServiceProvider
      .send({ method: 'POST', path: 'queuedemails', body, retryOnFailure: false, logRequest: false })
      .subscribe();
  }

  /**
   * The information mailbox is both recipient and reply address. The post bypasses `#sendAndTell`,
   * so neither its toasts nor the check for an empty body apply.
   */
  sendRealtimeMessageConfirmation(subject: string, copy: string): void {
    const content = {
      Subject: subject,
      Copy: copy,
      AttachmentFileName: '',
      ReplyToEmail: informationMailbox,
      ReplyToName: `${this.#stateProvider.appName} information`,
    };
    this.#outbox.post('queuedemails', this.#queuedEmail(content, informationMailbox)).subscribe();
  }

  /**
   * Empty text when the user is not found or has no address.
   */
  getUserEmail(userId: string | null | undefined): string {
    return this.#recipientFinder.user(userId)?.Email ?? '';
  }

  /**
   * Tests the filled body, not the template: a template made up of tags alone can end up empty. A
   * missing subject does not count.
   */
  verifyEmail({ Copy }: EmailContent): boolean {
    if (!Copy) this.#toastProvider.toastError('Email copy is empty. Please add content for your email and try again.');
    return !!Copy;
  }

  #sendAndTell(content: EmailContent, recipient: string, options: SendOptions): Reply {
    const post = this.#send(content, recipient, options);
    // Without a post, EMPTY completes without emitting, so callers cannot count on a value. A
    // silent post is returned bare, without toasts.
    if (!post || options.silent) return post ?? EMPTY;
    return post.pipe(
      tap({
        // Runs on subscription, before the post itself starts, so this toast comes ahead of the
        // one for the result.
        subscribe: () => this.#toastProvider.toast(`Sending email to ${recipient}...`, '', 0),
        next: (reply) => {
          if (reply) this.#toastProvider.toast(`Email sent to ${recipient}`);
          else this.#toastProvider.toastError('Error sending email');
        },
      }),
    );
  }

  /** The post, or nothing for a mail without a body. */
  #send(content: EmailContent, recipient: string, options: SendOptions): Reply | undefined {
    this.#logProvider.log('To be emailed: ');
    if (!this.verifyEmail(content)) return undefined;
    return this.#outbox.post('queuedemails', this.#queuedEmail(content, recipient, options));
  }

  #queuedEmail(content: EmailContent, recipient: string, options: SendOptions = {}): QueuedEmail {
    // Addresses are joined by a bare comma, also when they came in as "a, b". WaitingMessages
    // compares a colleague's addresses with `Recipient` in exactly this form, so both places must
    // change together.
    const envelope = { Recipient: mailAddresses(recipient).join(','), DateToSend: this.#outbox.dateToSend(options) };
    // Later arguments win: content replaces the model's defaults, and the envelope replaces both.
    // `Object.assign` also copies keys whose value is undefined, so these overwrite a default too.
    return Object.assign(this.#modelFactory.createQueuedEmail(), content, envelope);
  }

  /** Emits at once, unless the texts show what the customer owes. */
  #whenKnown(about: Served, { template, page }: Stationery): Observable<unknown> {
    // When `refresh` returns nothing, the array with one undefined still emits once. An empty
    // array would complete without emitting, and the mail that waits for it would never be built.
    return from(this.#tagFigures.refresh(about, template, page) ?? [undefined]);
  }

  #stationery(template: EmailTemplate): Stationery {
    // Without a store, or with no page of that id, `page` is undefined and the mail goes out
    // without a filled attachment.
    const pages = this.#stateProvider.Store?.PageTemplates;
    return { template, page: pages?.find((page) => page.PageTemplateId === template.AttachmentTemplateId) };
  }
}
