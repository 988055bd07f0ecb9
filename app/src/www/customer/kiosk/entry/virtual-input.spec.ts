/*
 * Drives the on-screen input in a real page: keys are pressed as buttons, and the tests then read
 * the entry field's text, focus and error. The field is a plain object shared by test and
 * component, so what the component writes can be checked directly.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { EntryField } from '@model/kiosk/entry-field';
import { ModelFactory } from '@model/model-factory';
import { render, setUpWidgets } from '@www/testing/render';
import { expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { masked } from './keys';
import { VirtualInput } from './virtual-input';

async function draw(rules: Partial<EntryField>) {
  setUpWidgets();
  const field = Object.assign(TestBed.inject(ModelFactory).createEntryField('text', 'Name', '', ''), rules);
  field.focused = true;
  const fixture = await render(VirtualInput, { entryField: field });
  const press = async (...names: string[]) => {
    for (const name of names) {
      // The exact match matters, since 'e' would also be found in 'Backspace'. Each press waits
      // for the redraw before the next key is looked up.
      (page.getByRole('button', { name, exact: true }).element() as HTMLElement).click();
      await fixture.whenStable();
    }
  };
  return { field, press };
}

it('shifts for one letter, which a space does not use up and a backspace does', async () => {
  const { field, press } = await draw({ capitalizeFirst: true });
  // The text grows to 'Jo Lex'; the backspace then removes the x and switches the shift off, so
  // the last key gives a small e.
  await press('J', 'o', 'Shift', 'SPACE', 'L', 'e', 'x', 'Shift', 'Backspace', 'e');
  expect(field.text).toBe('Jo Lee');
});

it('complains only once it was typed into, and masks its text without the focus', async () => {
  const { field, press } = await draw({ type: 'integer', required: true, minLength: 5 });
  document.body.click();
  expect([field.focused, field.error]).toEqual([false, undefined]);

  await page.getByRole('textbox').click();
  await expect.element(page.getByRole('button', { name: '+' })).toBeVisible();
  // Backspace leaves the empty box empty, and four digits are one short of the minimum.
  await press('Backspace', '1', '2', '3', '4');
  expect(field.error).toBe('Minimum length for Name is 5');
  document.body.click();
  await expect.element(page.getByRole('textbox')).toHaveTextContent('12*4');
});

it('masks all but the ends of a text', () => {
  // Two characters stay at the front and one at the end, so 'abc' has nothing left to hide, while
  // ten characters get seven stars.
  expect(['', 'a', 'ab', 'abc', '0491570006'].map(masked)).toEqual(['', 'a', 'a*', 'abc', '04*******6']);
});

@Component({ imports: [VirtualInput], template: '<virtual-input [entryField]="field" />' })
class Screen {
  readonly field = TestBed.inject(ModelFactory).createEntryField('text', 'Name', '', '');
}

it('takes no notice of a tap that comes while its screen opens', async () => {
  setUpWidgets();
  const failed = vi.fn();
  window.addEventListener('error', failed);
  // The screen stands, but nothing has its inputs yet.
  const screen = TestBed.createComponent(Screen);
  document.body.click();
  await screen.whenStable();
  // RxJS reports an error thrown in a subscriber from a timeout, so one has to pass before the
  // listener is removed.
  await new Promise((resolve) => setTimeout(resolve));
  window.removeEventListener('error', failed);
  expect(failed).not.toHaveBeenCalled();
});
