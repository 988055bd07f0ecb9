/*
 * Puts the company page together from its parts. The component itself provides CompanyDraft, so
 * the parts below it that inject the draft share one working copy, and a new visit to the page
 * opens another. Providing it in a part instead would split the edits over several copies.
 */
import { Component, inject } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { Utilities } from '@core/utilities/utilities';
import { TranslatePipe } from '@ngx-translate/core';
import { KIT } from '@shared/kit';
import { RouteCredit } from '@www/counter/calendar/route/route-credit';
import { CompanyStaff } from '../company-staff';
import { ExtraFieldSettings } from '../extra-fields/extra-field-settings';
import { PayStructuresTab } from '../pay-structures/pay-structures-tab';
import { AccountDeletion } from './account-deletion';
import { CompanyDraft } from './company-draft';
import { LocalCache } from './local-cache';
import { PinnedFields } from './pinned-fields';
import { TextCredit } from './text-credit';
import { TrustedDevices } from './trusted-devices';

/** What holds for the whole company rather than for one store. */
@Component({
  selector: 'company-settings',
  imports: [
    AccountDeletion,
    ExtraFieldSettings,
    KIT,
    LocalCache,
    PayStructuresTab,
    PinnedFields,
    RouteCredit,
    TextCredit,
    TranslatePipe,
    TrustedDevices,
  ],
  providers: [CompanyDraft],
  templateUrl: './company-settings.html',
  styleUrl: '../account.scss',
  host: { class: 'page' },
})
export class CompanySettings {
  protected readonly draft = inject(CompanyDraft);
  protected readonly staff = inject(CompanyStaff);
  protected readonly state = inject(StateProvider);

  constructor() {
    // Field initialisers run before the constructor body, so the draft is already open at this
    // point; the call is given the state's company and not the draft.
    Utilities.initFields(this.state.Company);
  }
}
