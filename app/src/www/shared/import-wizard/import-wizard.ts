/*
 * Takes a file through reading, mapping, preview and import, and moves a stepper on as each is
 * reached. The rows go into a ColumnMapping, its cells go to the definition, which builds records
 * from them, and the models of the ticked records go back to the definition for import. Mapping
 * and records are linked signals: another definition brings a new mapping, and a changed reading
 * empties the preview. Errors are logged and told in a toast, but those of the import itself end
 * in the failed stage.
 */
import { afterNextRender, Component, inject, Injector, input, linkedSignal, signal, viewChild } from '@angular/core';
import { MatStepper } from '@angular/material/stepper';
import { LockHolds } from '@core/access/lock-holds';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';
import { firstValueFrom } from 'rxjs';
import { AnchorClickDirective } from '../directives/anchor-click-directive';
import { PAGE_STEPS } from '../directives/page-steps';
import { KIT } from '../kit';
import { ColumnMapping } from './column-mapping';
import { type ImportDefinition, type ImportRecord, ImportUnanswered } from './definition/import-definition';
import { FileDrop } from './file-drop';
import { readRows, refusalOf } from './file-rows';
import { MappingStep } from './mapping-step';
import { forPreview } from './preview-rules';
import { PreviewStep } from './preview-step';

const NOT_PREPARED = 'Could not prepare the preview. Please check the file and mapping.';
const FAILED = 'Error importing the file. Please check your file and try again.';

/** Leads from a CSV or .xlsx file to imported records. What the rows mean is all in the definition. */
@Component({
  selector: 'import-wizard',
  imports: [AnchorClickDirective, FileDrop, KIT, MappingStep, PAGE_STEPS, PreviewStep],
  templateUrl: './import-wizard.html',
})
export class ImportWizardComponent {
  readonly definition = input.required<ImportDefinition>();

  readonly #injector = inject(Injector);
  readonly #lock = inject(LockHolds);
  readonly #log = inject(LogProvider);
  readonly #state = inject(StateProvider);
  readonly #toasts = inject(ToastProvider);
  private readonly stepper = viewChild.required(MatStepper);

  protected readonly fileName = signal('');
  protected readonly parsing = signal(false);
  /**
   * Linked and not merely computed, because reset puts a fresh mapping in place under the same
   * definition.
   */
  protected readonly file = linkedSignal(() => new ColumnMapping(this.definition()));

  protected readonly building = signal(false);
  /** A preview holds only for the mapping that it was built from. */
  protected readonly records = linkedSignal<unknown, ImportRecord[]>({
    source: () => this.file().reading(),
    computation: () => [],
  });

  /**
   * Goes from preparing to importing and then to done or failed, and only reset leads back. As
   * startImport needs preparing, a second click cannot import twice.
   */
  readonly stage = signal<'preparing' | 'importing' | 'done' | 'failed'>('preparing');
  protected readonly failure = signal('');
  protected readonly importedCount = signal(0);
  protected readonly importTotal = signal(0);
  protected readonly importProgress = signal(0);

  protected async readFile(file: File): Promise<void> {
    const refusal = refusalOf(file, this.definition().maxFileSizeBytes);
    if (refusal) return void this.#toasts.toastError(refusal);

    this.parsing.set(true);
    try {
      const rows = await readRows(file, this.#state.Store?.Culture);
      // Blank rows are already gone, so a file of nothing but blanks counts as empty too.
      if (!rows.length) return void this.#toasts.toastError('The file appears to be empty.');
      this.file().load(rows);
      this.fileName.set(file.name);
      this.#advance();
    } catch (error) {
      this.#log.handleError(error);
      this.#toasts.toastError('Could not read the file. Please check the format and try again.');
    } finally {
      this.parsing.set(false);
    }
  }

  protected async continueToPreview(): Promise<void> {
    const file = this.file();
    if (!file.mappingValid() || file.mappingError()) return;

    this.building.set(true);
    try {
      // Kept from before the wait, since the user can change the mapping while the records are
      // being built.
      const reading = file.reading();
      const rows = file.cellMaps(this.#state.Store);
      const records = await this.definition().buildRecords(rows, file.dateFormat());
      // The mapping is fetched anew, as reset or another definition may have replaced the whole
      // object meanwhile.
      if (reading !== this.file().reading()) return;
      if (!records.length) return void this.#toasts.toastError('The file appears to be empty.');
      // forPreview returns copies, so later ticks do not touch the records that the definition
      // built.
      this.records.set(records.map((record) => forPreview(record, file.previewFields())));
      this.#advance();
    } catch (error) {
      this.#log.handleError(error);
      // Only an ImportUnanswered shows its own message to the user. Any other error gets the
      // general text.
      this.#toasts.toastError(error instanceof ImportUnanswered ? error.message : NOT_PREPARED);
    } finally {
      this.building.set(false);
    }
  }

  protected async startImport(): Promise<void> {
    const definition = this.definition();
    // The models keep the order in which the definition gave the records, because the preview
    // sorts a copy.
    const models = this.records().flatMap(({ selected, model }) => (selected ? [model] : []));
    // An empty list must stop here, or the progress would be 0 / 0, which is NaN.
    if (!models.length || this.stage() !== 'preparing') return;

    this.stage.set('importing');
    this.importTotal.set(models.length);
    this.#showProgress(0, models.length);
    this.#advance();
    try {
      const upload = definition.importRecords(models, (done, total) => this.#showProgress(done, total));
      // The first value ends the wait and the subscription, so importRecords must emit only when
      // all is done. Completing without a value rejects and counts as a failure.
      await this.#lock.holdDuring(firstValueFrom(upload));
    } catch (error) {
      this.#log.handleError(error);
      this.failure.set(error instanceof ImportUnanswered ? error.message : FAILED);
      return this.stage.set('failed');
    }
    this.stage.set('done');
    this.#toasts.toast(`${models.length} ${definition.entityNamePlural} imported`);
    // Stands outside the try, so an error in it does not turn a finished import into a failed one.
    definition.afterImport?.();
  }

  protected reset(): void {
    this.fileName.set('');
    this.file.set(new ColumnMapping(this.definition()));
    this.stage.set('preparing');
    this.stepper().reset();
  }

  #showProgress(done: number, total: number): void {
    this.importedCount.set(done);
    // 1 of 2 gives 50, and a count beyond the total stays at 100.
    this.importProgress.set(Math.min(100, Math.round((done / total) * 100)));
  }

  /** The stepper moves on only once it has been told, by rendering, that the step is done. */
  #advance(): void {
    // After an await there is no injection context any more, so the injector has to be handed
    // over.
    afterNextRender(() => this.stepper().next(), { injector: this.#injector });
  }
}
