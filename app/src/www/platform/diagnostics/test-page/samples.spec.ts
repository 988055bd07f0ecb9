/*
 * Checks that both sample receipts survive the way from JSON text to lines, with their line counts
 * and trickiest texts.
 */
import { expect, it } from 'vitest';
import { prepareForWebPrint, readTerminalReceipt, SAMPLE_RECEIPT, SAMPLE_TERMINAL_RECEIPT } from './samples';

it('keeps a line with breaks one record, and hardens only its first space', () => {
  const lines = prepareForWebPrint(SAMPLE_RECEIPT);
  expect(lines).toHaveLength(31);
  expect(lines[4].Text).toBe('Sample&nbsp;Cleaners<br>1 High Street<br>Sampleton');
  // A lone carriage return counts as a break too.
  expect(lines[5].Text).toContain('6<br>Saturday');
});

it('reads each line of a terminal receipt as a query', () => {
  const { fields } = readTerminalReceipt(SAMPLE_TERMINAL_RECEIPT);
  expect(fields).toHaveLength(29);
  expect(fields).toContainEqual({ key: 'totalAmount', name: 'TOTAL', value: '$ 17.10' });
  // Parameters absent from the query read as null, not undefined.
  expect(fields.at(-1)).toEqual({ key: 'filler', name: null, value: null });
});
