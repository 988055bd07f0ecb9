/*
 * Lists the collections of one line by time and turns a new date or a confirmed deletion into an
 * output, then closes the dialog. The line itself is never changed here; whoever opened the dialog
 * carries out the correction.
 */
import { Component, computed, inject, output } from '@angular/core';
import { type Dayjs, dayjs } from '@core/utilities/dates';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import type { Collection } from '@model/transaction/collection';
import { LineRecordList, RECORD_LIST_PARTS } from './line-record-list';

/**
 * A collection without a date counts as time 0 and sorts first. Without the fallback, dayjs would
 * read undefined as the current time.
 */
const timeOf = ({ DateTimeCollected }: Collection) => dayjs(DateTimeCollected ?? 0).valueOf();

/** Which units of a line were handed back, when and by whom. */
@Component({ selector: 'item-collections', imports: [RECORD_LIST_PARTS], templateUrl: './item-collections.html' })
export class ItemCollections extends LineRecordList {
  readonly onDeleteCollection = output<Collection>();
  readonly onEditCollection = output<Collection>();

  /**
   * Sorting makes a new array, so the order of the line's own collections stays as it is.
   */
  protected readonly collections = computed(() =>
    this.transactionDetail().Collections.toSorted((a, b) => timeOf(a) - timeOf(b)),
  );
  readonly #factory = inject(ModelFactory);

  protected redate(collection: Collection, time: Dayjs): void {
    // The new time goes into a fresh collection, so the listed row keeps its old date if the
    // correction is refused.
    this.onEditCollection.emit(filled(this.#factory.createCollection(), { ...collection, DateTimeCollected: time }));
    this.dialog.close();
  }

  protected delete(collection: Collection): void {
    this.confirmDeletion('Delete collection', 'Are you sure you want to delete this collection?').subscribe(() => {
      this.onDeleteCollection.emit(collection);
      this.dialog.close();
    });
  }
}
