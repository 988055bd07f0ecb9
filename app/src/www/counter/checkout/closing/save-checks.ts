import { TransactionType } from '@core/state/transaction-type';
import { ExtraFieldTarget } from '@core/utilities/field-lists';
import type { ExtraField } from '@model/company/extra-field';
import type { Register } from '@model/register/register';
import type { Transaction } from '@model/transaction/transaction';

export const FIELDS_MISSING = 'Enter all required fields.';
export const CUSTOMER_MISSING = 'No customer added. Please add a customer';

export function hasPickup({ TransactionType: type }: Transaction): boolean {
  return type === TransactionType.PickupDelivery;
}

export function hasDelivery(sale: Transaction): boolean {
  return hasPickup(sale) || sale.TransactionType === TransactionType.DropDelivery;
}

/** While a pickup is being converted, its van can still be sent on another day or elsewhere. */
export function asksForDelivery(sale: Transaction): boolean {
  return hasDelivery(sale) || (sale.isBeingConverted && !!sale.DeliveryDateTime);
}

/** The first thing that the sale lacks before it may be saved, as the cashier is told it. */
export function reasonNotToSave(
  sale: Transaction,
  register: Register | undefined,
  companyFields: readonly ExtraField[] = [],
): string | undefined {
  const checks: [isLacking: unknown, message: string][] = [
    [!validateExtraData(sale, register, companyFields), FIELDS_MISSING],
    [register?.EnforceCustomerEntry && !sale.Customer, CUSTOMER_MISSING],
    [hasPickup(sale) && register?.EnforcePickupAllocation && !sale.PickupBy, '"Pickup by" not selected.'],
    [hasPickup(sale) && !sale.PickupAddress, '"Pickup address" not selected.'],
    [hasDelivery(sale) && register?.EnforceDeliveryAllocation && !sale.DeliveryBy, '"Delivery by" not selected.'],
    [asksForDelivery(sale) && !sale.DeliveryAddress, '"Delivery address" not selected.'],
  ];
  return checks.find(([isLacking]) => isLacking)?.[1];
}

/** A field that is newer than the sale has no entry there, and no editor: it cannot be asked for. */
function validateExtraData(sale: Transaction, register: Register | undefined, fields: readonly ExtraField[]): boolean {
  return fields
    .filter(({ IsRequired, Target }) => IsRequired && Target === ExtraFieldTarget.Transaction)
    .filter(({ ExtraFieldId }) => register?.RegisterExtraFields.includes(ExtraFieldId))
    .map((field) => sale.ExtraDataArray.find(({ Name }) => Name === field.Name))
    .every((entry) => !entry || entry.Value);
}
