import { Component, computed, inject, input, output, signal } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { toQuery } from '@core/http/backend-call';
import { CHECK_CONNECTION } from '@core/http/call-outcome';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { AuthProvider } from '@core/session/auth-provider';
import { StateProvider } from '@core/state/state-provider';
import { Utilities } from '@core/utilities/utilities';
import type { Contact } from '@model/contact/contact';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { TriggerAction } from '@model/templates/trigger-action';
import { NewPassword } from '@shared/directives/new-password';
import { KIT } from '@shared/kit';
import { LogInFlow } from '@shared/sign-in/log-in-flow';
import { PublicStore } from '@shared/sign-in/public-store';
import { SignInCard } from '@shared/sign-in/sign-in-card/sign-in-card';
import { ActionsProvider } from '@www/messaging/actions/actions-provider';
import { firstValueFrom } from 'rxjs';
import { ContactFields } from './contact-fields';

const NOTICE_MS = 5000;
/** The actions need the token of the log-in that follows. */
const GREETING_DELAY_MS = 5000;

/** Creates a customer's account and signs it in. From an invitation link the account joins that contact. */
@Component({
  selector: 'signup',
  imports: [ContactFields, KIT, NewPassword, SignInCard],
  providers: [LogInFlow],
  templateUrl: './customer-signup-page.html',
  styles: `
    contact-fields,
    mat-checkbox {
      text-align: start;
    }
  `,
})
export class CustomerSignupPage {
  /** Off: the host shows a log-in form of its own, and has loaded the store. */
  readonly footerLinks = input(true);
  readonly onLogin = output();

  readonly #actions = inject(ActionsProvider);
  readonly #auth = inject(AuthProvider);
  readonly #factory = inject(ModelFactory);
  readonly #http = inject(HttpServiceProvider);
  readonly #params = inject(ActivatedRoute).snapshot.paramMap;
  readonly #router = inject(Router);
  readonly #toasts = inject(ToastProvider);
  protected readonly flow = inject(LogInFlow);
  protected readonly state = inject(StateProvider);

  protected readonly currentCustomer = this.#factory.createContact();
  protected readonly password = signal('');
  protected readonly termsAccepted = signal(false);
  protected readonly themeLoaded = signal(false);
  protected readonly links = computed(() => {
    const { Company, termsAndConditionsUrl, privacyPolicyUrl } = this.state;
    const { TermsUrl = '', PrivacyUrl = '' } = Company?.CustomerAppSettings ?? {};
    return { terms: complete(TermsUrl || termsAndConditionsUrl), privacy: complete(PrivacyUrl || privacyPolicyUrl) };
  });

  constructor() {
    this.state.currentStoreId = this.#guidIn('storeId') ?? this.state.currentStoreId;
    this.currentCustomer.ContactId = this.#guidIn('customerId') ?? this.currentCustomer.ContactId;
    void inject(PublicStore)
      .load(this.state.currentStoreId)
      .then(() => this.themeLoaded.set(true));
  }

  protected async createNewUser(): Promise<void> {
    const [customer, password] = [this.#customerAsEntered(), this.password()];
    let isCreated = false;
    await this.flow.step(async () => (isCreated = await this.#create(customer, password)));
    if (!isCreated) return;

    this.#toasts.toast('You have successfully signed up. Logging you in...');
    await this.flow.login(customer.Email ?? '', password);
    setTimeout(() => this.#greet(customer), GREETING_DELAY_MS);
  }

  protected loginClicked(): void {
    if (this.footerLinks()) void this.#router.navigate(['/customerapp/login', this.state.currentStoreId]);
    this.onLogin.emit();
  }

  async #create(body: Contact, password: string): Promise<boolean> {
    const path = `CustomerApp/CreateCustomerAppUser?${toQuery({ password })}`;
    const outcome = await firstValueFrom(
      this.#http.send({ method: 'POST', path, body, checkToken: false, logRequest: false, reportFailure: false }),
    );
    if (outcome.kind === 'notReached') this.#toasts.toastError(CHECK_CONNECTION);
    if (outcome.kind === 'refused' && typeof outcome.error === 'string')
      this.#toasts.toast(outcome.error, 'OK', NOTICE_MS);
    return outcome.kind === 'answered' && !!outcome.reply;
  }

  #customerAsEntered(): Contact {
    this.currentCustomer.writePhones();
    const copy = filled(this.#factory.createContact(), {
      ...this.currentCustomer,
      StoreId: this.state.currentStoreId,
    });
    copy.createNameFieldsFromDisplayName(true);
    return copy;
  }

  /** Not after a log-in that failed or has ended: the call would throw the visitor out of the customer app. */
  #greet(customer: Contact): void {
    if (!this.#auth.IsLoggedIn) return;
    const actionIds = this.state.Company?.CustomerAppSettings.Actions ?? [];
    this.#actions.processContactActions(actionIds, customer, TriggerAction.ADD_NEW_CONTACT, { silent: true });
  }

  #guidIn(name: string): string | undefined {
    return Utilities.normalizeGuidParam(this.#params.get(name) ?? undefined);
  }
}

/** Shops type "shop.example/terms", which would lead into the application. */
function complete(address: string): string {
  return address.trim().replace(/^(?![a-z]+:|\/)/i, 'https://');
}
