/*
 * Rebuilds a line's recorded tax from stored data and gives it a `Tax` made from the store's tax
 * of the same `TaxId`, on which the line's own rate replaces the store's.
 */
import { newGuid } from '@core/utilities/guid';
import type { Tax } from '../catalogue/tax';
import { Entity, filled } from '../entity';
import { logValue } from './rebuild';

/** A tax of one line, with the rate that held when the line was sold. */
export class TransactionDetailTax extends Entity {
  TransactionDetailTaxId?: string = newGuid();
  TransactionDetailId?: string;
  TaxId?: string;
  Rate = 0;
  IsInclusive?: boolean;
  Tax?: Tax;

  protected override rebuild(source: object): void {
    const { logProvider, modelFactory, stateProvider } = this.services;
    logValue(logProvider, 'Updating from transaction detail tax:', source);
    this.copyFrom(source);

    const storeTax = stateProvider.Store?.Taxes.find((tax) => tax.TaxId === this.TaxId);
    // Only a missing value is filled in from the store; a recorded false stays.
    this.IsInclusive ??= storeTax?.IsInclusive;
    this.Tax = filled(modelFactory.createTax(), storeTax);
    this.Tax.Rate = this.Rate;
    this.Tax.IsInclusive = this.IsInclusive ?? false;
  }
}
