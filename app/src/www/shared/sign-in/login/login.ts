import { Component, effect, inject, input, output, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Title } from '@angular/platform-browser';
import { ActivatedRoute } from '@angular/router';
import { AuthProvider } from '@core/session/auth-provider';
import { StateProvider } from '@core/state/state-provider';
import { Utilities } from '@core/utilities/utilities';
import { TranslatePipe } from '@ngx-translate/core';
import { delay, map, tap } from 'rxjs';
import { KIT } from '../../kit';
import { LogInFlow } from '../log-in-flow';
import { PublicStore } from '../public-store';
import { SignInCard } from '../sign-in-card/sign-in-card';

/** A log-out that led here clears the store id half a second later. */
const STORE_ID_DELAY_MS = 1000;

/** The log-in card with user name and password. Under an address with a store id it takes that store's look. */
@Component({
  selector: 'login',
  imports: [KIT, SignInCard, TranslatePipe],
  providers: [LogInFlow],
  templateUrl: './login.html',
})
export class LoginComponent {
  /** Off: the host shows a sign-up form of its own. */
  readonly footerLinks = input(true);
  readonly onSignup = output();

  readonly #publicStore = inject(PublicStore);
  protected readonly auth = inject(AuthProvider);
  protected readonly flow = inject(LogInFlow);
  protected readonly state = inject(StateProvider);

  protected readonly userName = signal('');
  protected readonly password = signal('');
  protected readonly themeLoaded = signal(false);

  constructor() {
    this.state.IsBusy = false;
    inject(Title).setTitle(`${this.state.appName} - Login`);
    this.flow.signupWanted.subscribe(() => this.signupClicked());
    inject(ActivatedRoute)
      .paramMap.pipe(
        map((params) => Utilities.normalizeGuidParam(params.get('storeId') ?? undefined)),
        tap((storeId) => void this.#loadTheme(storeId)),
        delay(STORE_ID_DELAY_MS),
        takeUntilDestroyed(),
      )
      .subscribe((storeId) => (this.state.currentStoreId = storeId));
    // A customer who came here by Back is logged out only now, which drops the store.
    const { paramMap } = inject(ActivatedRoute).snapshot;
    effect(() => {
      if (!this.themeLoaded() || this.state.Store) return;
      void this.#publicStore.load(Utilities.normalizeGuidParam(paramMap.get('storeId') ?? undefined));
    });
  }

  protected signupClicked(): void {
    if (this.footerLinks()) this.flow.openSignUp();
    this.onSignup.emit();
  }

  async #loadTheme(storeId: string | undefined): Promise<void> {
    this.state.currentStoreId = storeId;
    await this.#publicStore.load(storeId);
    this.themeLoaded.set(true);
  }
}
