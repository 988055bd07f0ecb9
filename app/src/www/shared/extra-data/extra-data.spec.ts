/*
 * Renders the extra field editor for one required field and checks what it shows and what it
 * emits. A shared helper sets up the company and the component, then returns the emitted values
 * and a subject that triggers validation. The cases cover stored date forms, typed dates, refused
 * characters and the error for a missing value.
 */
import { TestBed } from '@angular/core/testing';
import { useCulture } from '@core/utilities/dates';
import type { Company } from '@model/company/company';
import { ExtraFieldType } from '@model/company/extra-field';
import { setUpWidgets } from '@www/testing/render';
import { Subject } from 'rxjs';
import { afterEach, describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { ExtraData } from './extra-data';

async function show(Type: ExtraFieldType, efValue = '') {
  const field = { ExtraFieldId: 'id', Name: 'Fitting', Type, IsRequired: true, DefaultValue: '["Slim"]' };
  setUpWidgets().Company = { ExtraFields: [field] } as Company;
  const fixture = TestBed.createComponent(ExtraData);
  const validate = new Subject<void>();
  const sent: string[] = [];
  for (const [name, value] of Object.entries({ key: 'id', efValue, validate }))
    fixture.componentRef.setInput(name, value);
  fixture.componentInstance.efValueChange.subscribe((value) => sent.push(value));
  await fixture.whenStable();
  return { sent, validate };
}

describe('ExtraData', () => {
  // The culture outlives a single test, so it is put back after each.
  afterEach(() => useCulture('en'));

  it.each([
    [ExtraFieldType.Date, '2024-02-01', '01/02/2024'],
    [ExtraFieldType.Date, '01/02/2024', '01/02/2024'],
    [ExtraFieldType.Date, '12/31/2024', '12/31/2024'],
    [ExtraFieldType.DateTime, '2024-12-31 14:05', '31/12/2024 02:05 PM'],
    [ExtraFieldType.DateTime, '31/12/2024 2:05 PM', '31/12/2024 02:05 PM'],
  ])('of type %i shows %s as %s, leaves it as it is, and can be cleared', async (type, stored, expected) => {
    // This culture puts the day first: "01/02/2024" is 1 February, while "12/31/2024" is no date
    // and appears as stored.
    await useCulture('en-AU');
    const { sent } = await show(type, stored);
    // The inner text of a page leaves out what an input holds, so both are searched.
    const shown = () => document.body.innerText + document.querySelector('input')?.value;
    await expect.poll(shown).toContain(expected);
    await page.getByRole('button', { name: 'Clear Fitting' }).click();
    // The stored text is emitted unchanged after the first render, and the empty one by the clear
    // button.
    expect(sent).toEqual([stored, '']);
  });

  it('keeps a date in the same form whatever the culture of the store', async () => {
    const { sent } = await show(ExtraFieldType.Date);
    await page.getByRole('textbox').fill('1/2/2024');
    await userEvent.keyboard('{Tab}');
    // Typed with the day first, yet emitted as year, month and day.
    expect(sent.at(-1)).toBe('2024-02-01');
  });

  it('refuses quotes and colons', async () => {
    const { sent } = await show(ExtraFieldType.Text);
    await userEvent.type(page.getByRole('textbox'), `a:'"b`);
    // The three refused characters cause no emission at all, not even a repeated "a".
    expect(sent).toEqual(['a', 'ab']);
  });

  it.each([0, 1, 2, 3])('of type %i shows that a value is missing when asked to', async (type) => {
    const { validate } = await show(type);
    await expect.element(page.getByText('Fitting is required')).not.toBeInTheDocument();
    validate.next();
    await expect.element(page.getByText('Fitting is required')).toBeVisible();
  });
});
