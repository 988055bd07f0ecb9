/*
 * Guards the agreement between the tag menu of the line editor and the printing of lists. It
 * collects the tags that the menu offers, prints a template with one line for each of them, and
 * expects no tag to come out unreplaced.
 */
import { TestBed } from '@angular/core/testing';
import { MatDialogRef } from '@angular/material/dialog';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { listLines } from '@www/print/jobs/list-lines';
import { render, WIDGET_PROVIDERS } from '@www/testing/render';
import { signInTestSession } from '@www/testing/test-session';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { PrintLineDetail } from './print-line-detail';

it.each([5, 6])('offers a list template of type %d only tags that its print fills', async (Type) => {
  // The editor injects a dialog reference, but this test neither saves nor cancels, so an empty
  // object will do.
  await signInTestSession({}, [WIDGET_PROVIDERS, { provide: MatDialogRef, useValue: {} }]);
  const factory = TestBed.inject(ModelFactory);
  const printTemplate = filled(factory.createPrintTemplate(), { Type });
  await render(PrintLineDetail, { printTemplate, currentPrintLine: factory.createPrintLine() });
  await page.getByRole('button', { name: /Add tag/i }).click();
  // Waits until the menu is open. Read earlier, it could give no items, and the test would pass
  // without checking anything.
  await expect.element(page.getByRole('menuitem', { name: 'TotalDue' })).toBeVisible();

  const tags = page
    .getByRole('menuitem')
    .elements()
    .map(({ textContent }) => `{${textContent.trim()}}`);
  printTemplate.PrintLines = tags.map((Text) => Object.assign(factory.createPrintLine(), { Text }));
  const lines = listLines([], printTemplate, { contact: Type === 6 ? factory.createContact() : null });
  // A brace left in the printed text means that a tag was offered but not filled.
  expect(lines.filter(({ Text }) => Text?.includes('{'))).toEqual([]);
});
