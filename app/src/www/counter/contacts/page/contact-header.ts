/*
 * Prepares what the contact card shows from the contact and totals given to it. The name and the
 * phone test are computed from the contact, while room for the totals depends on the view size in
 * the shared state. An effect hands each new contact's e-mail address to EmailHealth, which keeps
 * any delivery problem in its own signal.
 */
import { Component, computed, effect, inject, input, signal, untracked } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import type { Contact } from '@model/contact/contact';
import { UserIdToDisplayNamePipe } from '@model/pipes/user-id-to-display-name-pipe';
import { AddressPipe } from '@shared/address/address-pipe';
import { NavigationLink } from '@shared/address/navigation-link';
import { ClickToCall } from '@shared/click-to-call/click-to-call';
import { KIT } from '@shared/kit';
import { ExtraValuePipe } from '@shared/pipes/extra-value-pipe';
import { StoreIdToNamePipe } from '@shared/pipes/lookup-pipes';
import { SavedCards } from '@www/payments/saved-cards/saved-cards';
import type { Observable } from 'rxjs';
import type { Total } from './contact-totals';
import { EmailHealth } from './email-health';

/** The card of the contact page: how to reach the contact, its details and its totals. */
@Component({
  selector: 'contact-header',
  imports: [
    AddressPipe,
    ClickToCall,
    ExtraValuePipe,
    KIT,
    NavigationLink,
    SavedCards,
    StoreIdToNamePipe,
    UserIdToDisplayNamePipe,
  ],
  templateUrl: './contact-header.html',
  styleUrl: './contact-header.scss',
})
export class ContactHeader {
  readonly contact = input.required<Contact>();
  readonly totals = input<Total[]>([]);
  readonly customerChanged = input<Observable<Contact>>();

  readonly #state = inject(StateProvider);

  /**
   * EmailHealth calls inject in its fields, so it has to be created here, while the component
   * itself is being constructed.
   */
  protected readonly health = new EmailHealth();
  protected readonly healthHint = 'Email delivery problem — click for details and to unblock';
  protected readonly showDetails = signal(false);
  protected readonly hasRoomForTotals = computed(() => (this.#state.currentViewSize ?? ViewSize.XS) > ViewSize.GTXS);
  /**
   * Empty parts leave no double spaces: "Ms", "Ann", no middle name and "Lee" give "Ms Ann Lee".
   * DisplayName serves only when all four parts are empty.
   */
  protected readonly fullName = computed(() => {
    const { Title, FirstName, MiddleName, LastName, DisplayName } = this.contact();
    return [Title, FirstName, MiddleName, LastName].filter(Boolean).join(' ') || DisplayName;
  });
  protected readonly hasPhone = computed(() => this.contact().PhonesList.some((phone) => phone.Number));

  constructor() {
    effect(() => {
      const { Email } = this.contact();
      // Only the contact may run this effect again; signals touched by the check must not become
      // its dependencies.
      untracked(() => void this.health.checkEmailHealth(Email));
    });
  }
}
