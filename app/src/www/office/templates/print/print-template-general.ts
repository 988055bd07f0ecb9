/*
 * Supplies the general editor of a print template with its printers, types and switches, on top of
 * the shared TemplateEditor. The template holds two flags for customer details, while the view
 * works with one list of chosen names; show fills that list from the flags, and
 * customerInfoChanged writes it back. Before a save is accepted, faultOf adds the checks that
 * apply to print templates.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { TemplateType } from '@core/configuration/template-type';
import type { PrintTemplate } from '@model/templates/print-template';
import { PrinterType } from '@model/templates/printer-type';
import { KIT } from '@shared/kit';
import { PrinterConnection } from '@shared/printer-connection/printer-connection';
import { TemplateBasics } from '../messages/common/template-basics';
import { type Filters, TemplateEditor } from '../messages/common/template-editor';
import { TemplateFilters } from '../messages/common/template-filters';
import { firstRepeated, TYPES_WITH_LINES } from '../messages/common/template-rules';
import { type TemplateSwitch, TemplateSwitches } from '../messages/common/template-switches';
import { PrintTemplateSettingsService } from './print-template-settings-service';

const { Transaction, ItemLabels, Customer, Register, TransactionsList, CustomerTransactionsList, BulkInvoice } =
  TemplateType;

/**
 * Shown in this order when not on a phone. The phone has its own list with shorter texts and
 * another order, so a new printer type has to be entered in both.
 */
const PRINTERS = [
  { type: PrinterType.Epson_Thermal, text: 'Epson Thermal (TM-xxx)' },
  { type: PrinterType.Epson_TM_U220, text: 'Epson Impact (U220xxx)' },
  { type: PrinterType.Star_Thermal, text: 'Star Thermal' },
  { type: PrinterType.Bixolon_SRP275_Impact, text: 'Bixolon Impact (SRP275xx)' },
  { type: PrinterType.Bixolon_SRP270_Impact, text: 'Bixolon Impact (SRP270xx)' },
];

const PRINTERS_ON_A_PHONE = [
  { type: PrinterType.Epson_Thermal, text: 'Epson Thermal' },
  { type: PrinterType.Star_Thermal, text: 'Star Thermal' },
  { type: PrinterType.Bixolon_SRP275_Impact, text: 'Bixolon SRP275 Impact' },
  { type: PrinterType.Bixolon_SRP270_Impact, text: 'Bixolon SRP270 Impact' },
  { type: PrinterType.Epson_TM_U220, text: 'Epson U220b' },
];

/**
 * Only with these printers can offersLayout offer a choice of layout for item labels.
 */
const PRINTERS_WITH_DENSE_LABELS = [PrinterType.Bixolon_SRP275_Impact, PrinterType.Epson_TM_U220];

/** A print template's name and type, its printer, and what it shows. */
@Component({
  selector: 'print-template-general',
  imports: [KIT, PrinterConnection, TemplateBasics, TemplateFilters, TemplateSwitches],
  templateUrl: './print-template-general.html',
})
export class PrintTemplateGeneralComponent extends TemplateEditor<PrintTemplate> {
  protected readonly templates = inject(PrintTemplateSettingsService);
  protected override readonly incompleteMessage = 'Error saving. Please enter all required data and then try again.';
  /**
   * Both lists hold the same five printer types, so a type chosen on one device can also be shown
   * on the other.
   */
  protected readonly printers = computed(() => (this.isPhone() ? PRINTERS_ON_A_PHONE : PRINTERS));
  /**
   * Holds 'Name', 'Phone', both or neither. It is a signal because changes to the template's own
   * flags would not be noticed by the view.
   */
  protected readonly customerInfo = signal<string[]>([]);
  protected readonly typesWithCustomer = [ItemLabels, TransactionsList, CustomerTransactionsList, BulkInvoice];
  protected readonly types = [
    Transaction,
    ItemLabels,
    Customer,
    Register,
    TransactionsList,
    CustomerTransactionsList,
    BulkInvoice,
  ];
  protected readonly switches: TemplateSwitch<PrintTemplate>[] = [
    { field: 'AutoCut', label: 'Auto-cut' },
    { field: 'Price', label: 'Print price', types: TYPES_WITH_LINES },
    { field: 'AutoAddCurrency', label: 'Add currency sign for prices' },
    { field: 'Booking', label: 'Print booking/allocation info', types: [Transaction, TransactionsList] },
    { field: 'Barcode', label: 'Print barcode', types: [Transaction, ItemLabels, BulkInvoice] },
  ];

  protected override show(template: PrintTemplate): void {
    super.show(template);
    // Rebuilt for each template shown, or the choice of the previous one would remain. With
    // Customer set and CustomerPhone not, it becomes ['Name'].
    this.customerInfo.set([...(template.Customer ? ['Name'] : []), ...(template.CustomerPhone ? ['Phone'] : [])]);
  }

  protected customerInfoChanged(template: PrintTemplate, chosen: string[]): void {
    // Signal and flags must change together: offersLayout reads the signal, but the flags are what
    // the template keeps.
    this.customerInfo.set(chosen);
    // Both flags are set from the whole choice, so a name that is no longer chosen switches its
    // flag off.
    template.Customer = chosen.includes('Name');
    template.CustomerPhone = chosen.includes('Phone');
  }

  protected offersLayout({ Type, PrinterType }: PrintTemplate): boolean {
    // Needs all three: an item label, one of the listed printers, and at least the customer's name
    // or phone. Clearing the last customer detail withdraws the layout choice.
    return Type === ItemLabels && PRINTERS_WITH_DENSE_LABELS.includes(PrinterType) && this.customerInfo().length > 0;
  }

  /**
   * Answers the first fault found, or undefined when there is none. The slash comes first, then
   * the shared checks, and a category used twice is named only if those found nothing.
   */
  protected override faultOf(template: PrintTemplate, filters: Filters): string | undefined {
    if (template.Name.includes('/')) return 'Printer name cannot contain slash (/)';
    const repeated = firstRepeated(filters.categories);
    // The filters hold ids, so the name for the message is looked up in the store. It stays
    // undefined when the store has no such category.
    const name = this.state.Store?.Categories.find(({ CategoryId }) => CategoryId === repeated)?.Name;
    return super.faultOf(template, filters) ?? (repeated && this.usedTwice('Category', name));
  }
}
