import { Entity } from '../entity';

/** One line of printer output. The numbers are those of the ESC/POS commands. */
export class PrintLine extends Entity {
  Text = '';
  /** Ten times the width step: 0 to 50. */
  FontWidth = 0;
  /** The height step: 0 to 5. */
  FontHeight = 0;
  /** 0 Font A, 1 Font B. */
  Font = 0;
  CharacterSet = 0;
  /** 0 left, 1 centre, 2 right. */
  Alignment = 0;
  /** The code table: 0 PC437, 37 PC864 (Arabic). */
  CharacterCode = 0;
  /** Dots: 0 to 2. */
  Underline = 0;
  LineFeed = true;
  /** 1 is bold. */
  EmphasizedMode = 0;
  /** Dots; 0 keeps the printer's own spacing. */
  LineSpacing = 0;
  /** The line is a full cut and prints nothing. */
  CutLine = false;
  PrintMode = 0;
  /** The line resets the printer, sets its line spacing and prints nothing. */
  Init?: boolean;
  PartialCut?: boolean;
  /** Steps to feed the paper back. */
  ReverseFeed?: number;
  /** Above 0, `Text` is printed as a Code 39 barcode this many dots high. */
  BarcodeHeight?: number;
  /** Where the barcode's readable text goes; 2 is below. */
  HdriPosition?: number;
  /** Above 0, the logo that the printer keeps under this code is printed first. */
  ImageKeyCode?: number;

  createCut(): this {
    return Object.assign(this, { Alignment: 0, CutLine: true });
  }

  createLineWithSpace(spacing: number): this {
    return Object.assign(this, { LineSpacing: spacing, Alignment: 0, Text: '\n', FontHeight: 0, FontWidth: 0 });
  }
}
