/*
 * Runs the message widgets in a browser against a small store, and checks what they emit after
 * real clicks and typing; the recipient list is checked as a plain function. Whether a test sees a
 * widget's first emission depends on when it subscribes: before the first rendering or after it.
 */
import { TestBed } from '@angular/core/testing';
import { EmptyGuid } from '@core/utilities/guid';
import type { Store } from '@model/store/store';
import { render, setUpWidgets } from '@www/testing/render';
import { beforeEach, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { AttributesSelector } from './attributes-selector';
import { CategoriesSelector } from './categories-selector';
import { MultiEmail } from './multi-email';
import { recipientOptions } from './recipient-options';

// The store is set anew for each test, before any widget reads it.
beforeEach(() => {
  setUpWidgets().Store = {
    Attributes: [{ AttributeId: 'colour', Name: 'Colour' }],
    Categories: ['a', 'b'].map((CategoryId) => ({ CategoryId, Name: `Category ${CategoryId}` })),
  } as Store;
});

it('tidies a stored attribute list, and takes an attribute only once', async () => {
  const emitted: string[] = [];
  // Created without the render helper, so that the subscription below is in place before the first
  // emission, which the expected list includes.
  const fixture = TestBed.createComponent(AttributesSelector);
  fixture.componentRef.setInput('attributesJson', JSON.stringify(['', EmptyGuid, 'gone']));
  fixture.componentInstance.attributesJsonChange.subscribe((json) => emitted.push(json));
  // The second round picks the same attribute again. It must bring up the message and emit
  // nothing.
  for (let times = 0; times < 2; times++) {
    await page.getByRole('button', { name: 'Add attribute' }).click();
    await page.getByRole('menuitem', { name: 'Colour' }).click();
  }
  await expect.element(page.getByText('Attribute "Colour" has already been added.')).toBeVisible();
  await page.getByRole('button', { name: 'Remove Deleted attribute' }).click();
  // One emission for the tidied start, one for the added colour, and one for the removal.
  expect(emitted).toEqual(['["gone"]', '["gone","colour"]', '["colour"]']);
});

it('keeps categories in the order of the store, and clears them for all transactions', async () => {
  const emitted: string[] = [];
  // The subscription comes after rendering, so the tidied ["b"] from the start is not among the
  // emissions.
  const fixture = await render(CategoriesSelector, { categoriesJson: '["gone","b"]' });
  fixture.componentInstance.categoriesJsonChange.subscribe((json) => emitted.push(json));
  await page.getByText('Category a').click();
  await page.getByText('Include all transactions').click();
  // Category a is ticked after b but comes first, because the ids are collected in store order.
  expect(emitted).toEqual(['["a","b"]', '[]']);
});

it('emits only valid addresses, trimmed', async () => {
  let emitted = '';
  const fixture = await render(MultiEmail, { multiEmail: 'a@shop.example,', placeholder: 'To' });
  fixture.componentInstance.multiEmailChange.subscribe((list) => (emitted = list));
  // Fills the last field and leaves it with the Tab key, as the value counts only once the field
  // is left.
  const leaveWith = async (text: string) => {
    await page.getByRole('textbox').last().fill(text);
    await userEvent.tab();
    return emitted;
  };
  // The trailing comma of the input gave a second, blank field, which is the one filled here.
  expect(await leaveWith('nonsense')).toBe('a@shop.example');
  expect(await leaveWith(' b@shop.example ')).toBe('a@shop.example,b@shop.example');
  await page.getByRole('button', { name: 'Remove email' }).first().click();
  // Removing an entry emits at once, without another edit.
  expect(emitted).toBe('b@shop.example');
});

it.each([
  ['Transaction', true, 'Customer', [0, 1, 2, 10, 20, 30]],
  ['Transaction', false, 'Customer', [0, 1, 2]],
  ['Register', true, 'No recipient', [0, 1]],
  ['Employee Schedule / Roster', true, 'No recipient', [0, 1, 2, 40]],
])('offers the recipients of %s (progress tracking %s)', (type, tracksProgress, first, values) => {
  // Comparing the values as a list checks their order as well as which ones are on offer.
  const options = recipientOptions(type, tracksProgress);
  expect([options[0].text, options.map(({ value }) => value)]).toEqual([first, values]);
});
