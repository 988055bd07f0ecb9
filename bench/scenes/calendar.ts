import { Calendar } from '../../e2e/pages/calendar';
import type { Counter } from '../counter';
import type { Readings } from '../rows';
import { sample } from '../samples';

const SAMPLES = 10;
const LEAST_CARDS = 400;

export async function calendar(counter: Counter): Promise<Readings> {
  const screen = new Calendar(counter.page);
  await counter.unlock();
  await screen.open('Transactions due');
  await screen.button('Previous week').click();
  await screen.toggleFilter('Exclude done');
  await counter.quiet();

  // The grid is empty while a week loads, so the first card to change is one of the new week's.
  const calendarWeek = await sample(SAMPLES, async (index) => {
    const elapsed = await counter.time(
      () => screen.button(index % 2 ? 'Next week' : 'Previous week').click(),
      'booking-card',
    );
    await counter.quiet();
    return elapsed;
  });

  const cards = await screen.cards.count();
  if (counter.store.size === 'large' && cards < LEAST_CARDS) throw new Error(`The week shows only ${cards} cards.`);
  await screen.close();
  return { calendarWeek };
}
