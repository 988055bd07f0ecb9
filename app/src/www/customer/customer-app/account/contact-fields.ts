import { booleanAttribute, Component, computed, inject, input } from '@angular/core';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { ADDRESSES } from '@core/utilities/mail-addresses';
import type { Address } from '@model/contact/address';
import type { Contact } from '@model/contact/contact';
import { AddressAutocomplete } from '@shared/address/address-autocomplete';
import { KIT } from '@shared/kit';
import { JOIN_ENCLOSING_FORM } from '@shared/records/enclosing-form';

/** What customers enter about themselves, edited in place. The host's content follows the e-mail address. */
@Component({
  selector: 'contact-fields',
  imports: [AddressAutocomplete, KIT],
  viewProviders: [JOIN_ENCLOSING_FORM],
  templateUrl: './contact-fields.html',
  host: { class: 'form-grid' },
})
export class ContactFields {
  /** It needs one phone entry. */
  readonly contact = input.required<Contact>();
  readonly postCodeError = input('Zip/Postcode is required');
  /** The store may have entered more than the one that the customer logs in with. */
  readonly severalAddresses = input(false, { transform: booleanAttribute });

  readonly #log = inject(LogProvider);
  protected readonly state = inject(StateProvider);
  protected readonly emailPattern = computed(() => (this.severalAddresses() ? ADDRESSES : this.state.emailPattern));
  protected readonly phoneRequired = computed(() => !!this.state.Company?.CustomerAppSettings.EnforcePhone);
  protected readonly addressRequired = computed(() => !!this.state.Company?.CustomerAppSettings.EnforceAddress);

  protected addressSelected(address: Address): void {
    this.#log.log(['Address received from address auto complete:', address]);
    this.contact().updateAddress(address);
    this.#log.log('Address applied to fields and should show up immediately.');
  }

  protected addressTyped(): void {
    this.contact().forgetPosition();
  }
}
