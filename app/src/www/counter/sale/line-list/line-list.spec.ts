/*
 * Drives the line editing of a sale on a counter that openCounter sets up, and checks the lines
 * that come out. No dialog opens: a spy answers for pickQuantity or edit, and the editing applies
 * that answer to the line and, where the rules say so, to its group. Tests that need other lines
 * empty TransactionDetails first. Expectations read the sale itself, so a change that spreads to a
 * neighbouring line shows up.
 */
import { TestBed } from '@angular/core/testing';
import { dayjs } from '@core/utilities/dates';
import { MeasureUnit } from '@model/catalogue/measure-unit';
import { filled } from '@model/entity';
import { TransactionStatusCode } from '@model/transaction/transaction-status';
import { lineBlocks } from '@www/counter/saved-transaction/lines/line-blocks';
import { expect, it, vi } from 'vitest';
import { addBundle } from '../cart/add-bundle';
import { openCounter } from '../testing/counter';
import { LineDialogs } from './line-dialogs';
import { LineEditing } from './line-editing';

/** A jacket with an add-on and a coat in its group, then a shirt. */
async function counterWithGroup() {
  // The first line carries the group's number without IsGrouped, and the next two join it with the
  // flag set. The shirt gets no number, so it is the line at index 3 that changes to the group
  // must leave alone.
  const counter = await openCounter();
  const head = counter.add('Jacket', { GroupId: 1 });
  counter.add('Same day', { GroupId: 1, IsGrouped: true });
  counter.add('Coat', { GroupId: 1, IsGrouped: true });
  counter.add('Shirt');
  return {
    ...counter,
    head,
    editing: TestBed.inject(LineEditing),
    dialogs: TestBed.inject(LineDialogs),
    quantities: () => counter.sale.TransactionDetails.map((line) => line.Quantity),
    // A block with members becomes a list of names and any other line a bare name, so the nesting
    // in an expectation tells the two apart.
    shown: () =>
      lineBlocks(counter.sale.TransactionDetails).map(
        ({ line, members }) => members?.map(({ Item }) => Item.Name) ?? line.Item.Name,
      ),
  };
}

it('shows every line once, also an add-on outside any group', async () => {
  const { add, shown } = await counterWithGroup();
  add('Waterproofing');
  add('Coat');
  expect(shown()).toEqual([['Jacket', 'Same day', 'Coat'], 'Shirt', 'Waterproofing', ['Coat']]);
});

it('passes a picked quantity to the whole group, an edited one to all but add-ons, and none on a locked line', async () => {
  const { factory, head, editing, dialogs, quantities } = await counterWithGroup();
  vi.spyOn(dialogs, 'pickQuantity').mockResolvedValue(3);
  await editing.setQuantity(head);
  expect(quantities()).toEqual([3, 3, 3, 1]);

  // The dialog answers with a filled copy, so `head` keeps its 3 until showDetail takes the 2
  // over. The coat follows to 2, and the add-on stays at 3.
  vi.spyOn(dialogs, 'edit').mockResolvedValue(filled(factory.createTransactionDetail(), { ...head, Quantity: 2 }));
  await editing.showDetail(head);
  expect(quantities()).toEqual([2, 3, 2, 1]);

  // The stub still answers 3, so without the lock this would end as [3, 3, 3, 1].
  head.isEditable = false;
  await editing.setQuantity(head);
  expect(quantities()).toEqual([2, 3, 2, 1]);
});

it('corrects the weight of what is weighed, and leaves its three stains and the coat beside it as they are counted', async () => {
  const { add, sale, item, factory, editing, dialogs } = await counterWithGroup();
  sale.TransactionDetails = [];
  // The unit belongs to the catalogue item, and makes a picked number go into Amount instead of
  // Quantity: 6 means 6 kg of one wash.
  Object.assign(item('Shirt'), { SoldBy: MeasureUnit.Weight, UnitText: 'kg' });
  const wash = add('Shirt', { GroupId: 1, Amount: 5 });
  const stains = add('Same day', { GroupId: 1, IsGrouped: true, Quantity: 3 });
  const coat = add('Coat', { GroupId: 1, IsGrouped: true, Quantity: 2 });
  const figures = () => [wash.Amount, wash.Quantity, stains.Quantity, coat.Quantity];

  vi.spyOn(dialogs, 'pickQuantity').mockResolvedValue(6);
  await editing.setQuantity(wash);
  expect(figures()).toEqual([6, 1, 3, 2]);
  vi.spyOn(dialogs, 'edit').mockResolvedValue(filled(factory.createTransactionDetail(), { ...wash, Amount: 7 }));
  await editing.showDetail(wash);
  expect(figures()).toEqual([7, 1, 3, 2]);

  // The coat is counted, so its 4 goes to Quantity and on to the add-on, but not to the weighed
  // wash, which stays at 7 and 1.
  vi.spyOn(dialogs, 'pickQuantity').mockResolvedValue(4);
  await editing.setQuantity(coat);
  expect(figures()).toEqual([7, 1, 4, 4]);
});

it('takes no more of a line back than was sold on it, though it goes along with its group', async () => {
  const { sale: sold, state, head, item, editing, dialogs } = await counterWithGroup();
  Object.assign(item('Shirt'), { SoldBy: MeasureUnit.Weight });
  // Set on the line directly, past the editing, so the group does not follow: three jackets are
  // sold with one add-on.
  head.Quantity = 3;
  sold.TransactionDetails[3].Amount = 2.5;
  for (const line of sold.TransactionDetails) line.TransactionDetailId = line.ItemId;
  const sale = sold.getRefundReturn(TransactionStatusCode.RETURNED);
  state.putInHand({ currentTransaction: sale, returnOrRefundingTransaction: sold });
  const [jacket, sameDay, , washing] = sale.TransactionDetails;

  const figures = [];
  // Going from -1 back to -2 shows that the limit is what was sold, not what the return last held.
  // At -4 the three lines stop at their own limits: -3, -1 and -2.5.
  for (const quantity of [-2, -1, -2, -4]) {
    vi.spyOn(dialogs, 'pickQuantity').mockResolvedValue(quantity);
    await editing.setQuantity(jacket);
    await editing.setQuantity(washing);
    figures.push([jacket.Quantity, sameDay.Quantity, washing.Amount]);
  }
  expect(figures).toEqual([
    [-2, -1, -2],
    [-1, -1, -1],
    [-2, -1, -2],
    [-3, -1, -2.5],
  ]);
});

it('gives work that is sold by the hour the time of its amount, wherever that is set', async () => {
  const { add, sale, item, service, factory, priceBook, editing, dialogs } = await counterWithGroup();
  sale.TransactionDetails = [];
  const hourly = Object.assign(item('Hem dress'), { SoldBy: MeasureUnit.Time, UnitText: 'Hours' });
  // Tracking must make no difference: 1, 1.5 and 2 hours give 60, 90 and 120 minutes in both
  // passes.
  for (const isTracked of [true, false]) {
    hourly.ProgressTracking = isTracked;
    const line = add('Hem dress');
    service.priceLine(line);
    expect(line).toMatchObject({ Amount: 1, TurnaroundTimeMinutes: 60 });

    vi.spyOn(dialogs, 'pickQuantity').mockResolvedValue(1.5);
    await editing.setQuantity(line);
    expect(line).toMatchObject({ Amount: 1.5, TurnaroundTimeMinutes: 90 });

    const edited = filled(factory.createTransactionDetail(), line);
    edited.measure(2);
    vi.spyOn(dialogs, 'edit').mockResolvedValue(edited);
    await editing.showDetail(line);
    expect(line).toMatchObject({ Amount: 2, TurnaroundTimeMinutes: 120 });
    // A stored time of 0 does not survive: filling a line works it out again from Amount, 2 × 60.
    const stored = { ...line, TurnaroundTimeMinutes: 0 };
    expect(filled(factory.createTransactionDetail(), stored).TurnaroundTimeMinutes).toBe(120);
  }

  const book = Object.assign(priceBook('Corporate'), { UseDurations: true });
  // The book's price of 40 is taken, but its duration of 20 is not: 3 hours give 180 minutes.
  book.PriceBookItems = [{ ItemId: hourly.ItemId, Price: 40, Duration: 20 }];
  service.selectedPriceBook.set(book);
  // As a bundle has it that was put together before hours took any time.
  const bundled = add('Hem dress', { Amount: 3, TurnaroundTimeMinutes: 0 });
  service.priceLine(bundled);
  expect(bundled).toMatchObject({ Price: 40, TurnaroundTimeMinutes: 180 });
});

it('moves the next service along when a booked one takes longer, and keeps the time of one that nobody tracks', async () => {
  const { add, sale, item, factory, editing, dialogs } = await counterWithGroup();
  Object.assign(sale, { TransactionDetails: [], BookingDateTime: dayjs('2026-03-02T10:00'), BookingWith: 'Marco' });
  // With no time on the item, the 45 minutes below exist on the line alone, and taking them from
  // the item again would lose them.
  Object.assign(item('Hem dress'), { ProgressTracking: false, TurnaroundTimeMinutes: 0 });
  const trousers = add('Hem trousers');
  // As the back-end gave it, when it was booked.
  const dress = add('Hem dress', { TurnaroundTimeMinutes: 45 });
  const starts = () => sale.TransactionDetails.map((line) => line.BookingDateTime?.format('HH:mm'));
  expect(starts()).toEqual(['10:00', '10:20']);

  vi.spyOn(dialogs, 'pickQuantity').mockResolvedValue(3);
  // Three times 20 minutes is an hour, which pushes the dress from 10:20 to 11:00.
  await editing.setQuantity(trousers);
  expect(starts()).toEqual(['10:00', '11:00']);

  vi.spyOn(dialogs, 'edit').mockResolvedValue(filled(factory.createTransactionDetail(), { ...dress, Notes: 'Silk' }));
  await editing.showDetail(dress);
  expect(dress).toMatchObject({ Notes: 'Silk', TurnaroundTimeMinutes: 45 });
});

it('hands a group on to its next item, and removes it by number wherever its lines stand', async () => {
  const { sale, head, editing, shown } = await counterWithGroup();
  editing.removeTransactionDetail(head);
  expect(shown()).toEqual([['Same day', 'Coat'], 'Shirt']);

  const [addOn, coat, shirt] = sale.TransactionDetails;
  // The shirt now stands between the two lines of the group, so removing only neighbours would
  // leave the add-on behind.
  sale.TransactionDetails = [coat, shirt, addOn];
  editing.removeGroup(coat);
  expect(shown()).toEqual(['Shirt']);
});

it("keeps a bundle's groups, but for a group of one line", () => {
  // The 9 occurs once, so its line is added with 0, while both lines of 7 keep their number.
  const lines = [0, 7, 7, 9].map((GroupId) => ({ GroupId }));
  const added: number[] = [];
  addBundle(lines, (line) => added.push(line.GroupId));
  expect(added).toEqual([0, 7, 7, 0]);
});

it('counts no work of a garment that was taken off the order for the one that takes its place', async () => {
  const { sale, factory, editing, add } = await counterWithGroup();
  sale.TransactionDetails = [];
  const done = add('Shirt', { Collections: [Object.assign(factory.createCollection(), { Id: 1 })] });
  done.addProcess(100, '', 1);
  sale.Id = 7;
  sale.refreshCalculations();
  expect(sale).toMatchObject({ IsDone: true, FullyCollected: true });

  editing.removeItem(done);
  // No refresh is asked for here, so taking the line off and adding another must be enough to
  // correct the figures. The trousers have no process and no collection, hence 0 and false.
  add('Trousers');
  expect(sale).toMatchObject({ AveragePercentProcessed: 0, FullyCollected: false });
});
