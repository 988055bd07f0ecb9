/*
 * Checks how switching series and rings changes the ranking, running each sequence on one instance
 * because the earlier rank matters.
 */
import { expect, it } from 'vitest';
import { ItemsChartChoices } from './items-chart-choices';

it('ranks the bars by the one series that shows, and keeps that when both or none do', () => {
  const choices = new ItemsChartChoices();
  const ranks = [{ Quantity: false }, { Quantity: true }, { Quantity: false, Amount: false }, { Amount: false }].map(
    (selection) => {
      choices.onChartLegendChange(selection);
      return choices.chartRankBy();
    },
  );
  expect(ranks).toEqual(['Amount', 'Amount', 'Amount', 'Quantity']);
});

it('always shows a ring, and ranks by a lone one', () => {
  const choices = new ItemsChartChoices();
  // The first 'qty' hides the lone ring, so Amount takes over; the second shows both, and the rank
  // stays at Amount.
  const states = (['amount', 'qty', 'qty'] as const).map((measure) => {
    choices.togglePieMeasure(measure);
    return [choices.pieShowQty(), choices.pieShowAmount(), choices.chartRankBy()];
  });
  expect(states).toEqual([
    [true, false, 'Quantity'],
    [false, true, 'Amount'],
    [true, true, 'Amount'],
  ]);
});
