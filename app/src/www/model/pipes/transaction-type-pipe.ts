/*
 * Turns a transaction type into its display name for templates, optionally plural or in lower
 * case.
 */
import { Pipe, type PipeTransform } from '@angular/core';
import type { TransactionType } from '@core/state/transaction-type';
import { transactionTypeName } from '../transaction/transaction-type-name';

@Pipe({ name: 'transactiontype' })
export class TransactionTypePipe implements PipeTransform {
  transform(type: TransactionType | null | undefined, lowerCase = false, plural = false): string {
    // Only null and undefined give an empty name; a type whose value is 0 is still looked up.
    const name = type == null ? '' : transactionTypeName(type, { plural });
    return lowerCase ? name.toLowerCase() : name;
  }
}
