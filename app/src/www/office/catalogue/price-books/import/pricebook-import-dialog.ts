/*
 * Sets up the import wizard for price book entries and stores what it yields. The wizard works
 * through the definition built here: it checks the column mapping, has rows turned into records
 * and then imports the chosen entries. Both of the last two steps look up the target book from the
 * chosen id, and no match means that a new book is made. All entries go into the book with a
 * single change or insert.
 */
import { Component, inject, signal } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import type { PriceBook, PriceBookItem } from '@model/catalogue/price-book';
import { ModelFactory } from '@model/model-factory';
import {
  type ImportCells,
  type ImportDefinition,
  type ImportField,
  type ImportProgress,
  type ImportRecord,
  ImportUnanswered,
} from '@shared/import-wizard/definition/import-definition';
import { sampleUrlOf } from '@shared/import-wizard/definition/sample-files';
import { ImportWizardComponent } from '@shared/import-wizard/import-wizard';
import { KIT } from '@shared/kit';
import { ItemIdToNamePipe } from '@shared/pipes/item-pipes';
import { defer } from 'rxjs';
import { ItemSettingsService } from '../../item-settings-service';
import { entriesOf, holding, mergeEntries } from '../price-entries';
import { buildPriceRecords } from './price-records';

/**
 * Neither `ItemId` nor `Name` is marked as required, because either will do. `validateMapping`
 * checks that one of them is mapped.
 */
const FIELDS: ImportField[] = [
  { key: 'ItemId', label: 'ItemId', aliases: ['Item Id'] },
  { key: 'Name', label: 'Item', aliases: ['Item name', 'Name', 'Service', 'Product'] },
  {
    key: 'Price',
    label: 'Price',
    aliases: ['New price', 'Price book price'],
    required: true,
    requiredCell: true,
    type: 'number',
  },
  { key: 'Duration', label: 'Duration (minutes)', aliases: ['Duration', 'Minutes'], type: 'number' },
];

/** Merges a file's prices into a new or an existing price book. Closes with the book that it saved last. */
@Component({
  selector: 'pricebook-import-dialog',
  imports: [ImportWizardComponent, KIT],
  templateUrl: './pricebook-import-dialog.html',
})
export class PricebookImportDialog {
  readonly #factory = inject(ModelFactory);
  readonly #itemNames = inject(ItemIdToNamePipe);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);

  protected readonly dialog = inject<MatDialogRef<PricebookImportDialog, PriceBook>>(MatDialogRef);
  protected readonly priceBooks = inject(ItemSettingsService).priceBooks;
  protected readonly targetPriceBookId = signal('');
  protected readonly newPriceBookName = signal('');
  protected readonly importedPriceBook = signal<PriceBook | undefined>(undefined);
  /**
   * Field initializers run in order, and building the definition reads `#state` at once, so this
   * has to stay below it. The target and the new name are read later, when the callbacks run.
   */
  protected readonly definition = this.#buildDefinition();

  #buildDefinition(): ImportDefinition<PriceBookItem> {
    const { enableProgressTracking } = this.#state;
    return {
      title: 'Import price book items',
      entityNamePlural: 'price book items',
      sampleUrl: sampleUrlOf(this.#state, 'PriceBook'),
      fields: FIELDS.filter(({ key }) => key !== 'Duration' || enableProgressTracking),
      // Null means that the mapping is fine, and a string is the complaint.
      validateMapping: (keys) =>
        keys.has('ItemId') || keys.has('Name') ? null : 'Map ItemId or Item so each row can be matched to an item.',
      buildRecords: (rows) => Promise.resolve(this.#buildRecords(rows)),
      // `defer` starts the import on subscription, so making the observable stores nothing. Each
      // further subscription would run the import again.
      importRecords: (entries, onProgress) => defer(() => this.#importRecords(entries, onProgress)),
    };
  }

  #buildRecords(rows: ImportCells[]): ImportRecord<PriceBookItem>[] {
    return buildPriceRecords(rows, {
      items: this.#state.Store?.Items ?? [],
      displayName: ({ ItemId }) => this.#itemNames.transform(ItemId, true),
      target: this.#target(),
    });
  }

  async #importRecords(entries: PriceBookItem[], onProgress: ImportProgress): Promise<true> {
    const target = this.#target();
    // Starts from the entries as stored, the empty ones included, so their positions stay as they
    // were.
    const changes = holding(mergeEntries(entriesOf(target), entries));
    // Only a new book gets a name here. A blank one falls back to the default.
    if (!target) changes.Name = this.newPriceBookName().trim() || 'Imported price book';
    // Durations are only ever switched on here. If no entry has one above zero, the key stays out
    // and an existing book keeps its setting.
    if (entries.some(({ Duration }) => Duration)) changes.UseDurations = true;

    const saved = target
      ? await this.priceBooks.change(target, changes)
      : await this.priceBooks.insert(Object.assign(this.#factory.createPriceBook(), changes));
    // Throwing skips the steps below, so `importedPriceBook` keeps its former value and no
    // progress is reported.
    if (!saved) throw new ImportUnanswered();
    this.priceBooks.updateNavItems();
    this.importedPriceBook.set(saved);
    this.#log.log(`Price book items imported into ${saved.Name}`);
    // One call stores all entries, so the progress goes straight to its end, such as 40 of 40.
    onProgress(entries.length, entries.length);
    return true;
  }

  /**
   * Searches the store on each call, so a book replaced in the meantime is found in its current
   * form.
   */
  #target(): PriceBook | undefined {
    return this.#state.Store?.PriceBooks.find(({ PriceBookId }) => PriceBookId === this.targetPriceBookId());
  }
}
