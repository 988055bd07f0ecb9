/*
 * Edits the print line it is given and offers the tags that suit the template's type. The fields
 * change the line directly; save brings the spacing into range, emits that same object and closes
 * the dialog, while cancel emits no line. The opener therefore decides what becomes of the line.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { MatDialogRef, MatDialogState } from '@angular/material/dialog';
import { TemplateType } from '@core/configuration/template-type';
import { NameValue } from '@core/utilities/name-value';
import type { PrintLine } from '@model/templates/print-line';
import type { PrintTemplate } from '@model/templates/print-template';
import { KIT } from '@shared/kit';
import { TemplateTypes } from '@shared/template-menus/template-types';
import { LIST_TAGS } from '@www/print/jobs/list-lines';
import { TagMenu } from '../messages/common/tag-menu';
import { ADVANCED_CHOICES, BASIC_CHOICES } from './print-line-fields';

const { Transaction, Customer, TransactionsList, CustomerTransactionsList } = TemplateType;
/** The printer keeps the logo, so only a receipt can show it. */
const LOGO_TAG = new NameValue({ Name: 'Logo', Value: '{Logo}' });
const MAX_LINE_SPACING = 255;

/** Edits one print line in place: give it a copy. */
@Component({
  selector: 'print-line-detail',
  imports: [KIT, TagMenu],
  templateUrl: './print-line-detail.html',
  styles: '.basics { grid-template-columns: repeat(2, minmax(0, 1fr)); }',
})
export class PrintLineDetail {
  readonly currentPrintLine = input.required<PrintLine>();
  readonly printTemplate = input.required<PrintTemplate>();
  readonly onSave = output<PrintLine>();
  readonly onCancel = output();

  readonly #dialog = inject(MatDialogRef);
  readonly #types = inject(TemplateTypes);
  protected readonly basicChoices = BASIC_CHOICES;
  protected readonly advancedChoices = ADVANCED_CHOICES;
  /**
   * Worked out again when the template input is set to another object, but not when the Type of
   * the same object changes.
   */
  protected readonly replacementTags = computed(() => {
    const { Type } = this.printTemplate();
    const tags = this.#types.tagsOf(Type);
    // Types other than the two lists get their tags unfiltered, and a transaction has the logo in
    // front of them.
    if (Type !== TransactionsList && Type !== CustomerTransactionsList)
      return [...(Type === Transaction ? [LOGO_TAG] : []), ...tags];
    // A mailed list knows more tags than a printed one.
    const ofCustomer = Type === CustomerTransactionsList ? this.#types.tagsOf(Customer).map(({ Name }) => Name) : [];
    // A list keeps only the tags that its print can fill: those in LIST_TAGS and, for a customer's
    // list, the customer's own tags as well. A tag without a name counts as an empty name.
    return tags.filter(({ Name = '' }) => LIST_TAGS.includes(Name) || ofCustomer.includes(Name));
  });

  protected save(line: PrintLine): void {
    // A second tap while the dialog closes must not add the line again.
    if (this.#dialog.getState() !== MatDialogState.OPEN) return;
    // Rounds first and then limits to 0 through 255: 12.6 becomes 13, -3 becomes 0 and 300 becomes
    // 255.
    line.LineSpacing = Math.min(Math.max(Math.round(line.LineSpacing), 0), MAX_LINE_SPACING);
    // Emitted before closing, because an output can no longer emit once its component is
    // destroyed.
    this.onSave.emit(line);
    this.#dialog.close();
  }

  protected cancel(): void {
    this.onCancel.emit();
    this.#dialog.close();
  }
}
