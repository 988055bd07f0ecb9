/*
 * Fetches one of the customer's lists, chosen by futureType, and hands it page by page to a
 * PagedTransactions. The code of the list component and the first page are asked for side by side
 * when the component starts. Each reply passes through #takeReferences on its way to the list,
 * because the rows look up payment methods, attributes and staff in the shared state. The home
 * page calls reload() after a booking wizard closes.
 */
import { Component, computed, inject, input, type OnInit, output } from '@angular/core';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import { ContactType } from '@model/contact/contact-type';
import { fillAll } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { KIT } from '@shared/kit';
import { LatestLoad } from '@shared/load-state/latest-load';
import {
  PagedTransactions,
  type PageRequest,
  type TransactionsPage,
} from '@www/counter/transaction-list/list/paged-transactions';
import { TransactionsList } from '@www/counter/transaction-list/list/transactions-list';
import { map, tap } from 'rxjs';
import { Embedding } from '../embedding';
import { StoreTimeNote } from '../store-time-note';

/**
 * The numbers go to the server as futureType, so they can't be renumbered here alone. History is
 * 0, so test for a missing value with undefined, not by truthiness.
 */
export enum FutureType {
  History = 0,
  Appointments = 1,
  Trips = 2,
}

/**
 * Both the least that a reload asks for and the most that one request takes.
 */
const PAGE = 100;
const KINDS = {
  [FutureType.History]: undefined,
  [FutureType.Appointments]: { one: 'Appointment', many: 'Appointments' },
  [FutureType.Trips]: { one: 'Pickup / Delivery', many: 'Pickups & Deliveries' },
};

interface Reply extends TransactionsPage {
  PaymentMethods?: object[];
  Attributes?: object[];
  StoreUsers?: { User: object }[];
}

export const importList = () => import('@www/counter/transaction-list/list/transactions-list');

/** One of the home page's lists. */
@Component({
  selector: 'customerAppTransactions',
  imports: [KIT, StoreTimeNote, TransactionsList],
  templateUrl: './customer-app-transactions.html',
  styles: `
    .toolbar {
      justify-content: space-between;
    }
  `,
  host: { class: 'page' },
})
export class CustomerAppTransactions implements OnInit {
  readonly futureType = input(FutureType.History);
  readonly onNewBooking = output();

  readonly #embedding = inject(Embedding);
  readonly #factory = inject(ModelFactory);
  readonly #http = inject(HttpServiceProvider);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);

  /** Asked for again after a failure, which a deferred part is not. */
  protected readonly code = new LatestLoad();
  protected readonly list = new PagedTransactions((request) => this.#fetch(request));
  protected readonly kind = computed(() => KINDS[this.futureType()]);
  /**
   * A link width of 500 is below the least width of SM, so the size is XS and the mode 'list',
   * even on a wide screen.
   */
  protected readonly mode = computed(() => (this.#embedding.viewSize() === ViewSize.XS ? 'list' : 'table'));
  protected readonly isGroup = computed(() => this.#state.currentContact?.ContactType === ContactType.Group);

  /**
   * Not in the constructor, where the futureType input has no bound value yet.
   */
  ngOnInit(): void {
    void this.loadCode();
    void this.reload();
  }

  protected async loadCode(): Promise<void> {
    // A failed import arrives as null instead of a rejection, so the unawaited call in ngOnInit
    // leaves no unhandled error from it.
    await this.code.run(importList().catch(() => null));
  }

  reload(): Promise<boolean> {
    return this.list.restart({ atLeast: PAGE });
  }

  #fetch({ skip, pageSize }: PageRequest) {
    // A pageSize of 250 is sent as a take of 100, one of 25 as it is.
    const query = toQuery({
      take: Math.min(pageSize, PAGE),
      skip,
      transactionType: 'null',
      futureType: this.futureType(),
    });
    const path = `CustomerApp/GetCustomerTransactions?${query}`;
    return this.#http.send<Reply>({ method: 'GET', path, reportFailure: false }).pipe(
      map(({ reply }) => reply),
      tap((reply) => {
        if (!reply?.Transactions) return;
        this.#log.log(['Customer transactions before update: ', reply.Transactions]);
        // Runs before the page reaches the list, so the references are in place when its rows are
        // drawn.
        this.#takeReferences(reply);
      }),
    );
  }

  /** The rows look their payment methods, attributes and staff up in the state. */
  #takeReferences({ PaymentMethods, Attributes, StoreUsers = [] }: Reply): void {
    const { Store, Company } = this.#state;
    if (!Store || !Company) return;
    // Payment methods and attributes are replaced with each page, while users are merged below.
    Store.PaymentMethods = fillAll(this.#factory.createPaymentMethod, PaymentMethods);
    Store.Attributes = fillAll(this.#factory.createAttribute, Attributes);
    const named = fillAll(
      this.#factory.createUser,
      StoreUsers.map(({ User }) => User),
    );
    // Keyed by UserId, so nobody is doubled and the newer record wins: users A and B, with B and C
    // in the reply, give A, the new B, and C.
    Company.Users = [...new Map([...Company.Users, ...named].map((user) => [user.UserId, user])).values()];
  }
}
