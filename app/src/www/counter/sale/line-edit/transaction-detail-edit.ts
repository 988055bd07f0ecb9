/*
 * Edits a line in place and closes with it on apply, or with undefined on close. Since the line
 * stays the same object, a method that changes it ends with publish, which makes the computed
 * values and the view read it again. Bookings are made on further copies, and only a result that
 * comes back is taken over into the line. The caller must pass a copy, as edits are not undone
 * when the dialog is closed without applying.
 */
import { DecimalPipe } from '@angular/common';
import { Component, computed, inject, linkedSignal, model } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { StateProvider } from '@core/state/state-provider';
import { TransactionType } from '@core/state/transaction-type';
import { withCents } from '@core/utilities/typed-numbers';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { TransactionDetail } from '@model/transaction/transaction-detail';
import { EntryFormDialogProvider } from '@shared/entry-form/entry-form-dialog-provider';
import { KIT } from '@shared/kit';
import { SoldByPipe } from '@shared/pipes/lookup-pipes';
import { CalendarDialogs } from '@www/counter/calendar/calendar-dialogs';
import { DurationBookingAllocation } from '@www/counter/saved-transaction/lines/duration-booking-allocation';
import { isRepriced, variantText } from '@www/counter/saved-transaction/lines/line-texts';
import { firstValueFrom } from 'rxjs';
import { PresetNotes } from '../preset-notes';
import { AmountField } from './amount-field';
import { LineDiscount } from './line-discount';
import { QuantityField } from './quantity-field';

/** The dialog that edits a copy of one line. It closes with the copy, or with nothing. */
@Component({
  selector: 'transaction-detail-edit',
  imports: [AmountField, DecimalPipe, DurationBookingAllocation, KIT, LineDiscount, QuantityField, SoldByPipe],
  templateUrl: './transaction-detail-edit.html',
  styleUrl: './transaction-detail-edit.scss',
})
export class TransactionDetailEdit {
  readonly transactionDetail = model.required<TransactionDetail>();

  readonly #calendars = inject(CalendarDialogs);
  readonly #dialog = inject<MatDialogRef<unknown, TransactionDetail>>(MatDialogRef);
  readonly #dialogs = inject(DialogProvider);
  readonly #entryForm = inject(EntryFormDialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #presetNotes = inject(PresetNotes);
  readonly #state = inject(StateProvider);

  /** The copy changes in place; setting this publishes a change that no control of this view made. */
  protected readonly line = linkedSignal(() => this.transactionDetail(), { equal: () => false });
  protected readonly canUpdatePrice = computed(
    () => this.line().isEditable && !!this.#state.currentStoreUser?.Role?.canUpdatePrice,
  );
  /** Not judged while a price is typed: "0.50" begins with a zero. */
  protected readonly isFree = computed(() => this.line().FormattedPrice === 0);
  /**
   * Starts from the line's percentage and starts over when another line is set; in between,
   * priceChanged keeps it up to date.
   */
  protected readonly lastSurcahrgeDiscount = linkedSignal<number | null>(
    () => this.transactionDetail().SurchargeDiscountPercentage,
  );
  protected readonly isAppointment = this.#state.currentTransaction?.TransactionType === TransactionType.Booking;
  protected readonly variantText = variantText;
  protected readonly isRepriced = isRepriced;

  protected priceChanged(): void {
    const line = this.line();
    // Without a price there is no percentage to speak of, so the field is emptied instead of
    // showing 0.
    this.lastSurcahrgeDiscount.set(line.FormattedPrice === undefined ? null : line.SurchargeDiscountPercentage);
  }

  protected publish(): void {
    // Sets the same object again. This notifies only because the signal's equality is always
    // false.
    this.line.set(this.line());
  }

  protected async showEditPrice(): Promise<void> {
    const line = this.line();
    const text = await firstValueFrom(
      this.#entryForm.showDialog('Enter new price', 'Price', 'number', '', '', withCents(String(line.OriginalPrice))),
    );
    // Undefined means that the dialog was left without an answer, and the line stays untouched.
    if (text === undefined) return;
    const price = Number(text);
    // The new price becomes the item's, the original and the current one alike. This must come
    // before followPrice and priceChanged, which work from the line as it then is.
    line.Item.RetailPrice = line.OriginalPrice = line.Price = price;
    line.followPrice();
    this.priceChanged();
    this.publish();
  }

  protected async addNote(): Promise<void> {
    // The note goes into the line itself; a falsy result means there is nothing to publish.
    if (await this.#presetNotes.appendTo(this.line())) this.publish();
  }

  protected async removeTax(taxRowId: string | undefined): Promise<void> {
    const text = 'Are you sure you want to remove tax from this item?';
    // Any answer but yes leaves the taxes alone.
    if (!(await this.#dialogs.confirm({ title: 'Remove tax?', text, yes: 'Yes', no: 'No' }))) return;
    const line = this.line();
    // The filter makes a new array, so whoever still holds the old one keeps its taxes.
    line.TransactionDetailTaxes = line.TransactionDetailTaxes.filter((tax) => tax.TransactionDetailTaxId !== taxRowId);
    // For no customer does it come back.
    line.usualTaxes = undefined;
    this.publish();
  }

  protected async bookTransactionDetail(): Promise<void> {
    // The calendar gets copies, so a booking that is given up halfway leaves no trace on the line.
    this.#takeBooking(await this.#calendars.book(...this.#copies()));
  }

  protected async editBooking(): Promise<void> {
    const edited = await this.#calendars.editBooking(...this.#copies());
    // The result can have another shape, without a line; only one that carries a line changes the
    // booking here.
    if (edited && 'transactionDetail' in edited) this.#takeBooking(edited.transactionDetail);
  }

  protected removeBooking(): void {
    // Time and person go together, so that no half of a booking stays behind.
    this.line().BookingDateTime = this.line().BookingWith = null;
    this.publish();
  }

  protected apply(): void {
    // The caller writes the copy back to the sale's line; this dialog does not touch that line.
    this.#dialog.close(this.line());
  }

  protected close(): void {
    this.#dialog.close();
  }

  #copies() {
    const sale = filled(this.#factory.createTransaction(), this.#state.currentTransaction);
    // The order is that of the calendar's parameters, sale first. The constant tuple lets the
    // callers spread it with its types intact.
    return [sale, filled(this.#factory.createTransactionDetail(), this.line())] as const;
  }

  #takeBooking(booked: TransactionDetail | undefined): void {
    if (!booked) return;
    this.line().takeBooking(booked);
    this.publish();
  }
}
