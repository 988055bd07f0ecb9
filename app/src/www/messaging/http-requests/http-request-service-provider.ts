/*
 * Fills a store's request template with the data of a sale, a customer or a register closure and
 * hands it to the desktop shell or the mobile plugin. The three public methods differ mainly in
 * how tags are replaced: each passes a function that takes the template and gives back a fill. The
 * shared step checks the platform, finds the template by its id, waits for the customer's figures
 * if they are being refreshed, and only then fills and dispatches.
 */
import { inject, Injectable } from '@angular/core';
import { DesktopBridge } from '@core/desktop/desktop-bridge';
import type { RelayMethod } from '@core/desktop/desktop-channel';
import { MobilePlugins } from '@core/device/mobile-plugins';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { Utilities } from '@core/utilities/utilities';
import type { Contact } from '@model/contact/contact';
import { NotificationType } from '@model/messaging/notification';
import type { RegisterClosure } from '@model/register/register-closure';
import type { HttpRequestTemplate } from '@model/templates/http-request-template';
import type { Transaction } from '@model/transaction/transaction';
import { type AppAdvice, AppDownloadNotice } from '@shared/notification/app-download-notice';
import { CustomerTagFigures, type Served } from '@shared/records/customer-tag-figures';
import { environment } from '@www/environments/environment';
import { contentTypeOf, type Fill, type FilledRequest, fillRequest } from './fill-request';

const TRANSACTION_LINE_WIDTH = 200;

const limit = 'You are currently using the web version which is not capable of sending API requests.';
const USE_THE_APP: AppAdvice = {
  type: NotificationType.UseAppForAPI,
  mobile: {
    title: 'Use the app to submit API requests',
    limit,
    remedy: 'To enable the API request functions, you will need to download and install the app.',
    toast: 'Install the app to send API requests',
  },
  desktop: {
    title: 'Use desktop version to send API requests',
    limit,
    remedy: 'To enable the API request functions, you will need to download and install the desktop version.',
    toast: 'Install the app to enable sending API requests',
  },
};

type TemplateId = string | null | undefined;

/**
 * Sends a store's HTTP request templates through the desktop shell or the mobile host. Each operation tells whether
 * the request left; the remote answer is never awaited.
 */
@Injectable({ providedIn: 'root' })
export class HttpRequestServiceProvider {
  readonly #appDownloadNotice = inject(AppDownloadNotice);
  readonly #desktopBridge = inject(DesktopBridge);
  readonly #logProvider = inject(LogProvider);
  readonly #mobilePlugins = inject(MobilePlugins);
  readonly #stateProvider = inject(StateProvider);
  readonly #tagFigures = inject(CustomerTagFigures);
  readonly #toastProvider = inject(ToastProvider);

  sendTransactionHttpRequest(
    transaction: Transaction,
    templateId: TemplateId,
    { silent = false } = {},
  ): Promise<boolean> {
    // The options depend on the template, which is known only after the lookup in #send, so they
    // are built by a function that #send calls then.
    const fillFor = (template: HttpRequestTemplate): Fill => {
      const options = {
        price: !!template.Price,
        attributes: template.HttpRequestAttributes,
        categories: template.HttpRequestCategories,
        lineWidth: TRANSACTION_LINE_WIDTH,
        booking: template.Booking,
        autoAddCurrency: template.AutoAddCurrency,
      };
      // The encoder comes with each text, since the URL, the headers and the body of one request
      // need different ones.
      return (text, encoder) => transaction.replaceTags(text, { ...options, encoder });
    };
    return this.#send(templateId, fillFor, { about: transaction, silent });
  }

  sendContactHttpRequest(contact: Contact, templateId: TemplateId): Promise<boolean> {
    // A bare contact is wrapped as a customer to fit what the figures are refreshed for. Without a
    // silent option, the outcome is shown as a toast.
    return this.#send(
      templateId,
      (template) => (text, encoder) =>
        contact.replaceTags(text, { autoAddCurrency: template.AutoAddCurrency, encoder }),
      { about: { Customer: contact } },
    );
  }

  sendRegisterClosureHttpRequest(closure: RegisterClosure, templateId: TemplateId): Promise<boolean> {
    return this.#send(templateId, () => (text, encoder) => closure.replaceTags(text, { encoder }));
  }

  async #send(
    templateId: TemplateId,
    fillFor: (template: HttpRequestTemplate) => Fill,
    { about, silent = false }: { about?: Served; silent?: boolean } = {},
  ): Promise<boolean> {
    // In a browser the advice to get the app appears even for a silent call.
    if (!environment.isDesktopApp && !environment.isMobileApp) {
      this.#appDownloadNotice.show(USE_THE_APP);
      return false;
    }
    const templates = this.#stateProvider.Store?.HttpRequestTemplates;
    const template = templates?.find(({ HttpRequestTemplateId }) => HttpRequestTemplateId === templateId);
    // An id that matches no template, or no store at all, ends in false without a toast.
    if (!template) return false;

    const figures = this.#tagFigures.refresh(about, template);
    // Filling is synchronous and would use the old figures, so a refresh under way has to finish
    // first. With nothing to wait for, the request goes out in the same turn as the call.
    if (figures) await figures;
    const request = fillRequest(template, fillFor(template));
    const isSent = environment.isDesktopApp
      ? this.#relay(template.RequestType, request)
      : this.#sendNatively(template.RequestType, request);

    if (silent) return isSent;
    if (isSent) this.#toastProvider.toast(`"${template.Name}" request sent successfully.`);
    else this.#toastProvider.toastError(`"${template.Name}" request could not be sent. Check its API template.`);
    return isSent;
  }

  #relay(method: RelayMethod, { url, body, headers }: FilledRequest): boolean {
    // Without headers the shell gets empty text, not "[]".
    const headersJson = headers.length ? JSON.stringify(headers) : '';
    // Only an exact true counts as sent, so a missing channel gives false as well.
    return this.#desktopBridge.channel?.sendSync({ name: method, payload: [url, body, headersJson] }) === true;
  }

  #sendNatively(method: RelayMethod, { url, body, headers }: FilledRequest): boolean {
    // Of two headers with the same key, the later value stays.
    const named = Object.fromEntries(headers.map(({ Key, Value }) => [Key, Value]));
    // The same default by which fillRequest chose the encoder for the body, so the two must change
    // together.
    if (!contentTypeOf(headers)) named['Content-Type'] = 'application/json';
    // A JSON body is handed over parsed, any other text as it is, and an empty body as undefined.
    const data = Utilities.isJson(body) ? Utilities.parseJson(body) : body || undefined;
    // A rejection arrives after true was returned, so it can only go to the log.
    this.#mobilePlugins
      .request(method, { url, headers: named, data })
      .catch((error: unknown) => this.#logProvider.handleError(error));
    return true;
  }
}
