/*
 * Collects the owner's and the company's details, adds them to the visitor record from the link
 * and sends that record. The route supplies the user's id, the url id and the record, and an
 * incomplete link leads back to the start of the sign-up. After a successful set-up the owner is
 * logged in with the password from the reply and handed over to the wizard. If the set-up is
 * refused or the log-in fails, a toast offers the log-in page instead.
 */
import { Component, computed, inject, Injector, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatCheckboxModule } from '@angular/material/checkbox';
import { ActivatedRoute, type ParamMap, Router } from '@angular/router';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { resultOf } from '@core/dialogs/dialog-result';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { CHECK_CONNECTION } from '@core/http/call-outcome';
import { LogProvider } from '@core/log/log-provider';
import { AuthProvider } from '@core/session/auth-provider';
import { HandOver } from '@core/session/hand-over';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { zoneName } from '@core/utilities/store-clock';
import { ianaZoneOf } from '@core/utilities/time-zones';
import { Utilities } from '@core/utilities/utilities';
import type { VisitorInfo } from '@core/visitor/visitor-info';
import { CountryCodePicker } from '@shared/country-code-picker/country-code-picker';
import { EntryCard } from '@shared/entry-card/entry-card';
import { KIT } from '@shared/kit';
import { Milestones } from '@www/integrations/analytics/milestones';
import { ConversionTracker } from '@www/integrations/conversions/conversion-tracker';
import { firstValueFrom } from 'rxjs';
import { PlainAddress } from '../plain-address';
import { SignupService } from '../signup-service';
import { companySetupText, phoneOf, SETUP_FAILED } from './company-setup-data';
import { phoneWordsFor } from './phone-words';
import { TextMessageIdentification } from './text-message-identification';

/** The last step of a sign-up: names the company, logs its owner in and opens the setup wizard. */
@Component({
  selector: 'company-setup',
  imports: [CountryCodePicker, EntryCard, KIT, MatCheckboxModule],
  templateUrl: './company-setup.html',
  styleUrl: './phone-row.scss',
  styles: 'mat-checkbox { text-align: start; }',
})
export class CompanySetup {
  readonly #auth = inject(AuthProvider);
  readonly #busy = inject(Busy);
  readonly #conversions = inject(ConversionTracker);
  readonly #dialogs = inject(DialogProvider);
  readonly #handOver = inject(HandOver);
  readonly #injector = inject(Injector);
  readonly #log = inject(LogProvider);
  readonly #milestones = inject(Milestones);
  readonly #plainAddress = inject(PlainAddress);
  readonly #router = inject(Router);
  readonly #signupService = inject(SignupService);
  readonly #toasts = inject(ToastProvider);
  protected readonly state = inject(StateProvider);

  protected readonly fullName = signal('');
  protected readonly companyName = signal('');
  protected readonly countryCode = signal('');
  protected readonly mobileCell = signal('');
  protected readonly termsAccepted = signal(false);
  protected readonly termsUrl = this.state.termsAndConditionsUrl;
  protected readonly privacyUrl = this.state.privacyPolicyUrl;

  /** The record that came with the link, not this device's. */
  readonly #visitorInfo = signal<VisitorInfo>({});
  protected readonly phone = computed(() => phoneWordsFor(this.#visitorInfo()));
  /**
   * Passes a missing zone through, so there is no name to show for it.
   */
  protected readonly timeZone = computed(() => {
    const zone = ianaZoneOf({ TimeZoneId: this.#visitorInfo().TimeZone });
    return zone && zoneName(zone);
  });
  /**
   * Both come from the link and go into the set-up data, where `companySetupText` names them
   * UserId and UrlId.
   */
  #userId = '';
  #url = '';

  constructor() {
    inject(ActivatedRoute)
      .paramMap.pipe(takeUntilDestroyed())
      .subscribe((parameters) => this.#read(parameters));
  }

  /** Confirms the mobile number first. No control of the form leads here. */
  async openTextMessageIdentification(): Promise<void> {
    // Must come first: it also tidies the phone fields that `inputs` reads below. '0412 345 678'
    // under '61' then gives '+61 412 345 678'.
    const visitorInfo = this.#withForm();
    const dialog = this.#dialogs.openFullScreenNarrowVarHeight<TextMessageIdentification, boolean>(
      TextMessageIdentification,
      { width: '450px', injector: this.#injector },
    );
    const inputs = { mobileCell: `+${this.countryCode()} ${this.mobileCell()}`, url: this.#url, visitorInfo };
    // The dialog gives true for a confirmed number. After any other ending nothing is set up.
    if (await firstValueFrom(resultOf(dialog, inputs))) await this.finalizeSetup();
  }

  protected async finalizeSetup(): Promise<void> {
    // Keeps a second click from sending the set-up twice.
    if (this.state.IsBusy) return;
    await this.#busy.during(this.#setUp(this.#withForm()));
  }

  /** Once the number is typed, so that a country that came with it is seen. */
  protected readPhone(): void {
    // Can run again on its own result, as `#withForm` does before each send: '+44 7911 123456'
    // first becomes '44' and '7911 123456', and the second run leaves both as they are.
    const { CountryCode, MobileCell } = phoneOf(this.mobileCell(), this.countryCode());
    this.countryCode.set(CountryCode);
    this.mobileCell.set(MobileCell);
  }

  #read(parameters: ParamMap): void {
    const visitor = readVisitor(parameters.get('payload'));
    this.#userId = parameters.get('id') ?? '';
    this.#url = parameters.get('url') ?? '';
    // Only their names: the values open the account.
    this.#log.log(['Params:', parameters.keys]);
    // `replaceUrl` takes the incomplete link out of the browser's history, so "Back" does not
    // return to it.
    if (!visitor || !this.#userId || !this.#url)
      return void this.#router.navigateByUrl('/signup', { replaceUrl: true });
    this.#visitorInfo.set(visitor);
    // Comes after the parameters are read and only for a complete link.
    this.#plainAddress.show('/signup/companysetup');
  }

  /**
   * Rebuilds `Data` from the current form, so each try sends what is typed now. No StoreName is
   * given, and JSON leaves an undefined key out.
   */
  #withForm(): VisitorInfo {
    this.readPhone();
    const Data = companySetupText({
      UserId: this.#userId,
      FullName: this.fullName(),
      CompanyName: this.companyName(),
      MobileCell: this.mobileCell(),
      CountryCode: this.countryCode(),
      UrlId: this.#url,
    });
    // Writes into the record that the signal holds and returns the same object. The signal does
    // not notify anybody, and `timeZone`, which reads only the zone, does not need it to.
    return Object.assign(this.#visitorInfo(), { Data });
  }

  /**
   * Null means that no reply came, which is worth another try. An `error` leads to the log-in
   * offer, since the company may already stand.
   */
  async #setUp(visitor: VisitorInfo): Promise<void> {
    const reply = await firstValueFrom(this.#signupService.setupNewCompany(visitor));
    if (!reply) return void this.#toasts.toastError(`${SETUP_FAILED}. ${CHECK_CONNECTION}`);
    // When only the reply was lost, the company exists, and a second try is refused.
    if (reply.error) return this.#offerLogin(reply.error);
    this.#milestones.record('Company setup completed');
    // Not awaited, so a slow tracker does not hold up the log-in, and a failing one is only
    // logged.
    this.#conversions.track().catch((error: unknown) => this.#log.handleError(error));
    await this.#login(visitor.Email ?? '', reply.password ?? '');
  }

  /**
   * The hand-over decides: without a reply it gets an undefined token. If it does not succeed, the
   * company still exists, so the message points to the mail and not to another try.
   */
  async #login(email: string, password: string): Promise<void> {
    const reply = await firstValueFrom(this.#auth.login(email, password));
    if (await this.#handOver.enter(reply?.access_token, 'wizard')) return;
    this.#log.handleError(new Error(`The log-in after the company set-up failed: ${reply?.error ?? 'no token'}`));
    this.#offerLogin('Your company is ready. Your login details have been sent to your email.');
  }

  /**
   * The subscription opens the log-in page only when the toast's button is pressed.
   */
  #offerLogin(message: string): void {
    this.#toasts
      .toast(message, 'Log in', 0)
      .onAction()
      .subscribe(() => void this.#router.navigateByUrl(`${this.state.appRoot}start`));
  }
}

/** The reader's own error would quote the payload. */
function readVisitor(payload: string | null): VisitorInfo | null {
  try {
    const visitor = Utilities.parseJson(payload);
    // A number or a text is valid JSON but no record, so it gives null. `typeof null` is 'object'
    // as well, and null comes out unchanged.
    return typeof visitor === 'object' ? visitor : null;
  } catch {
    // Dropping the error here keeps its text out of the log. `#read` then treats the link as
    // incomplete.
    return null;
  }
}
