/*
 * Prepares a contact for display as labelled rows. The list of labels and fields is fixed; the
 * component pairs each with the value of the given customer and leaves out the empty ones.
 */
import { booleanAttribute, Component, computed, inject, input, type OnInit } from '@angular/core';
import { LogProvider } from '@core/log/log-provider';
import type { Contact } from '@model/contact/contact';
import { UserIdToDisplayNamePipe } from '@model/pipes/user-id-to-display-name-pipe';
import { ClickToCall } from '@shared/click-to-call/click-to-call';
import { KIT } from '@shared/kit';
import { ExtraValuePipe } from '@shared/pipes/extra-value-pipe';
import { StoreIdToNamePipe } from '@shared/pipes/lookup-pipes';
import { SavedCards } from '@www/payments/saved-cards/saved-cards';

/**
 * The rows appear in this order. The constant typing lets the compiler check each field name
 * against Contact.
 */
const DETAILS = [
  ['Title: ', 'Title'],
  ['First name: ', 'FirstName'],
  ['Middle name: ', 'MiddleName'],
  ['Last name: ', 'LastName'],
  ['DOB: ', 'birthday'],
  ['Email: ', 'Email'],
  ['Website: ', 'Website'],
  ['Street: ', 'Street'],
  ['City/Suburb: ', 'CitySuburb'],
  ['Zip/Post code: ', 'ZipPostCode'],
  ['Country: ', 'Country'],
  ['Notes: ', 'Notes'],
] as const;

/** A customer's details in a panel, under whatever the host puts inside. */
@Component({
  selector: 'customer',
  imports: [ClickToCall, ExtraValuePipe, KIT, SavedCards, StoreIdToNamePipe, UserIdToDisplayNamePipe],
  templateUrl: './customer-card.html',
  styleUrl: './customer-card.scss',
})
export class CustomerCard implements OnInit {
  readonly customer = input.required<Contact>();
  /**
   * The bare attribute is enough: an empty string becomes true, while the text "false" becomes
   * false.
   */
  readonly expanded = input(false, { transform: booleanAttribute });

  readonly #log = inject(LogProvider);

  /**
   * A contact with just a first name and an email gives two rows, because null, undefined and
   * empty text are filtered out.
   */
  protected readonly details = computed(() =>
    DETAILS.map(([label, field]) => ({ label, value: this.customer()[field] })).filter(({ value }) => value),
  );

  /**
   * A required input has no value in the constructor yet, so the customer is logged here.
   */
  ngOnInit(): void {
    this.#log.log(['Customer details: ', this.customer()]);
  }
}
