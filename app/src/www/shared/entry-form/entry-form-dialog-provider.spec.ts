/*
 * Drives the entry dialogs in a real browser page, with keys and clicks as a person would use
 * them. Each test turns the returned stream into a promise before it touches the page, then awaits
 * that promise after the dialog has closed. Together they cover pattern checks, suggestions, the
 * repeated PIN and the extra field editor.
 */
import { TestBed } from '@angular/core/testing';
import { StateProvider } from '@core/state/state-provider';
import { ModelFactory } from '@model/model-factory';
import { setUpWidgets } from '@www/testing/render';
import { firstValueFrom } from 'rxjs';
import { beforeEach, describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { EntryFormDialogProvider } from './entry-form-dialog-provider';

const button = (name: string) => page.getByRole('button', { name });

describe('EntryFormDialogProvider', () => {
  let entry: EntryFormDialogProvider;

  beforeEach(() => {
    setUpWidgets();
    entry = TestBed.inject(EntryFormDialogProvider);
  });

  it('takes only a value that matches the whole pattern, and keeps its leading zero', async () => {
    // The alternation tests the grouping of the pattern: with anchors but no group, "04123" would
    // pass, because its first four characters satisfy the left branch.
    const result = firstValueFrom(
      entry.showDialog('Call', 'Phone', 'number', '0\\d{3}|999', 'Four digits', '', 'Call'),
    );
    const field = page.getByRole('dialog', { name: 'Call' }).getByLabelText('Phone');
    await expect.element(field).toHaveFocus();
    await expect.element(button('Call')).toBeDisabled();

    // Five digits do not match, so this Enter only brings up the error and leaves the dialog open.
    // Removing the last digit gives "0412", which the next Enter confirms.
    await userEvent.keyboard('04123{Enter}');
    await expect.element(page.getByText('Four digits')).toBeVisible();
    await userEvent.keyboard('{Backspace}{Enter}');
    expect(await result).toBe('0412');
  });

  it('offers the suggestions that contain the text', async () => {
    const result = firstValueFrom(
      entry.showDialog('Phone', 'Kind', 'text', '', '', '', '', '', '', 'check', ['Mobile', 'Home', 'Work']),
    );
    // Case is ignored, and "mo" occurs in "Mobile" but not in "Home" or "Work".
    await page.getByRole('combobox').fill('MO');
    await expect.element(page.getByRole('option')).toHaveLength(1);
    await page.getByRole('option', { name: 'Mobile' }).click();
    // Without texts of their own, the buttons still have names.
    await expect.element(button('Back')).toBeVisible();
    await button('Done').click();
    expect(await result).toBe('Mobile');
  });

  it.each([
    ['1234', '1234'],
    ['1235', undefined],
  ])('gives a new PIN repeated as %s as %s', async (second, expected) => {
    const result = firstValueFrom(entry.showPasswordReset('PIN', '^[0-9]+$', 'Numbers only'));
    await page.getByRole('textbox', { name: 'New PIN' }).fill('1234');
    await button('Continue PIN').click();
    await page.getByRole('textbox', { name: 'repeat new PIN' }).fill(second);
    await button('Reset PIN').click();
    expect(await result).toBe(expected);
  });

  it('does not ask again when the first entry is cancelled', async () => {
    const result = firstValueFrom(entry.showPasswordReset('PIN', '^[0-9]+$', 'Numbers only'));
    await button('Cancel').click();
    expect(await result).toBeUndefined();
  });

  // The company must hold the field, since the editor looks it up there by its id.
  it('asks for an extra field, and is not closed by the Enter that opened it', async () => {
    const factory = TestBed.inject(ModelFactory);
    const field = Object.assign(factory.createExtraField(), { ExtraFieldId: 'tag', Name: 'Tag' });
    TestBed.inject(StateProvider).Company = Object.assign(factory.createCompany(), { ExtraFields: [field] });
    // Holds Enter down without releasing it, so the key press happens before the dialog exists and
    // only its release reaches the dialog.
    await userEvent.keyboard('{Enter>}');
    const result = firstValueFrom(entry.showExtraFieldDialog(field, 'A'));
    await expect.element(page.getByRole('dialog', { name: 'Enter Tag' }).getByRole('textbox')).toHaveFocus();

    // The release comes first and must leave the dialog open. End then puts the caret after "A",
    // and the last Enter, pressed and released inside the dialog, closes it with "A12".
    await userEvent.keyboard('{/Enter}{End}12{Enter}');
    expect(await result).toBe('A12');
  });
});
