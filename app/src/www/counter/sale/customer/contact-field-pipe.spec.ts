/*
 * Checks the text that the contact pipe gives for phone numbers, extra data and a plain field.
 */
import { TestBed } from '@angular/core/testing';
import { NameValue } from '@core/utilities/name-value';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { setUpWidgets } from '@www/testing/render';
import { expect, it } from 'vitest';
import { ContactFieldPipe } from './contact-field-pipe';

// "Ext-Phones off after" also contains "Phones", so it shows that the prefix is looked at first.
it.each([
  ['Phones', '111 | 222'],
  ['Ext-Phones off after', '8 PM'],
  ['Ext-Email', 'Never'],
  ['Email', 'ann@x.io'],
])('reads the pinned field "%s"', (key, text) => {
  setUpWidgets();
  const contact = filled(TestBed.inject(ModelFactory).createContact(), {
    Email: 'ann@x.io',
    Phones: JSON.stringify([{ Number: '111' }, { Number: '222' }]),
  });
  // "Email" is both a field of the contact and a name in its extra data. The key "Email" must give
  // the address, and "Ext-Email" the value "Never".
  contact.ExtraDataArray = [
    new NameValue({ Name: 'Phones off after', Value: '8 PM' }),
    new NameValue({ Name: 'Email', Value: 'Never' }),
  ];
  expect(TestBed.runInInjectionContext(() => new ContactFieldPipe()).transform(contact, key)).toBe(text);
});
