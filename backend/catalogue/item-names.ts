import { z } from 'zod';
import { type Fields, parseList } from '../storage/fields';

/** An item's name followed by its variant's values: "Suit 2 piece Dry clean". */
export function fullNameOf(item: Fields): string {
  const values = parseList(item['Attributes'], z.object({ Value: z.string() })).map(({ Value }) => Value);
  return [item['Name'], ...values].filter(Boolean).join(' ');
}
