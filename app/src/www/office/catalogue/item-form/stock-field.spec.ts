/*
 * Checks when the stock field may show a number, with the lookup of stored records replaced by
 * promises that the test settles by hand. That makes it possible to answer late, and to renew the
 * record both before and after typing.
 */
import { TestBed } from '@angular/core/testing';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Fields } from '@shared/records/record-fields';
import { RecordWriter } from '@shared/records/record-writer';
import { StoredRecords } from '@shared/records/stored-records';
import { render, setUpWidgets } from '@www/testing/render';
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { StockField } from './stock-field';

it('shows no old stock, nor that of the item before, and follows the tills until somebody types', async () => {
  setUpWidgets();
  // Holds one resolver for each lookup, in the order asked, so answers[0] belongs to the first
  // record and answers[1] to the second.
  const answers: ((stored: Fields) => void)[] = [];
  vi.spyOn(TestBed.inject(StoredRecords), 'find').mockImplementation(() => new Promise((done) => answers.push(done)));
  const writer = TestBed.inject(RecordWriter);
  // The 40 plays the outdated stock that this device remembers. It must not appear at any point.
  const open = (ItemId: string) =>
    writer.open(filled(TestBed.inject(ModelFactory).createItem(), { ItemId, Stock: 40 }));
  const field = page.getByRole('spinbutton', { name: 'Current stock' });

  const fixture = await render(StockField, { record: open('before') });
  await expect.element(field).toBeDisabled();
  await expect.element(field).toHaveValue('');
  let copy = open('now');
  fixture.componentRef.setInput('record', copy);
  await expect.poll(() => answers).toHaveLength(2);
  // The answer for the item before arrives after the switch and must not enable the field for the
  // new one.
  answers[0]({ Stock: 7 });
  await fixture.whenStable();
  await expect.element(field).toBeDisabled();
  answers[1]({ Stock: 37 });
  await expect.element(field).toBeEnabled();
  await expect.element(field).toHaveValue('37');

  // Passes a new copy of the same record, which starts another lookup, and answers that with the
  // given stock.
  const askAgain = async (Stock: number) => {
    const asked = answers.length;
    fixture.componentRef.setInput('record', (copy = writer.edit(copy, {})));
    await expect.poll(() => answers.length).toBe(asked + 1);
    answers[asked]({ Stock });
    await fixture.whenStable();
  };
  await field.click();
  // A click alone is not an edit, so the field still takes over 36.
  await askAgain(36);
  await expect.element(field).toHaveValue('36');
  await userEvent.keyboard('14');
  // After typing, the 35 is ignored both in the field and in the copy that would be saved.
  await askAgain(35);
  await expect.element(field).toHaveValue('14');
  expect(copy.Stock).toBe(14);
});
