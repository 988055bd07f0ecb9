/*
 * Opens both selection dialogs through the real provider, clicks in them as a user would, and
 * checks what `afterClosed` emits. The lists are set on the component instance after opening, the
 * way an opener does it.
 */
import { TestBed } from '@angular/core/testing';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { NameValue } from '@core/utilities/name-value';
import { setUpWidgets } from '@www/testing/render';
import { firstValueFrom } from 'rxjs';
import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { Selector } from './selector';
import { SingleSelector } from './single-selector';

const named = (...names: string[]) => names.map((Name) => new NameValue({ Name }));
const button = (name: string) => page.getByRole('button', { name });

describe('selection dialogs', () => {
  beforeEach(() => void setUpWidgets());

  it('closes with the choice itself, also one that arrived after opening', async () => {
    const dialog = TestBed.inject(DialogProvider).openFullScreenNarrow(SingleSelector);
    const result = firstValueFrom(dialog.afterClosed());
    // Seeing the button proves that the dialog was rendered while its list was still empty.
    await expect.element(button('Cancel')).toBeVisible();
    const choices = named('Ann', 'Bob');
    dialog.componentInstance.choices.set(choices);
    await button('Bob').click();
    // `toBe` compares identity: the opener gets its own object back, not a copy.
    expect(await result).toBe(choices[1]);
  });

  it('ticks all, then none, and closes with the ticked items in list order', async () => {
    const dialog = TestBed.inject(DialogProvider).openFullScreenNarrow(Selector);
    const result = firstValueFrom(dialog.afterClosed());
    dialog.componentInstance.Items.set(named('Shirt', 'Suit', 'Tie'));

    await page.getByRole('checkbox', { name: 'Suit' }).click();
    // One of three is ticked at this point, so the first click on the button ticks the rest and
    // the second clears them all.
    await button('Select all').click();
    await expect.element(page.getByRole('checkbox', { checked: true })).toHaveLength(3);
    await button('Select all').click();
    await expect.element(button('Done')).toBeDisabled();

    // Tie is ticked before Shirt, yet the result must follow the list, with Shirt first.
    await page.getByRole('checkbox', { name: 'Tie' }).click();
    await page.getByRole('checkbox', { name: 'Shirt' }).click();
    await button('Done').click();
    expect(await result).toMatchObject([{ Name: 'Shirt' }, { Name: 'Tie' }]);
  });
});
