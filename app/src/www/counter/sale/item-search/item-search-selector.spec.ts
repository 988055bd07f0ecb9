/*
 * Runs the search box in a browser against the test session's catalogue: it types, reads the
 * offered options and picks with the keyboard. The prices of all picks gather in one list, so each
 * later check also shows that no earlier pick was emitted twice.
 */
import { render, WIDGET_PROVIDERS } from '@www/testing/render';
import { signInTestSession } from '@www/testing/test-session';
import { describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { ItemSearchSelector } from './item-search-selector';

const options = () =>
  page
    .getByRole('option')
    .elements()
    .map((option) => option.textContent.trim());

describe('ItemSearchSelector', () => {
  it('offers no bundles, variants or add-ons, and gives a plain item at once and a family by its variant', async () => {
    await signInTestSession({}, WIDGET_PROVIDERS);
    const fixture = await render(ItemSearchSelector, { placeholder: 'Pick an item' });
    const prices: number[] = [];
    fixture.componentInstance.itemSelected.subscribe((item) => prices.push(item.RetailPrice));
    const box = page.getByRole('combobox', { name: 'Pick an item' });

    await box.fill('IN');
    // Case does not matter, and the text may stand anywhere in the name, as in "Dinner" or
    // "Curtains".
    await expect
      .poll(options)
      .toEqual(['Dinner suit', 'Evening gown', 'Wedding dress', 'Ironing', 'Curtains', 'Take in waist', 'Lint roller']);
    await userEvent.keyboard('{Enter}');
    await expect.poll(() => prices).toEqual([36]);
    await expect.element(box).toHaveValue('');

    await box.fill('doona');
    await expect.poll(options).toEqual(['Doona']);
    await userEvent.keyboard('{Enter}');
    // A family emits nothing until a variant is chosen; King is the one at 48.
    await page.getByRole('button', { name: 'King' }).click();
    await expect.poll(() => prices).toEqual([36, 48]);

    fixture.componentRef.setInput('includeAddOns', true);
    await box.fill('stain');
    await expect.poll(options).toEqual(['Stain removal']);
  });
});
