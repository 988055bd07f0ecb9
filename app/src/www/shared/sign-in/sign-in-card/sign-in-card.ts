import { Component, computed, inject, input } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { TranslatePipe } from '@ngx-translate/core';
import { EntryCard } from '@shared/entry-card/entry-card';
import { KIT } from '../../kit';
import { LogInFlow } from '../log-in-flow';

/** The card of both sign-in pages. It shows their form or, once there is a list of stores, the choice among them. */
@Component({
  selector: 'sign-in-card',
  imports: [EntryCard, KIT, TranslatePipe],
  templateUrl: './sign-in-card.html',
  styleUrl: './sign-in-card.scss',
  host: { role: 'main', '[hidden]': 'state.isNavigating || state.IsBusy' },
})
export class SignInCard {
  readonly heading = input.required<string>();
  readonly subheading = input.required<string>();
  readonly showLogo = input(true);
  readonly asksForPassword = input(true);

  protected readonly flow = inject(LogInFlow);
  protected readonly state = inject(StateProvider);
  protected readonly logo = computed(() => {
    const { Store, Company, currentStoreId, logoUrl, appName } = this.state;
    // A shop's customers see the shop's name, not ours.
    if (currentStoreId && Store && !Store.HeadingLogoUrl) return { url: '', text: Company?.Name ?? '' };
    return Store?.HeadingLogoUrl
      ? { url: Store.HeadingLogoUrl, text: 'logo' }
      : { url: logoUrl, text: `${appName} logo` };
  });
}
