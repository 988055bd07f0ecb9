import { z } from 'zod';

/** A larger number would wrap around and mean something else to the printer. */
const byte = z.coerce
  .number()
  .default(0)
  .transform((value) => Math.min(Math.max(Math.trunc(value), 0), 255));

const flag = z.coerce.boolean().default(false);

/** A print line as it arrives from the window: a field that is missing counts as 0, false or empty. */
export const jobLine = z.object({
  Init: flag,
  CutLine: flag,
  PartialCut: flag,
  ReverseFeed: byte,
  LineSpacing: byte,
  Alignment: byte,
  EmphasizedMode: byte,
  BarcodeHeight: byte,
  HdriPosition: byte,
  ImageKeyCode: byte,
  FontWidth: byte,
  FontHeight: byte,
  PrintMode: byte,
  Font: byte,
  CharacterSet: byte,
  CharacterCode: byte,
  Underline: byte,
  Text: z
    .union([z.string(), z.number()])
    .nullish()
    .transform((text) => String(text ?? '')),
  LineFeed: flag,
});

export type JobLine = z.output<typeof jobLine>;
