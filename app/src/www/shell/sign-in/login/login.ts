/*
 * Shows the log-in card for the address it is opened under. The route's store id takes two paths:
 * at once into the loading of that store's theme, and a second later into the shared state as the
 * current store. The theme arrives as a Store and a Company, which are kept in the state before
 * the colours are applied. Sign-up presses from the flow end in one handler, which opens the
 * sign-up, tells the host, or does both.
 */
import { Component, inject, input, output, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormsModule } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatInputModule } from '@angular/material/input';
import { Title } from '@angular/platform-browser';
import { ActivatedRoute } from '@angular/router';
import { toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { AuthProvider } from '@core/session/auth-provider';
import { GlobalsProvider } from '@core/session/globals-provider';
import { StateProvider } from '@core/state/state-provider';
import { Utilities } from '@core/utilities/utilities';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { TranslatePipe } from '@ngx-translate/core';
import { FocusOnInit } from '@shared/directives/focus-on-init';
import { delay, firstValueFrom, map, tap } from 'rxjs';
import { LogInFlow } from '../log-in-flow';
import { SignInCard } from '../sign-in-card/sign-in-card';

/** What a customer-app address holds when it names no store. */
const NO_STORE = ['storeid', 'undefined'];
/** A log-out that led here clears the store id half a second later. */
const STORE_ID_DELAY_MS = 1000;

/** The log-in card with user name and password. Under an address with a store id it takes that store's look. */
@Component({
  selector: 'login',
  imports: [FocusOnInit, FormsModule, MatButton, MatInputModule, SignInCard, TranslatePipe],
  providers: [LogInFlow],
  templateUrl: './login.html',
})
export class LoginComponent {
  /** Off: the host shows a sign-up form of its own. */
  readonly footerLinks = input(true);
  /**
   * Emits on a sign-up press whether or not the footer links are on, so a host that leaves them on
   * hears of the press as well.
   */
  readonly onSignup = output();

  readonly #factory = inject(ModelFactory);
  readonly #globals = inject(GlobalsProvider);
  readonly #http = inject(HttpServiceProvider);
  protected readonly auth = inject(AuthProvider);
  protected readonly flow = inject(LogInFlow);
  protected readonly state = inject(StateProvider);

  protected readonly userName = signal('');
  protected readonly password = signal('');
  /**
   * Turns true once the theme question is settled, also when there was no store to ask about or
   * the reply was empty.
   */
  protected readonly themeLoaded = signal(false);

  constructor() {
    this.state.IsBusy = false;
    inject(Title).setTitle(`${this.state.appName} - Login`);
    this.flow.signupWanted.subscribe(() => this.signupClicked());
    // The theme is requested before the delay, so the look does not wait for the second that the
    // store id does. The last operator drops an id that is still waiting when the page is left;
    // without it, that id would be written over whatever the next page has set.
    inject(ActivatedRoute)
      .paramMap.pipe(
        map((params) => Utilities.normalizeGuidParam(params.get('storeId') ?? undefined)),
        tap((storeId) => void this.#loadTheme(storeId)),
        delay(STORE_ID_DELAY_MS),
        takeUntilDestroyed(),
      )
      .subscribe((storeId) => (this.state.currentStoreId = storeId));
  }

  protected signupClicked(): void {
    if (this.footerLinks()) this.flow.openSignUp();
    this.onSignup.emit();
  }

  async #loadTheme(storeId: string | undefined): Promise<void> {
    // The text 'undefined' is truthy, so the list has to catch it. A Store already in the state is
    // kept, and no request goes out.
    if (storeId && !NO_STORE.includes(storeId) && !this.state.Store) {
      const path = `CustomerApp/GetThemeAndFeatures?${toQuery({ storeId })}`;
      const { reply } = await firstValueFrom(
        this.#http.send<{ Store: object; Company: object }>({
          method: 'GET',
          path,
          withAuth: false,
          checkToken: false,
        }),
      );
      if (reply) {
        this.state.Store = filled(this.#factory.createStore(), reply.Store);
        this.state.Company = filled(this.#factory.createCompany(), reply.Company);
        // Read back from the state, so the Company has to be assigned first.
        const { Theme, ThemeType } = this.state.Company.CustomerAppSettings;
        this.#globals.setTheme(Theme, ThemeType);
      }
    }
    this.themeLoaded.set(true);
  }
}
