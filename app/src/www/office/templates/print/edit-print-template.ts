/*
 * Shows the lines of the template named by the route and lets them be added, edited, moved and
 * deleted. Each operation builds a new array; #show puts it into both the template being edited
 * and the signal behind the view, and #save then sends the whole template. Only an inserted blank
 * line stops at #show and waits for a later save.
 */
import { CdkDrag, type CdkDragDrop, CdkDropList, moveItemInArray } from '@angular/cdk/drag-drop';
import { Component, computed, inject, linkedSignal } from '@angular/core';
import { TemplateType } from '@core/configuration/template-type';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { LogProvider } from '@core/log/log-provider';
import { routedId } from '@core/routing/routed-id';
import { StateProvider } from '@core/state/state-provider';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { splitLines } from '@model/tags/markup';
import type { PrintLine } from '@model/templates/print-line';
import { MoveByKeys } from '@shared/directives/move-by-keys';
import { KIT } from '@shared/kit';
import { PrintLineDetail } from './print-line-detail';
import { PrintTemplateSettingsService } from './print-template-settings-service';

/** The lines of a print template, in print order. Each change is saved at once. */
@Component({
  selector: 'edit-print-template',
  imports: [CdkDrag, CdkDropList, KIT, MoveByKeys],
  templateUrl: './edit-print-template.html',
  styleUrl: './edit-print-template.scss',
  host: { class: 'stack' },
})
export class EditPrintTemplate {
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #log = inject(LogProvider);
  readonly #templates = inject(PrintTemplateSettingsService);
  readonly #editingPrint = this.#templates.editing;

  protected readonly state = inject(StateProvider);
  /**
   * Follows the template being edited, yet can be set directly: it starts over from PrintLines
   * when another template is opened, and #show overwrites it in between.
   */
  protected readonly lines = linkedSignal(() => this.#editingPrint().PrintLines);
  protected readonly isLabels = computed(() => this.#editingPrint().Type === TemplateType.ItemLabels);

  constructor() {
    routedId().subscribe((id) => this.#templates.edit(id));
  }

  protected piecesOf(line: PrintLine): string[] {
    // A line without text is split as an empty string.
    return splitLines(line.Text ?? '');
  }

  /** Without an entry, the line is a new one. */
  protected showDetails(entry?: PrintLine): void {
    const dialog = this.#dialogs.openFullScreenNarrowVarHeight(PrintLineDetail);
    // The dialog edits its line in place, so it gets a fresh line filled from the entry. With the
    // entry itself, a cancelled edit would stay in the list.
    dialog.componentRef?.setInput('currentPrintLine', filled(this.#factory.createPrintLine(), entry));
    dialog.componentRef?.setInput('printTemplate', this.#editingPrint());
    dialog.componentInstance.onSave.subscribe((edited) => void this.#savePrintLine(edited, entry));
  }

  /** The empty line is stored with the next change. */
  protected addLineAfter(position: number): void {
    // With position 0 the blank line becomes the second one, and the later lines move down by one.
    this.#show(this.lines().toSpliced(position + 1, 0, this.#factory.createPrintLine()));
  }

  protected deleteLine(position: number): Promise<void> {
    return this.#save(this.lines().toSpliced(position, 1));
  }

  protected async drop({ previousIndex, currentIndex }: CdkDragDrop<unknown>): Promise<void> {
    // A line dropped where it was picked up causes no save.
    if (previousIndex === currentIndex) return;
    // moveItemInArray changes the array it is given. Without the copy the signal would be set to
    // the same array, and would not report a change.
    const lines = [...this.lines()];
    moveItemInArray(lines, previousIndex, currentIndex);
    await this.#save(lines);
  }

  #savePrintLine(edited: PrintLine, entry: PrintLine | undefined): Promise<void> {
    this.#log.log(['Saving print line...', entry]);
    // The entry is found as an object, not by its content, so two lines with the same text are not
    // mixed up. A new line goes to the end.
    return this.#save(entry ? this.lines().map((line) => (line === entry ? edited : line)) : [...this.lines(), edited]);
  }

  /** When the save fails the list keeps the change, which goes out again with the next one. */
  async #save(lines: PrintLine[]): Promise<void> {
    this.#show(lines);
    // Without a selected template nothing is sent, and the change is only shown. The success entry
    // is logged only when save answers with a truthy value.
    if (this.#templates.selected() && (await this.#templates.save(this.#editingPrint())))
      this.#log.log('Print line saved');
  }

  #show(lines: PrintLine[]): void {
    // Assigning a property of the template notifies no signal, so the signal is set as well. The
    // template must have the lines too, because it is what gets saved.
    this.#editingPrint().PrintLines = lines;
    this.lines.set(lines);
  }
}
