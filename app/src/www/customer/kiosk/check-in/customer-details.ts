import type { Contact } from '@model/contact/contact';
import { hasName } from '@model/contact/namesakes';
import { isNameField, shownDetail, withTyped } from '@model/contact/typed-details';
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

const isName = ({ matchingFieldName }: EntryField) => isNameField(matchingFieldName);
const isChanged = ({ text, known }: EntryField) => !!text?.trim() && text !== known;

/**
 * Who checks in, as they describe themselves now. An empty box leaves its field as it is, and so does one that is unchanged.
 * A name that is typed over the one on show can be that of somebody else with the same number. Whether it is a new customer's or
 * corrects a known one's, the staff tell.
 */
export function describedCustomer(
  factory: ModelFactory,
  customers: readonly Contact[],
  boxes: readonly EntryField[],
): Contact {
  const [shown] = customers;
  const name = boxes.flatMap((box) => (isName(box) && box.text?.trim()) || []).join(' ');
  const isRenamed = boxes.some((box) => isName(box) && isChanged(box));
  const customer = isRenamed ? (customers.find((one) => hasName(one, name)) ?? customers[customers.length - 1]) : shown;
  const isTaken = (box: EntryField) =>
    isName(box) && customer !== shown ? !!box.text?.trim() && !hasName(customer, name) : isChanged(box);

  const typed = Object.fromEntries(
    boxes.filter(isTaken).map(({ matchingFieldName, text }) => [matchingFieldName, text?.trim()]),
  );
  const described = withTyped(filled(factory.createContact(), customer), typed);
  if (shown.Id) Object.assign(described, { typed, shownContactId: shown.ContactId });
  return described;
}
