/** A select of the line editor. Its values are those of the printer's commands. */
export interface LineChoice {
  /**
   * Each name is a property of the print line, which takes the value of the chosen option.
   */
  field: 'FontWidth' | 'FontHeight' | 'Alignment' | 'Underline' | 'Font' | 'PrintMode' | 'CharacterCode';
  label: string;
  hint?: string;
  options: { text: string; value: number }[];
}

/**
 * Used for both width and height, which differ only in the step between their values.
 */
const SIZES = ['0', '1', '2', '3', '4', '5'];

/**
 * The value is the position times the step, so the order of the texts matters. With step 10, the
 * text '3' gets 30; with the default step it gets 3.
 */
const counted = (texts: string[], step = 1) => texts.map((text, position) => ({ text, value: position * step }));
/**
 * Keeps the order in which the labels are written. Labels that are whole numbers would be sorted
 * to the front, so sizes go through counted instead.
 */
const listed = (values: Record<string, number>) => Object.entries(values).map(([text, value]) => ({ text, value }));

export const BASIC_CHOICES: LineChoice[] = [
  { field: 'FontWidth', label: 'Font width', options: counted(SIZES, 10) },
  { field: 'FontHeight', label: 'Font height', options: counted(SIZES) },
  { field: 'Alignment', label: 'Alignment', options: counted(['Left', 'Center', 'Right']) },
  {
    field: 'Underline',
    label: 'Underline',
    options: counted(['No Underline', 'Underline mode (1-dot thick)', 'Underline mode (2-dots thick)']),
  },
];

/**
 * The combined print modes are sums of the single ones: bold 8 and double height 16 make 24, and
 * bold with both doubles makes 8 + 48 = 56.
 */
export const ADVANCED_CHOICES: LineChoice[] = [
  { field: 'Font', label: 'Font', options: counted(['Font A', 'Font B']) },
  {
    field: 'PrintMode',
    label: 'Print mode',
    options: listed({
      Normal: 0,
      'Font B': 1,
      'Emphasized (Bold)': 8,
      'Double Height': 16,
      'Double Width': 32,
      'Double Width + Height': 48,
      Underline: 128,
      'Bold + Double Height': 24,
      'Bold + Double Width/Height': 56,
    }),
  },
  {
    field: 'CharacterCode',
    label: 'Character code',
    hint: 'Select character code',
    options: listed({ 'Page 0 [PC437: USA, Standard Europe]': 0, 'Page 37 [PC864: Arabic]': 37 }),
  },
];
