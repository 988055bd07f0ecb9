import { Utilities } from '@core/utilities/utilities';
import { fillAll } from '../entity';
import { parseRecord, twinList } from '../json-twins';
import type { PrintLine } from './print-line';
import { PrinterType } from './printer-type';
import { Template } from './template';

const THERMAL_WIDTH = 42;
const IMPACT_WIDTHS: Partial<Record<PrinterType, number>> = {
  [PrinterType.Bixolon_SRP270_Impact]: 31,
  [PrinterType.Bixolon_SRP275_Impact]: 31,
  [PrinterType.Epson_TM_U220]: 33,
};

interface PrinterOptions {
  /** How the printer driver encodes the pound sign. */
  poundMode: number;
}

/** The lines to print on one printer; `Template` is the JSON text of `PrintLines`. */
export class PrintTemplate extends Template {
  override Controller = 'PrintTemplates';
  declare PrintTemplateId: string;
  PrinterName?: string;
  /** What `PrinterName` is: 0 the system's name of the printer, 1 a network share, 2 an IP address. */
  PrinterInterface = 0;
  PrinterType = PrinterType.Epson_Thermal;
  AutoCut = true;
  Price = true;
  Barcode = true;
  Customer?: boolean;
  CustomerPhone?: boolean;
  /** The label layout: 0 or 1. */
  Layout?: number;
  ExtraDataJson?: string;
  ExtraData: PrinterOptions = { poundMode: 0 };
  PrintLines: PrintLine[] = [];
  PrintAttributes: string[] = [];
  PrintCategories: string[] = [];

  /** Characters in a line. */
  get LineWidth(): number {
    return IMPACT_WIDTHS[this.PrinterType] ?? THERMAL_WIDTH;
  }

  override writeTexts(): void {
    this.ExtraDataJson = Utilities.stringify(this.ExtraData);
    this.Template = Utilities.stringify(this.PrintLines);
  }

  protected override rebuild(source: object): void {
    const held = {
      attributes: this.holds(this.PrintAttributes),
      categories: this.holds(this.PrintCategories),
      lines: this.holds(this.PrintLines),
    };
    this.copyFrom(source);

    if (this.isRebuilt) this.ExtraDataJson = Utilities.stringify(this.ExtraData);
    else this.ExtraData = parseRecord<PrinterOptions>(this.ExtraDataJson) ?? { poundMode: 0 };
    [this.Attributes, this.PrintAttributes] = twinList(held.attributes, this.Attributes, this.PrintAttributes);
    [this.Categories, this.PrintCategories] = twinList(held.categories, this.Categories, this.PrintCategories);
    [this.Template, this.PrintLines] = twinList(held.lines, this.Template, this.PrintLines);
    this.PrintLines = fillAll(this.services.modelFactory.createPrintLine, this.PrintLines);
  }
}
