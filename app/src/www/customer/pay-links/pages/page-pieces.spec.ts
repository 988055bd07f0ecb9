/*
 * Checks that the card tag is looked for in the raw template and that the two pieces are filled
 * only afterwards.
 */
import { expect, it } from 'vitest';
import { cutAtProcessorTag } from './page-pieces';

/**
 * The filled name holds a tag itself, so a cut made after filling would land inside it.
 */
const fill = (text: string) => text.replace('{Name}', 'Al {StripeCardInfo}');

// In the third row `{StripeCardInfo}` wins although the other tag stands earlier, since it is
// looked for first.
it.each([
  ['{StripeCardInfo}b', '', 'b'],
  ['a{PaymentProcessorComponent}', 'a', ''],
  [
    'a{PaymentProcessorComponent}b{StripeCardInfo}c{StripeCardInfo}',
    'a{PaymentProcessorComponent}b',
    'c{StripeCardInfo}',
  ],
  ['{Name}{PaymentProcessorComponent}{Name}', 'Al {StripeCardInfo}', 'Al {StripeCardInfo}'],
])('cuts %s at the first tag of the template itself', (template, before, after) => {
  expect(cutAtProcessorTag(template, fill)).toEqual({ before, hasCardEntry: true, after });
});

it('takes no filled value for the tag', () => {
  expect(cutAtProcessorTag('{Name}', fill)).toMatchObject({ hasCardEntry: false });
});
