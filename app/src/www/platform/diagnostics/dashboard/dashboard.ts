/*
 * Offers developers a table of labelled test functions, and loads the sample store's items into a
 * signal when the page starts. Most tests call a back-end path or a service and pass the reply to
 * the log, so the page itself keeps little: the items, a delay to calculate with, and an image
 * string. Each test is independent of the others and can be run in any order.
 */
import { Component, inject, type OnInit, signal } from '@angular/core';
import { MatStepperModule } from '@angular/material/stepper';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import type { Row } from '@core/storage/row';
import { getDelay } from '@core/utilities/times';
import { GeoIpProvider } from '@core/visitor/map-info';
import { VisitorInfoServiceProvider } from '@core/visitor/visitor-info-service-provider';
import type { Item } from '@model/catalogue/item';
import { fillAll } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { DelayPicker } from '@shared/dates/delay-picker/delay-picker';
import { KIT } from '@shared/kit';
import { SAMPLE_COMPANY_ID, SAMPLE_STORE_ID } from '../fixed-values';
import { SampleQuote } from '../sample-quote';

/** Test buttons for developers. Results go to the log. */
@Component({
  selector: 'dashboard',
  imports: [DelayPicker, KIT, MatStepperModule],
  templateUrl: './dashboard.html',
  styles: `
    .items {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(max(160px, 30%), 1fr));
      gap: var(--space-3);
    }
  `,
  host: { class: 'page' },
})
export class Dashboard implements OnInit {
  readonly #db = inject(IndexedDbProvider);
  readonly #factory = inject(ModelFactory);
  readonly #http = inject(HttpServiceProvider);
  readonly #log = inject(LogProvider);
  readonly #quote = inject(SampleQuote);
  readonly #visitor = inject(VisitorInfoServiceProvider);

  protected readonly storeItems = signal<Item[]>([]);
  /**
   * Field initialisers run from top to bottom, so the factory has to be injected above this line.
   */
  protected readonly delay = signal(this.#factory.createDelay());
  protected readonly imgData = signal('');

  /**
   * Nothing runs while the table is built: each entry is a function to be called later.
   * Object.entries keeps the order written here.
   */
  protected readonly tests = Object.entries<() => unknown>({
    'Get reports': () => this.#messageCompany(),
    'Get daily payments': () => this.#logReply('PaymentReports/GetDailyPayments'),
    'Get monthly payments': () => this.#logReply('PaymentReports/GetMonthlyPayments'),
    'Throw error': () => {
      // Thrown straight out of the function, to try the path of an uncaught error. The test error
      // further down is handed to the log instead.
      throw new Error('test');
    },
    'Show visitor info': () => this.#showVisitorInfo(),
    'Send test error': () => this.#sendTestError(),
    'Send ip address': () => this.#sendIpAddress(),
    'Test transaction': () => this.#quote.save(),
  });

  constructor() {
    this.#log.log('Dashboard loaded');
  }

  ngOnInit(): void {
    this.#log.log('Dashboard init');
    this.#http
      .post<{ items?: Row<Item>[] }>('ext/LoadStore', toQuery({ storeId: SAMPLE_STORE_ID }))
      .subscribe((reply) => {
        // A reply that is empty, or has no items, gives an empty list.
        this.storeItems.set(fillAll(this.#factory.createItem, reply?.items ?? []));
        this.#log.log(['Items in the store: ', reply]);
      });
  }

  protected async testPrintBarcode(): Promise<void> {
    this.#log.log('Reading the Categories table');
    const categories = this.#db.table<{ CategoryId: string }>('Categories');
    // All matching rows are read before the first alert. Each alert then blocks the page until it
    // is dismissed.
    for (const { CategoryId } of await categories.where('CategoryId').notEqual('Contacts').toArray()) alert(CategoryId);
  }

  protected testEmail(): void {
    this.#http.post('emailtemplates/send').subscribe();
  }

  protected calculateDelay(): void {
    this.#log.log(getDelay(this.delay()));
  }

  #messageCompany(): void {
    // The id travels without hyphens here: 5A3D1E00-7C42-… becomes 5A3D1E007C42…, 32 digits in
    // all. Both ids go in the query string, and only the payload in the body.
    const query = toQuery({ companyId: SAMPLE_COMPANY_ID.replaceAll('-', ''), functionId: 'testfunc' });
    this.#http.postObject(`RealTime/MessageToCompany?${query}`, { payload: 'This is just a test' }).subscribe();
  }

  #logReply(path: string): void {
    this.#http.get(path).subscribe((reply) => this.#log.log(reply));
  }

  #showVisitorInfo(): void {
    this.#visitor.getVisitorInfo(GeoIpProvider.MaxMind).subscribe((visitor) => {
      this.#log.log(['MaxMind:', visitor]);
    });
  }

  #sendTestError(): void {
    const details = { name: 'Test error message', stack: 'Test error statck' };
    // Object.assign replaces the name and the stack of the new error but leaves its message, so
    // the log receives "This is error message" under the name "Test error message".
    this.#log.handleError(Object.assign(new Error('This is error message'), details));
  }

  #sendIpAddress(): void {
    this.#http
      .send({ method: 'POST', path: 'jwt/testIpAddress', body: {}, retryOnFailure: false, logRequest: false })
      .subscribe();
  }
}
