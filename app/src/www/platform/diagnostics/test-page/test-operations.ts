/*
 * Collects trial calls to payments, uploads, realtime messages, the camera, chat and analytics for
 * a page to inherit. The public fields are their inputs and results: choosing files fills the list
 * that the upload sends, and the date call reads the chosen date, culture and first weekday. The
 * services are injected in field initialisers, so a subclass must be created by Angular or in
 * another injection context.
 */
import { inject } from '@angular/core';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { StorageProvider } from '@core/storage/storage-provider';
import { dayjs } from '@core/utilities/dates';
import { EmptyGuid } from '@core/utilities/guid';
import { CameraReader } from '@shared/scanner/camera-reader';
import { Analytics } from '@www/integrations/analytics/analytics';
import { CheckoutKit, type CheckoutSession } from '@www/integrations/card-kits/checkout-kit';
import { Bitrix24Provider } from '@www/integrations/chat/bitrix24-provider';
import { firstValueFrom } from 'rxjs';
import { SAMPLE_COMPANY_ID, SAMPLE_STORE_ID } from '../fixed-values';
import { SampleQuote } from '../sample-quote';
import { readTerminalReceipt, SAMPLE_TERMINAL_RECEIPT } from './samples';

/** Tests that no control starts. A developer binds one to the page, or calls it from the console. */
export abstract class TestOperations {
  readonly #analytics = inject(Analytics);
  readonly #cameraReader = inject(CameraReader);
  readonly #chat = inject(Bitrix24Provider);
  readonly #checkout = inject(CheckoutKit);
  readonly #http = inject(HttpServiceProvider);
  readonly #log = inject(LogProvider);
  readonly #quote = inject(SampleQuote);
  readonly #storage = inject(StorageProvider);

  selectedDateTime = dayjs();
  cultureString = 'en-AU';
  firstDayOfWeek = 0;
  selectedFiles: File[] = [];
  uploadedImages: unknown = [];
  cameras: unknown[] = [];

  /**
   * Asks the back-end for a session, then hands it to the kit to mount the card form. The page
   * needs an element with the id card-container.
   */
  async createPaymentSession(): Promise<void> {
    const path = 'PaymentProcessors/CreateAdyenPaymentSession';
    const once = { withAuth: false, checkToken: false, retryOnFailure: false };
    const outcome = await firstValueFrom(this.#http.send<CheckoutSession>({ method: 'POST', path, ...once }));
    // Logged before the check, so that a reply can be seen even when no form is mounted.
    console.log(outcome.reply);
    const host = document.getElementById('card-container');
    // All three are needed: an answered call, a session in it, and an element to mount in.
    if (outcome.kind !== 'answered' || !outcome.reply || !host) return;
    await this.#checkout.mountCard(host, outcome.reply, {
      onCompleted: console.log,
      onError: console.error,
      onChange: () => undefined,
      onEnter: () => undefined,
    });
  }

  testJson(): void {
    const { lines, fields } = readTerminalReceipt(SAMPLE_TERMINAL_RECEIPT);
    console.log(lines);
    console.log(fields);
  }

  /**
   * The argument only tells whether a date is set. The text sent comes from selectedDateTime,
   * which must be up to date before this runs.
   */
  async dateTimeChanged(date: unknown): Promise<void> {
    if (!date) return;
    const { cultureString, firstDayOfWeek } = this;
    // L follows the active dayjs locale: 22 July 2023 reads 07/22/2023 in the default one. It is
    // sent as both ends of the range.
    const dateString = this.selectedDateTime.format('L');
    const path = `Values/TestWeekOfYear?${toQuery({ dateString, toDateString: dateString, cultureString, firstDayOfWeek })}`;
    const { reply } = await firstValueFrom(
      this.#http.send<{ matched: boolean }>({ method: 'GET', path, retryOnFailure: false }),
    );
    // A match of false is shown too; only a missing reply stays silent.
    if (reply) alert(reply.matched);
  }

  /**
   * Posts the quote directly, as a list of one, whereas testTransaction saves it through the
   * model. An unreadable file ends it without a request.
   */
  async testMulti(): Promise<void> {
    const quote = await this.#quote.read();
    if (!quote) return;
    const reply = await firstValueFrom(this.#http.postObject('transactions/UpdateMulti', [quote]));
    this.#log.log(['Result: ', reply]);
  }

  testTransaction(): Promise<void> {
    return this.#quote.save();
  }

  onFileSelected(event: Event): void {
    // Copied into an array because the input's own list can change later. A new choice replaces
    // the old one, and none gives an empty array.
    this.selectedFiles = [...((event.target as HTMLInputElement).files ?? [])];
  }

  async uploadImages(): Promise<void> {
    const form = new FormData();
    // append keeps every file under the one name, where set would keep only the last.
    for (const file of this.selectedFiles) form.append('files', file);
    this.uploadedImages = await firstValueFrom(this.#http.postFormData('Blobs/Upload?containerName=images', form));
  }

  callValues(): void {
    // The path carries its dates month first, and both name the same day.
    this.#storage
      .getCollection('Transactions', 'GetByInsertDate?fromDateString=07/22/2023&toDateString=07/22/2023')
      .subscribe(() => alert('tesg'));
  }

  sendRealtimeData(payload: unknown): void {
    // Here the ids travel in the body beside the payload, and the company id keeps its hyphens.
    const message = { companyId: SAMPLE_COMPANY_ID, functionId: 'updateItems', payload };
    this.#http.postObject('Realtime/MessageToCompany', message).subscribe();
  }

  importContacts(): void {
    this.#http.post('StoreImport/ImportContacts', toQuery({ sourceStoreId: SAMPLE_STORE_ID })).subscribe();
  }

  async startScanning(): Promise<void> {
    // When the cameras cannot be listed, for instance because permission is denied, the previous
    // list stays.
    this.cameras = await this.#cameraReader.getCameras().catch(() => this.cameras);
  }

  testChat(): void {
    this.#chat.CreateUser(EmptyGuid).subscribe((reply) => this.#log.log(reply));
  }

  testAnal(): void {
    // Title and path are fixed, while the location is the page's real address.
    this.#analytics.sendPageView({
      page_title: 'Test analytics',
      page_path: '/testanalytics/desktop',
      page_location: location.href,
    });
  }
}
