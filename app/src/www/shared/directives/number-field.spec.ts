/*
 * Types into fields in a real browser and compares three things: what the model receives, what the
 * field shows and whether the form is valid. Each test starts with setUp, because the store's
 * culture decides how the same text is read. The host offers an amount, a count with limits and a
 * code kept as text, and its output element carries the form's validity to the page.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { FormsModule } from '@angular/forms';
import { ModelFactory } from '@model/model-factory';
import { render, setUpWidgets } from '@www/testing/render';
import { describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { NumberField } from './number-field';

@Component({
  imports: [FormsModule, NumberField],
  template: `
    <form #form="ngForm">
      <input moneyField name="price" aria-label="Price" [(ngModel)]="price" />
      <input numberField name="count" aria-label="Count" min="0" [max]="most()" [(ngModel)]="count" />
      <input numberField asText name="code" aria-label="Code" pattern="0\\d+" [(ngModel)]="code" />
      <output>{{ form.valid }}</output>
    </form>
  `,
})
class Host {
  /**
   * Bound to the limit, so that a test can move it after the count has been typed.
   */
  readonly most = signal(3000);
  readonly price = signal<number | null>(37.5);
  readonly count = signal<number | null>(2);
  readonly code = signal('');
}

/**
 * The store is in place before rendering, because the first value is already written by its
 * culture.
 */
async function setUp(culture: string) {
  const state = setUpWidgets();
  state.Store = Object.assign(TestBed.inject(ModelFactory).createStore(), { Culture: culture });
  return (await render(Host)).componentInstance;
}

/**
 * The directive gives its inputs this role; they would not be found as text boxes.
 */
const field = (name: string) => page.getByRole('spinbutton', { name });
const isValid = (valid: boolean) => expect.element(page.getByRole('status')).toHaveTextContent(String(valid));

/**
 * Selects everything first, so the text replaces the old value wherever the click left the caret.
 * The field keeps the focus, and so the raw text, until a Tab or a click elsewhere.
 */
async function type(name: string, text: string): Promise<void> {
  await field(name).click();
  await userEvent.keyboard(`{Control>}a{/Control}${text}`);
}

describe('NumberField', () => {
  it("reads what is typed by the store's culture, and shows what it has understood", async () => {
    const host = await setUp('de-DE');
    await expect.element(field('Price')).toHaveValue('37,50');

    await type('Price', '12.5');
    await expect.element(field('Price')).toHaveValue('12.5');
    expect(host.price()).toBe(12.5);
    // In German a dot before three digits groups thousands, whereas the single digit in "12.5"
    // made it a decimal mark. Clicking here also takes the focus from the price, which is then
    // rewritten as 12,50.
    await type('Count', '1.250');
    expect(host.count()).toBe(1250);
    await expect.element(field('Price')).toHaveValue('12,50');

    await type('Count', '33 %{Tab}');
    expect(host.count()).toBe(33);
    await expect.element(field('Count')).toHaveValue('33');

    await type('Price', '۱۲٫۲۵{Tab}');
    expect(host.price()).toBe(12.25);
    await expect.element(field('Price')).toHaveValue('12,25');
  });

  it('refuses what is ambiguous, and what is no number', async () => {
    const host = await setUp('fr-FR');
    await isValid(true);
    // French uses the dot for neither purpose, so both 1.25 and 1250 remain possible and the model
    // gets null. The question appears only when the field is left.
    await type('Price', '1.250');
    await isValid(false);
    expect(host.price()).toBeNull();
    await userEvent.keyboard('{Tab}');
    await expect.element(page.getByText('Is "1.250" 1,25 or 1250,00? Please enter one of these.')).toBeVisible();

    // The count dropped its percent sign, but an amount keeps it and so has no reading at all.
    await type('Price', '10%');
    await isValid(false);
    await userEvent.keyboard('{Tab}');
    await expect.element(page.getByText('"10%" is not a number.', { exact: false })).toBeVisible();
    await type('Price', '{Delete}');
    await isValid(true);
  });

  it('asks what a copied amount means where the culture writes it in another way', async () => {
    const host = await setUp('es-CL');
    // The field learns of a paste from the event's inputType, so the event is built by hand.
    const paste = (text: string) => {
      const input = field('Price').element() as HTMLInputElement;
      input.value = text;
      input.dispatchEvent(new InputEvent('input', { inputType: 'insertFromPaste' }));
    };
    paste('$12,500.00');
    expect(host.price()).toBe(12_500);
    // Typed, the comma is Chile's decimal mark and gives 12.5. Pasted, the text may follow another
    // culture, so 12500 is possible too.
    paste('12,500');
    expect(host.price()).toBeNull();
    await isValid(false);
    await type('Price', '12,500');
    expect(host.price()).toBe(12.5);
  });

  it('keeps to its limits, also when they change, and the arrow keys step all but money', async () => {
    const host = await setUp('en-AU');
    await type('Count', '3001');
    await isValid(false);
    // No key is pressed here: the changed input alone makes the form validate 3001 again.
    host.most.set(4000);
    await isValid(true);
    await type('Count', '-1');
    await isValid(false);
    // The first arrow reaches 0, and the other two would pass the minimum and do nothing.
    await type('Count', '1{ArrowDown}{ArrowDown}{ArrowDown}');
    expect(host.count()).toBe(0);
    await userEvent.keyboard('{ArrowUp}');
    expect(host.count()).toBe(1);
    await expect.element(field('Count')).toHaveAttribute('aria-valuenow', '1');

    await type('Price', '20{ArrowUp}');
    expect(host.price()).toBe(20);
  });

  it('refuses a negative number, unless it takes the place of one', async () => {
    const host = await setUp('en-AU');
    await type('Price', '-5');
    await isValid(false);
    // A negative value from the model lifts the lower limit of 0, and typing does not bring it
    // back.
    host.price.set(-7);
    await expect.element(field('Price')).toHaveValue('-7.00');
    await isValid(true);
    await type('Price', '-5');
    await isValid(true);
  });

  it('has what is typed replace its value, until the user has typed or clicks again to correct it', async () => {
    const host = await setUp('en-AU');
    host.price.set(12_000);
    await expect.element(field('Price')).toHaveValue('12,000.00');
    await field('Count').click();
    // Going back by keyboard selects the whole amount, so 15 replaces it.
    await userEvent.keyboard('{Shift>}{Tab}{/Shift}15');
    expect(host.price()).toBe(15);

    (field('Count').element() as HTMLInputElement).focus();
    // The value arrives after the focus, and must be selected again for the 3 to replace it.
    host.count.set(7);
    await expect.element(field('Count')).toHaveValue('7');
    await field('Count').click();
    await userEvent.keyboard('3');
    // Typing has begun the correction, so this click keeps the caret and 4 is added to 3.
    await field('Count').click();
    await userEvent.keyboard('{End}4');
    expect(host.count()).toBe(34);

    await field('Price').click();
    // The second click ends the selection, so the 2 goes before "15.00" and makes 215.
    await field('Price').click();
    await userEvent.keyboard('{Home}2');
    expect(host.price()).toBe(215);
  });

  it('refuses an amount that is finer than the currency, unless the stored one is too', async () => {
    const host = await setUp('en-AU');
    await type('Price', '0.0012{Tab}');
    expect(host.price()).toBeNull();
    await isValid(false);
    await expect.element(page.getByText('"0.0012" has too many decimals for an amount.')).toBeVisible();

    // The stored amount has three decimals, which allows three in its replacement.
    host.price.set(0.125);
    await expect.element(field('Price')).toHaveValue('0.125');
    await type('Price', '0.135');
    expect(host.price()).toBe(0.135);
  });

  it('gives a text where its zeros count', async () => {
    const host = await setUp('en-AU');
    // As a number this would be 412 and fail the pattern, which wants a leading zero.
    await type('Code', '۰۴۱۲{Tab}');
    expect(host.code()).toBe('0412');
    await expect.element(field('Code')).toHaveValue('0412');
    await isValid(true);
  });
});
