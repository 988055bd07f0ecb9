import type { Contact } from '@model/contact/contact';
import { shownDetail, withTyped } from '@model/contact/typed-details';
import { filled } from '@model/entity';
import type { EntryField } from '@model/kiosk/entry-field';
import type { KioskSettings } from '@model/kiosk/kiosk-settings';
import type { ModelFactory } from '@model/model-factory';
import { boxLike } from '../entry/entry-boxes';

/** The name boxes and the store's further ones, filled with what is known of the customer. */
export function detailBoxes(factory: ModelFactory, settings: KioskSettings, customer: Contact): EntryField[] {
  // The store may know a customer by the display name alone.
  if (settings.separateFirstLastName) customer.createNameFieldsFromDisplayName();
  // Whoever is known by one word, such as a company, is not asked for a last name.
  const isRequired = !customer.DisplayName;
  const nameBox = (label: string, field: string) =>
    Object.assign(factory.createEntryField('text', label, field, '', isRequired), { capitalizeFirst: true });
  const names = settings.separateFirstLastName
    ? [nameBox(settings.firstNameLabel, 'FirstName'), nameBox(settings.lastNameLabel, 'LastName')]
    : [nameBox(settings.displayNameLabel, 'DisplayName')];

  const boxes = [...names, ...settings.customerFields.map((field) => boxLike(factory, field))];
  for (const box of boxes) {
    box.text = shownDetail(customer, box.matchingFieldName);
    if (customer.Id) box.known = box.text;
  }
  return boxes;
}

/** The customer as they describe themselves now. An empty box leaves its field as it is, and so does one that is unchanged. */
export function describedCustomer(factory: ModelFactory, customer: Contact, boxes: readonly EntryField[]): Contact {
  const changed = boxes.filter(({ text, known }) => text?.trim() && text !== known);
  const typed = Object.fromEntries(changed.map(({ matchingFieldName, text }) => [matchingFieldName, text?.trim()]));
  const described = withTyped(filled(factory.createContact(), customer), typed);
  if (customer.Id) described.typed = typed;
  return described;
}
