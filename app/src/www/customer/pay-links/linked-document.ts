import { inject } from '@angular/core';
import { Title } from '@angular/platform-browser';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import type { Row } from '@core/storage/row';
import { useRegionOf } from '@core/utilities/region';
import type { Company } from '@model/company/company';
import { fillAll, filled } from '@model/entity';
import type { Invoice } from '@model/invoice/invoice';
import { ModelFactory } from '@model/model-factory';
import type { PaymentMethod } from '@model/payment-method/payment-method';
import type { Store } from '@model/store/store';
import { Encoders } from '@model/tags/encoders';
import type { PageTemplate } from '@model/templates/page-template';
import type { RenderOptions } from '@model/transaction/rendering/render-options';
import type { Transaction } from '@model/transaction/transaction';
import type { Bill } from '@www/payments/online-card/online-card';
import { firstValueFrom } from 'rxjs';
import type { PaymentListener } from './payment-listener';

export interface PageReply {
  Store: Row<Store>;
  Stores?: Row<Store>[];
  Company: Row<Company>;
  Templates?: Row<PageTemplate>[];
  Transaction?: Row<Transaction>;
  Invoice?: Row<Invoice>;
  Transactions?: Row<Transaction>[];
}

export type PageName = 'view' | 'payment' | 'receipt';

/** The order or the bulk invoice that a link shows. The pages are the same for both; this is what differs. */
export abstract class LinkedDocument {
  abstract readonly name: 'Transaction' | 'Invoice';
  abstract readonly listener: PaymentListener;
  /** A voided order keeps its amount, which nobody can pay. */
  abstract readonly isVoided: boolean;
  /** What the view says when the reply has no templates at all. */
  abstract readonly withoutTemplates: string;
  /** Of the document in the state. */
  abstract readonly id: string | undefined;

  protected readonly factory = inject(ModelFactory);
  protected readonly log = inject(LogProvider);
  protected readonly state = inject(StateProvider);
  readonly #http = inject(HttpServiceProvider);
  readonly #title = inject(Title);

  /** The first segment of its addresses. */
  get path(): string {
    return this.name.toLowerCase();
  }

  get notFound(): string {
    return `<h2 class="generalmargin">${this.name} not found</h2>`;
  }

  /** "unknown" when there is no such document, and null without an answer. The browser's token is not sent. */
  async fetch(page: 'view' | 'payment', id: string): Promise<PageReply | 'unknown' | null> {
    const path = `ext/${this.path}/${page === 'payment' ? 'pay/' : ''}${encodeURIComponent(id)}`;
    const flags = { withAuth: false, checkToken: false, reportFailure: false };
    const { kind, reply } = await firstValueFrom(this.#http.send<PageReply>({ method: 'GET', path, ...flags }));
    if (!reply?.[this.name]) return kind === 'notReached' ? null : 'unknown';
    await useRegionOf(reply.Store);
    return reply;
  }

  /** Puts the reply into the state as if its store were loaded: the models look their references up there. */
  install(reply: PageReply): void {
    const { factory, state } = this;
    state.Company = filled(factory.createCompany(), { ...reply.Company, Stores: reply.Stores });
    state.Store = filled(factory.createStore(), reply.Store);
    state.Store.PageTemplates = fillAll(factory.createPageTemplate, reply.Templates);
    this.#title.setTitle(state.Company.Name);
    this.installDocument(reply);
  }

  template(page: PageName): PageTemplate | undefined {
    const { Store } = this.state;
    const pages = { view: '', payment: 'Payment', receipt: 'PaymentReceipt' } as const;
    const id = Store?.[`${this.name}${pages[page]}PageTemplateId`];
    return Store?.PageTemplates.find(({ PageTemplateId }) => PageTemplateId === id);
  }

  /** The template, or a piece of its text, as HTML. Record values are escaped even where the template is plain text. */
  fill(template: PageTemplate, text = template.Template): string {
    return this.replaceTags(text, template, {
      encoder: Encoders.html,
      isHtml: template.isHtml,
      price: template.Price,
      attributes: template.PageAttributes,
      categories: template.PageCategories,
      booking: template.Booking,
    });
  }

  abstract bill(): Bill;

  /** Only for the receipt to show: the back-end has booked the payment. */
  abstract showAsPaid(method: PaymentMethod, processorRef: string): void;

  protected abstract installDocument(reply: PageReply): void;

  protected abstract replaceTags(text: string, template: PageTemplate, options: RenderOptions): string;

  protected addPayment(sale: Transaction, method: PaymentMethod, processorRef: string): void {
    sale.ProcessorRef = processorRef;
    sale.addPayment(sale.TotalDue, method, { persist: false });
  }
}
