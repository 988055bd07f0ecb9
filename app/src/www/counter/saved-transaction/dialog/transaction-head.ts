/*
 * Supplies the head of a transaction with what its template needs: colour tones for statuses, a
 * link opener and the two trips of pickup and delivery. It changes nothing itself. Clicks on the
 * number and the status leave as events without a value, and the parent decides what follows from
 * them.
 */
import { PercentPipe } from '@angular/common';
import { booleanAttribute, ChangeDetectionStrategy, Component, inject, input, output } from '@angular/core';
import { LinkOpener } from '@core/device/link-opener';
import { TransactionType } from '@core/state/transaction-type';
import { TransactionTypePipe } from '@model/pipes/transaction-type-pipe';
import { UserIdToDisplayNamePipe } from '@model/pipes/user-id-to-display-name-pipe';
import type { Transaction } from '@model/transaction/transaction';
import { TransactionStatusCode as Status } from '@model/transaction/transaction-status';
import { AddressPipe } from '@shared/address/address-pipe';
import { NavigationLink } from '@shared/address/navigation-link';
import { ClickToCall } from '@shared/click-to-call/click-to-call';
import { KIT } from '@shared/kit';
import { StatusPipe } from '@shared/pipes/lookup-pipes';
import { ProcessedBar } from '../lines/processed-bar';
import { JsonParsePipe } from '../pipes/json-parse-pipe';
import { ShortGuidPipe } from '../pipes/short-guid-pipe';

/**
 * Partial on purpose: a status that isn't listed, such as EDITED, gives undefined and so has no
 * tone. DONE and COMPLETED share one tone, as do VOIDED and RETURNED.
 */
const STATUS_TONES: Partial<Record<Status, string>> = {
  [Status.PROGRESSED]: 'warning',
  [Status.DONE]: 'success',
  [Status.COMPLETED]: 'success',
  [Status.VOIDED]: 'error',
  [Status.RETURNED]: 'error',
};

/** The top of a transaction: its number, customer, dates, status and total. Its content follows the number. */
@Component({
  selector: 'transaction-head',
  imports: [
    AddressPipe,
    ClickToCall,
    JsonParsePipe,
    KIT,
    NavigationLink,
    PercentPipe,
    ProcessedBar,
    ShortGuidPipe,
    StatusPipe,
    TransactionTypePipe,
    UserIdToDisplayNamePipe,
  ],
  templateUrl: './transaction-head.html',
  styleUrl: './transaction-head.scss',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TransactionHead {
  readonly transaction = input.required<Transaction>();
  /**
   * Without booleanAttribute, so it has to be bound to a real boolean; the bare attribute works
   * for "interactive" alone.
   */
  readonly customerApp = input(false);
  /** In the full dialog the number and the status can be clicked. */
  readonly interactive = input(false, { transform: booleanAttribute });
  readonly numberClicked = output();
  readonly statusClicked = output();

  /**
   * Held as a field so that the template can compare a transaction's type with it.
   */
  protected readonly Invoice = TransactionType.Invoice;
  protected readonly tones = STATUS_TONES;
  protected readonly links = inject(LinkOpener);

  /**
   * Brings pickup and delivery into one shape, so that one piece of template can draw both. Both
   * entries are returned even if no time is set, so the reader has to check "time". The array is
   * built anew on each call.
   */
  protected trips(sale: Transaction) {
    return [
      { name: 'Pickup', time: sale.PickupDateTime, by: sale.PickupBy, way: 'From', address: sale.PickupAddress },
      { name: 'Delivery', time: sale.DeliveryDateTime, by: sale.DeliveryBy, way: 'To', address: sale.DeliveryAddress },
    ];
  }
}
