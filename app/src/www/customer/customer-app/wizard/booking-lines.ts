import { Utilities } from '@core/utilities/utilities';
import type { AddressFields } from '@model/contact/address';
import type { Store } from '@model/store/store';
import { lineValue, sumOf } from '@model/transaction/line-amounts';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';

export function servicesOf(booking: Transaction): TransactionDetail[] {
  return booking.TransactionDetails.filter((line) => !line.isAutomatic);
}

/** The lines of a bundle arrive with their groups. A group of one line is no group. */
export function addLines(booking: Transaction, lines: TransactionDetail[]): void {
  const bundle = lines.length > 1 ? { id: Utilities.createRandomId(), size: lines.length } : undefined;
  for (const line of lines) {
    if (lines.filter(({ GroupId }) => GroupId === line.GroupId).length === 1) line.GroupId = 0;
    line.bundle = bundle;
    // Lines of one stocked item would be joined, which a bundle's quantities and prices do not survive.
    const meetsBundle = [line, ...booking.TransactionDetails].some(
      (other) => other.bundle && other.ItemId === line.ItemId,
    );
    if (meetsBundle) booking.TransactionDetails.push(line);
    else booking.addTransactionDetail(line, { persist: false });
  }
  booking.refreshCalculations();
}

/** What is left of bundles from which a line was removed. A bundle's prices hold only for the whole of it. */
export function leftOversOf({ TransactionDetails: lines }: Transaction): TransactionDetail[] {
  return lines.filter(
    ({ bundle }) => bundle && lines.filter((line) => line.bundle?.id === bundle.id).length < bundle.size,
  );
}

/** Leaves the booking with its services and one line for each of these items, however often it is called. */
export function setAutomaticLines(booking: Transaction, store: Store | undefined, itemIds: string[]): void {
  booking.TransactionDetails = servicesOf(booking);
  refreshShares(booking.TransactionDetails);
  booking.refreshCalculations();
  const lines = itemIds.flatMap((itemId) => store?.getItem(itemId)?.makeTransactionDetail() ?? []);
  booking.TransactionDetails.push(...lines.map((line) => Object.assign(line, { isAutomatic: true })));
  booking.refreshCalculations();
}

/** An item that costs a percentage takes it of the lines before it, of which some may have been removed since. */
function refreshShares(lines: TransactionDetail[]): void {
  lines.forEach((line, index) => {
    const percentage = line.Item.CalculatecPricePercentage;
    if (!percentage) return;
    const before = sumOf(lines.slice(0, index), lineValue);
    line.Price = line.OriginalPrice = Utilities.roundTo((before * percentage) / 100, 2);
  });
}

/** Whether a kept booking's services are still sold, alone or in a bundle, at the prices that they were chosen at. */
export function isStillOffered(booking: Transaction, store: Store): boolean {
  const bundled = store.Items.flatMap(
    ({ Bundle }) =>
      (Bundle && Utilities.parseJson<Pick<Transaction, 'TransactionDetails'>>(Bundle)?.TransactionDetails) || [],
  );
  return servicesOf(booking).every(({ ItemId, Price }) => {
    const item = store.getItem(ItemId);
    const isInBundle = bundled.some((line) => line.ItemId === ItemId && line.Price === Price);
    return !!item && (item.RetailPrice === Price || !!item.CalculatecPricePercentage || isInBundle);
  });
}

/** Whether the stored booking is the one that was asked for. A driver's place within the slot is the back-end's choice. */
export function isSameBooking(asked: Transaction, stored: Transaction, slotMinutes: number): boolean {
  const wishesOf = ({ TransactionDetails, Notes, PickupAddress, DeliveryAddress }: Transaction) =>
    [
      ...TransactionDetails.flatMap(({ ItemId, Quantity, BookingWith }) => [ItemId, Quantity, BookingWith ?? '']),
      Notes ?? '',
      placeOf(PickupAddress),
      placeOf(DeliveryAddress),
    ].join();
  const apart = (field: 'BookingDateTime' | 'PickupDateTime' | 'DeliveryDateTime') =>
    Math.abs(asked[field]?.diff(stored[field], 'minute') ?? 0);
  return (
    wishesOf(asked) === wishesOf(stored) &&
    apart('BookingDateTime') === 0 &&
    Math.max(apart('PickupDateTime'), apart('DeliveryDateTime')) < slotMinutes
  );
}

function placeOf(address: string | null | undefined): string {
  const { Latitude, Longitude } = Utilities.parseJson<AddressFields>(address ?? '') ?? {};
  return `${Latitude} ${Longitude}`;
}
