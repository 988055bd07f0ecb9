/*
 * Drives the discount settings page in a real browser against a test back-end, and compares what
 * is stored with what was clicked. openLabels signs in, may change the first label, and then
 * renders; addRules works the menu as a user would. The tests poll the stored record after a save,
 * because saving goes on after the click returns.
 */
import { TestBed } from '@angular/core/testing';
import { StateProvider } from '@core/state/state-provider';
import { SHARED_PROVIDERS } from '@shared/providers/shared-providers';
import { render, WIDGET_PROVIDERS } from '@www/testing/render';
import { signInTestSession, skipResendPauses } from '@www/testing/test-session';
import { describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { DiscountSurchargeLabelsSettings } from './discount-surcharge-labels-settings';

const SENIORS = 'Seniors 10%';
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * A number input has the role spinbutton, not textbox.
 */
const number = (name: string) => page.getByRole('spinbutton', { name });

async function openLabels(changes: Record<string, unknown> = {}) {
  await page.viewport(1280, 1400);
  const { backend } = await signInTestSession({}, [...WIDGET_PROVIDERS, SHARED_PROVIDERS]);
  const state = TestBed.inject(StateProvider);
  // The label changes before the page is rendered, so that the editor starts from these values.
  state.Store?.SurchargeDiscountLabels[0].updateFrom(changes);
  await render(DiscountSurchargeLabelsSettings);
  const stored = () => backend.record<{ Rules?: string }>('SurchargeDiscountLabels', SENIORS);
  // Rules are stored as JSON text; a label without any reads as an empty object.
  const storedRules = async () => JSON.parse((await stored()).Rules ?? '{}') as object;
  return { backend, state, stored, storedRules };
}

async function addRules(...names: string[]): Promise<void> {
  for (const name of names) {
    // The menu closes after a choice, so it is opened again for the next rule.
    await button('Add rule').click();
    await page.getByRole('menuitem', { name }).click();
  }
}

describe('DiscountSurchargeLabelsSettings', () => {
  it('stores each rule with its first value, and never two that conflict', async () => {
    const { storedRules } = await openLabels();
    await addRules(
      'Available after the first visit',
      'Limit uses per customer',
      'Restrict to categories',
      'Minimum transaction total',
      'Expiry date',
      'Auto apply at Pay',
    );
    await button('Add rule').click();
    await expect.element(page.getByRole('menuitem')).toHaveTextContent('All rules added');
    // With nothing left to choose, a click on the backdrop closes the menu, which would otherwise
    // cover the page.
    document.querySelector<HTMLElement>('.cdk-overlay-backdrop')?.click();
    await expect.element(page.getByText(/then again on the entire transaction/)).toBeVisible();

    // A fraction is rounded down on its way into the rules, so 2 is expected below.
    await number('Maximum uses per customer').fill('2.7');
    await button('Save').click();
    // toEqual compares the whole object. NewCustomersOnly is false because it conflicts with the
    // first-visit rule, and the Swedish locale writes today's local date as year-month-day, the
    // stored form.
    await expect.poll(storedRules).toEqual({
      Enabled: true,
      AutoApply: true,
      MinTransactionTotal: 100,
      MaxUsesPerCustomer: 2,
      MinDaysSinceFirstVisit: 30,
      FirstVisitReference: 'CustomerAdded',
      NewCustomersOnly: false,
      CategoryIds: [],
      ExpiryDate: new Date().toLocaleDateString('sv'),
    });
    // Saved with an empty CategoryIds, the category rule does not keep its row.
    await expect.element(page.getByRole('group', { name: 'Restrict to categories' })).not.toBeInTheDocument();
  });

  it('does not bring switched-off values into force with a new rule, and switches off with the last', async () => {
    // AutoApply is left over from a time when the rules were off. Adding another rule has to clear
    // it, or the label would start to apply itself.
    const { storedRules } = await openLabels({ Rules: '{"Enabled":false,"AutoApply":true}' });
    await addRules('New customers only');
    await button('Save').click();
    await expect.poll(storedRules).toMatchObject({ Enabled: true, NewCustomersOnly: true, AutoApply: false });
    await expect.element(button('Add new surcharge / discount')).toBeEnabled();
    // One row is left, so the name finds a single button. Removing it leaves no rules, which turns
    // Enabled off.
    await button('Remove rule').click();
    await button('Save').click();
    await expect.poll(storedRules).toMatchObject({ Enabled: false, NewCustomersOnly: false });
  });

  it('turns a percentage into an amount, which cannot apply to a single item', async () => {
    const { stored } = await openLabels();
    await page.getByRole('radio', { name: 'Amount' }).click();
    await button('Save').click();
    await expect.element(page.getByText('-$10.00 Discount')).toBeVisible();
    // The -10 moves from Percentage to Amount with its sign, so the label stays a discount.
    expect(await stored()).toMatchObject({ Amount: -10, Percentage: 0, SingleItem: false });
  });

  it('keeps a label whose deletion fails', async () => {
    const { backend, state } = await openLabels();
    skipResendPauses();
    await backend.fail({ path: 'SurchargeDiscountLabels' });
    await button('Delete surcharge / discount').first().click();
    await expect.element(page.getByText(/Could not delete/)).toBeVisible();
    // The label is still first in the store's list, and the busy state has ended despite the
    // failure.
    expect([state.Store?.SurchargeDiscountLabels[0].Name, state.IsBusy]).toEqual([SENIORS, false]);
  });
});
