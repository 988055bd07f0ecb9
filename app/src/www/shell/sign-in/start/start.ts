/*
 * Leads a visitor from a name to a log-in or a sign-up on one page. The status drives the page: it
 * starts as 'Unknown', the back-end's answer about the name moves it on, and the subtitle and the
 * focus follow from it. Status, password and error hang on the name, so editing the name resets
 * all three. The log-in flow is provided here and shared with the form that verifies the address,
 * so both work under the same busy state.
 */
import {
  afterRenderEffect,
  Component,
  computed,
  type ElementRef,
  inject,
  linkedSignal,
  signal,
  viewChild,
} from '@angular/core';
import type { ErrorStateMatcher } from '@angular/material/core';
import { Title } from '@angular/platform-browser';
import { ActivatedRoute } from '@angular/router';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { CHECK_CONNECTION } from '@core/http/call-outcome';
import { AuthProvider } from '@core/session/auth-provider';
import { Workplace } from '@core/session/workplace';
import { StateProvider } from '@core/state/state-provider';
import { Utilities } from '@core/utilities/utilities';
import { TranslatePipe } from '@ngx-translate/core';
import { KIT } from '@shared/kit';
import { LogInFlow } from '@shared/sign-in/log-in-flow';
import { SignInCard } from '@shared/sign-in/sign-in-card/sign-in-card';
import { firstValueFrom } from 'rxjs';
import { FindStore } from './find-store';
import { VerifyEmail } from './verify-email';

export type StartMode = 'general' | 'customer' | 'storeowner';
type UserStatus = 'Unknown' | 'Existing' | 'New' | 'New Store Owner' | 'New Customer' | 'Search Store';

/** Asks for a name first, and then for its password. A new store owner is mailed a code; a new customer looks for a store. */
@Component({
  selector: 'start',
  imports: [FindStore, KIT, SignInCard, TranslatePipe, VerifyEmail],
  providers: [LogInFlow],
  templateUrl: './start.html',
})
export class StartComponent {
  readonly #auth = inject(AuthProvider);
  readonly #dialogs = inject(DialogProvider);
  readonly #route = inject(ActivatedRoute).snapshot;
  readonly #state = inject(StateProvider);
  protected readonly flow = inject(LogInFlow);

  readonly #mode = (this.#route.data['mode'] as StartMode | undefined) ?? 'storeowner';

  protected readonly notice = inject(Workplace).takeReason();
  /**
   * An address with an email in its query counts as a wish to sign up: the confirmation dialog is
   * skipped for it.
   */
  protected readonly newSignUp = this.#route.queryParamMap.has('email');
  protected readonly userName = signal(this.#route.queryParamMap.get('email') ?? '');
  // Another name starts over.
  protected readonly userStatus = linkedSignal({ source: this.userName, computation: (): UserStatus => 'Unknown' });
  protected readonly password = linkedSignal({ source: this.userName, computation: () => '' });
  protected readonly error = linkedSignal({ source: this.userName, computation: () => '' });

  /** The form counts as submitted by the time the password field appears, which must not start in red. */
  protected readonly onceTouched: ErrorStateMatcher = { isErrorState: (field) => !!field?.invalid && field.touched };

  /**
   * In the other states another form takes over, and the focus must not be pulled back to these
   * fields.
   */
  protected readonly asksForName = computed(() => ['Unknown', 'Existing'].includes(this.userStatus()));

  /**
   * The order matters: the third check catches what the first two leave over, that is 'New', 'New
   * Customer' and 'Search Store'.
   */
  protected readonly subtitle = computed(() => {
    const status = this.userStatus();
    if (status === 'New Store Owner') return 'Verify your email to continue';
    if (status === 'Existing') return 'Login to continue';
    if (status !== 'Unknown') return 'Enter your email to continue';
    return this.newSignUp ? 'Create an account' : 'Log-In or Create an Account';
  });

  private readonly nameField = viewChild<ElementRef<HTMLElement>>('nameField');
  private readonly passwordField = viewChild<ElementRef<HTMLElement>>('passwordField');

  constructor() {
    const state = this.#state;
    state.IsBusy = false;
    state.currentStoreId = undefined;
    inject(Title).setTitle(`${state.appName} - Start`);
    this.flow.signupWanted.subscribe(() => this.flow.openSignUp());
    // Runs again when the fields or the status change. While the password field is there it wins
    // over the name field, so the focus moves on by itself once a name turns out to exist.
    afterRenderEffect(() => {
      const isReady = !state.isNavigating && !this.flow.isBusy() && this.asksForName();
      if (isReady) (this.passwordField() ?? this.nameField())?.nativeElement.focus();
    });
  }

  /**
   * Serves both presses of the button. The first looks the name up; when that made the status
   * 'Existing', the next one logs in with the password.
   */
  protected async loginSignup(): Promise<void> {
    const name = this.userName().trim();
    if (!name) return;
    if (this.userStatus() === 'Existing') return this.flow.login(name, this.password());

    // The form for the code starts a step of its own on the same flow as soon as it renders. The
    // status is therefore switched after this step has ended, not inside it.
    let isNewOwner = false;
    await this.flow.step(async () => {
      const isKnown = await firstValueFrom(this.#auth.userNameExist(name));
      this.error.set(isKnown === null ? CHECK_CONNECTION : '');
      if (isKnown === null) return;
      if (isKnown) this.userStatus.set('Existing');
      else if (!isEmailAddress(name)) this.error.set('User not found. Please enter your registered user name.');
      else if (this.#mode === 'storeowner') isNewOwner = this.newSignUp || (await this.#confirmNewAccount());
      else this.userStatus.set(this.#mode === 'customer' ? 'New Customer' : 'New');
    });
    if (isNewOwner) this.userStatus.set('New Store Owner');
  }

  async #confirmNewAccount(): Promise<boolean> {
    const text = 'Email address you entered is not registered. Would you like to create a new account?';
    return this.#dialogs.confirm({
      title: 'Create a new account?',
      text,
      yes: 'Yes, create a new account',
      no: 'Back',
    });
  }
}

function isEmailAddress(name: string): boolean {
  return new RegExp(Utilities.emailOnlyRegx).test(name.toLowerCase());
}
