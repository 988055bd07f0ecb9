/*
 * Drives the store and user pickers in a real browser, by the roles and names that a user would
 * meet. State is filled in before each render, and the outcome is read from the host component,
 * its form or the picker's output. The user picker sits inside a form of its own host, because its
 * part in validation can only be seen there.
 */
import { Component, viewChild } from '@angular/core';
import { FormsModule, NgForm } from '@angular/forms';
import type { Store } from '@model/store/store';
import { render, setUpWidgets } from '@www/testing/render';
import { describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { MultiStorePicker } from './multi-store-picker';
import { UserPicker } from './user-picker';

@Component({
  imports: [FormsModule, UserPicker],
  template: `<form><user-picker placeholder="With" required [(selectedUser)]="user" /></form>`,
})
class Booking {
  readonly form = viewChild.required(NgForm);
  user?: string | null;
}

const option = (name: string) => page.getByRole('option', { name });
const storeUser = (name: string, IsActive: boolean, accountActive: boolean) => ({
  IsActive,
  User: { UserId: name.toLowerCase(), DisplayName: name, IsActive: accountActive },
});

describe('store pickers', () => {
  it('offers active users only, and keeps its form invalid until one is chosen', async () => {
    // Only Ann passes: Bob is inactive in the store, and Cy's own account is inactive. Both flags
    // have to be true.
    const StoreUsers = [storeUser('Ann', true, true), storeUser('Bob', false, true), storeUser('Cy', true, false)];
    setUpWidgets().Store = { StoreUsers } as Store;
    const booking = (await render(Booking)).componentInstance;
    await page.getByRole('combobox').click();
    expect(booking.form().valid).toBe(false);

    // The click needs a single match, so it also shows that neither Bob, Cy nor an unselect entry
    // is offered yet.
    await page.getByRole('option').click();
    expect([booking.user, booking.form().valid]).toEqual(['ann', true]);
    await page.getByRole('combobox').click();
    await option('Not selected').click();
    expect(booking.user).toBeFalsy();
  });

  it.each([
    [['All stores'], ['All', 'North', 'South']],
    [['All stores', 'North'], ['South']],
    [
      ['South', 'North'],
      ['All', 'North', 'South'],
    ],
    [['North', 'South', 'All stores'], []],
  ])('reports %j once, on closing, as %j', async (clicks, expected) => {
    setUpWidgets().userStoreList = ['North', 'South'].map((Name) => ({ Name, StoreId: Name }) as Store);
    const reported = vi.fn();
    (await render(MultiStorePicker)).componentInstance.selectionChange.subscribe(reported);
    await page.getByRole('combobox').click();
    // For 'All stores' then 'North', the first click ticks everything. The second leaves 'All' and
    // 'South' ticked, and since 'All' itself did not change, only 'South' remains.
    for (const name of clicks) await option(name).click();
    await userEvent.keyboard('{Escape}');
    await expect.poll(() => reported.mock.calls).toEqual([[expected]]);
  });
});
