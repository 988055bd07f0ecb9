/*
 * Fills a transaction from the sample record and checks the totals that it works out.
 */
import { TestBed } from '@angular/core/testing';
import { parseJson } from '@core/utilities/json';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { setUpWidgets } from '@www/testing/render';
import { expect, it } from 'vitest';
import { SAMPLE_INVOICE } from './sample-invoice';

it('loads in a store that knows none of its records, and is settled', () => {
  setUpWidgets();
  const sale = filled(TestBed.inject(ModelFactory).createTransaction(), parseJson<object>(SAMPLE_INVOICE));
  // 4 × 78 is 312, and 5% adds 15.60. The sum is a floating-point number, so it is compared to two
  // decimals.
  expect(sale.TotalCalculatedIncludingTax).toBeCloseTo(327.6);
  expect(sale.TotalDue).toBe(0);
});
