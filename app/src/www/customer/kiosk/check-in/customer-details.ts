import type { Contact } from '@model/contact/contact';
import type { EntryField } from '@model/kiosk/entry-field';
import type { KioskSettings } from '@model/kiosk/kiosk-settings';
import type { ModelFactory } from '@model/model-factory';
import { boxLike } from '../entry/entry-boxes';

const PHONE = 'Phone';

/** The name boxes and the store's further ones, filled with what is known of the customer. */
export function detailBoxes(factory: ModelFactory, settings: KioskSettings, customer: Contact): EntryField[] {
  const known = (field: string) => {
    const value: unknown = Reflect.get(customer, field === PHONE ? 'Phone1' : field);
    return typeof value === 'string' ? value : '';
  };
  const nameBox = (label: string, field: string) =>
    Object.assign(factory.createEntryField('text', label, field, known(field), true), { capitalizeFirst: true });

  const names = settings.separateFirstLastName
    ? [nameBox(settings.firstNameLabel, 'FirstName'), nameBox(settings.lastNameLabel, 'LastName')]
    : [nameBox(settings.displayNameLabel, 'DisplayName')];
  return [...names, ...settings.customerFields.map((field) => boxLike(factory, field, known(field.matchingFieldName)))];
}

/** An empty box leaves its field as it is. */
export function takeDetails(customer: Contact, boxes: readonly EntryField[], settings: KioskSettings): void {
  for (const box of boxes) {
    const text = box.text?.trim();
    if (!text) continue;
    if (box.matchingFieldName === PHONE) customer.setFirstPhone(text);
    else Reflect.set(customer, box.matchingFieldName, text);
  }
  if (settings.separateFirstLastName)
    customer.DisplayName = `${customer.FirstName ?? ''} ${customer.LastName ?? ''}`.trim();
  if (!customer.Id) customer.createNameFieldsFromDisplayName();
}
