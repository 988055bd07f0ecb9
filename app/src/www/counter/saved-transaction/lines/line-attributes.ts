/*
 * Presents one line's details and passes the user's choices up as outputs. It changes nothing
 * itself: apart from the log it uses no service, so the parent has to carry out what is asked. The
 * texts and the grouping rules come from shared functions, which keeps them the same wherever a
 * line is shown.
 */
import { PercentPipe } from '@angular/common';
import { booleanAttribute, Component, inject, input, output } from '@angular/core';
import { LogProvider } from '@core/log/log-provider';
import type { Transaction } from '@model/transaction/transaction';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { KIT } from '@shared/kit';
import type { UnitSelection } from '../actions/work-recorder';
import { DurationBookingAllocation } from './duration-booking-allocation';
import { attributesText, isGroupable, isRepriced, quantityText } from './line-texts';
import { ProcessedBar } from './processed-bar';
import { TransactionDetailMenu } from './transaction-detail-menu';

/** The detail row of a line: its variant, its own price and process menu within a group, and its progress. */
@Component({
  selector: 'attributes',
  imports: [DurationBookingAllocation, KIT, PercentPipe, ProcessedBar, TransactionDetailMenu],
  templateUrl: './line-attributes.html',
  styles: `
    :host {
      display: block;
    }
    transaction-detail-menu:empty {
      display: none;
    }
  `,
})
export class LineAttributes {
  readonly transactionDetail = input.required<TransactionDetail>();
  /**
   * Optional, unlike the line itself, so code that reads it has to allow for undefined.
   */
  readonly currentTransaction = input<Transaction>();
  /** Its name and price already stand above. */
  readonly isPlain = input(false);
  /**
   * The transform lets the bare attribute count as true, so a parent can set it without a binding.
   */
  readonly customerApp = input(false, { transform: booleanAttribute });

  /**
   * Carries the chosen units, while the other outputs carry the whole line.
   */
  readonly onShowProcess = output<UnitSelection[]>();
  readonly onShowProcesses = output<TransactionDetail>();
  readonly onBooking = output<TransactionDetail>();
  readonly onEditBooking = output<TransactionDetail>();
  readonly onRemoveBooking = output<TransactionDetail>();

  /**
   * A template reaches only members of its class, so the imported functions are made available as
   * fields.
   */
  protected readonly attributesText = attributesText;
  protected readonly quantityText = quantityText;
  protected readonly isGroupable = isGroupable;
  protected readonly isRepriced = isRepriced;
  readonly #log = inject(LogProvider);

  /**
   * Receives units that were already chosen and sends the same array on, so a change to its
   * contents would reach the parent too.
   */
  protected showProcess(units: UnitSelection[]): void {
    this.#log.log('Show fired from attributes component');
    this.onShowProcess.emit(units);
  }

  protected showProcesses(line: TransactionDetail): void {
    this.#log.log(['Showing processes for transaction detail: ', line]);
    this.onShowProcesses.emit(line);
  }
}
