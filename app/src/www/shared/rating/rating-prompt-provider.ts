/*
 * Counts finished sales in localStorage and, at every threshold, asks first whether the user
 * enjoys the app and then whether they will rate it. A no to the first question leads to the
 * feedback screen, a yes to both opens the store page. Each answer is written back to the same
 * stored state, which decides at the next sale whether counting goes on at all.
 */
import { inject, Injectable, Injector } from '@angular/core';
import { DeviceService } from '@core/device/device-service';
import { LinkOpener } from '@core/device/link-opener';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { HelpScreens } from '@core/dialogs/help-screens';
import { StateProvider } from '@core/state/state-provider';
import { environment } from '@www/environments/environment';

const STORAGE_KEY = 'ratingPromptState';
const PROMPT_EVERY = 100;
const PROMPT_EVERY_TESTING = 2;
const MAX_DECLINES = 2;
const MAX_LATERS = 2;

/**
 * load() lays the stored values over these, so a field that is absent from storage still has a
 * number to count from.
 */
const DEFAULTS = { txCount: 0, outcome: '', declineCount: 0, laterCount: 0 };
type RatingState = typeof DEFAULTS;

/** Now and then asks for a review in the app store. What it remembers belongs to the device. */
@Injectable({ providedIn: 'root' })
export class RatingPromptProvider {
  readonly #device = inject(DeviceService);
  readonly #dialogs = inject(DialogProvider);
  readonly #injector = inject(Injector);
  readonly #links = inject(LinkOpener);
  readonly #state = inject(StateProvider);

  /** Finishing a sale never fails because of the prompt. */
  onTransactionFinished(): void {
    this.#promptIfDue().catch(() => undefined);
  }

  load(): RatingState {
    try {
      return { ...DEFAULTS, ...(JSON.parse(localStorage.getItem(STORAGE_KEY) ?? '{}') as Partial<RatingState>) };
    } catch {
      return { ...DEFAULTS };
    }
  }

  save(state: RatingState): void {
    try {
      localStorage.setItem(STORAGE_KEY, JSON.stringify(state));
    } catch {
      // Without storage the count never grows, so nobody is asked.
    }
  }

  async #promptIfDue(): Promise<void> {
    const { appName, appstoreLink, googlePlayLink, Store } = this.#state;
    const testing = !environment.production || !!Store?.DebugMode;
    // Both links are required whichever shop is used later. A sale that stops here is not counted
    // either.
    if (!(environment.isMobileApp || testing) || !appstoreLink || !googlePlayLink) return;
    if (!this.#countSale(testing ? PROMPT_EVERY_TESTING : PROMPT_EVERY)) return;

    if (!(await this.#ask(`Are you enjoying ${appName}?`, 'Yes!', 'Not so much'))) {
      this.#tally('declineCount');
      return this.#injector.get(HelpScreens).askForFeedback();
    }

    // Whatever is not iOS gets Google Play, including a browser in testing.
    const [shop, reviewPage] = this.#device.isiOS
      ? ['the App Store', `${appstoreLink}?action=write-review`]
      : ['Google Play', googlePlayLink];
    const rates = await this.#ask(`Would you like to rate ${appName} on ${shop}?`, 'Yes, rate now', 'Maybe later');
    if (!rates) return this.#tally('laterCount');
    // Loaded afresh, because sales may have been counted while the questions were open. Saved
    // before the link opens, so a failure there does not bring the question back.
    this.save({ ...this.load(), outcome: 'rated' });
    this.#links.openUrl(reviewPage);
  }

  /** True when it is time to ask. */
  #countSale(threshold: number): boolean {
    const state = this.load();
    // The two limits are counted apart: one decline and one postponement together do not end the
    // asking.
    if (state.outcome === 'rated' || state.declineCount >= MAX_DECLINES || state.laterCount >= MAX_LATERS) return false;
    // With a threshold of 100, a stored 99 makes this sale due and 98 does not. A count already
    // beyond the threshold, such as 57 when it is 2, is due at once.
    const isDue = state.txCount + 1 >= threshold;
    // Back to 0 before anything is asked, so sales made while a dialog is open start a new round.
    this.save({ ...state, txCount: isDue ? 0 : state.txCount + 1 });
    return isDue;
  }

  #tally(answer: 'declineCount' | 'laterCount'): void {
    const state = this.load();
    this.save({ ...state, [answer]: state[answer] + 1 });
  }

  #ask(title: string, yes: string, no: string): Promise<boolean> {
    return this.#dialogs.confirm({ title, text: '', yes, no });
  }
}
