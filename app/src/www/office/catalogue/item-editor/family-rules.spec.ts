/*
 * Checks the attribute rules and the reordering of variants on plain objects, without Angular or a
 * store. One table judges edited members against a family of a parent and one variant, and a
 * second test moves ids within a list.
 */
import { expect, it } from 'vitest';
import { attributeProblem, withVariantMoved } from './family-rules';

/**
 * A pair without its second entry gives an attribute whose Value is undefined.
 */
const member = (ItemId: string, ...values: [string, string?][]) => ({
  ItemId,
  ItemAttributes: values.map(([AttributeId, Value]) => ({ AttributeId, Value })),
});
const FAMILY = [member('parent', ['colour', 'Red'], ['size', '']), member('blue', ['colour', 'Blue'], ['size', 'L'])];

it.each([
  ['another letter case', member('', ['colour', 'red'], ['size', '']), undefined],
  ['its own stored values', member('blue', ['colour', 'Blue'], ['size', 'L']), undefined],
  ['blanks around a value, and a missing one', member('', ['colour', ' Red '], ['size']), 'same attributes'],
  ['no attributes beside variants', member('parent'), 'same attributes'],
  ['an attribute twice', member('', ['size', 'S'], ['size', 'M']), 'more than once'],
  ['an attribute that is gone', member('', ['fabric', 'Silk']), '"Deleted attribute" chip'],
])('judges a member with %s', (_, edited, problem) => {
  // Cases without a problem expect undefined itself; the others match a part of the message, so
  // the rest of its wording can change.
  expect(attributeProblem(edited, FAMILY, ['colour', 'size'])).toEqual(problem && expect.stringContaining(problem));
});

it("moves a variant to its target's place in the whole list, and never onto the parent", () => {
  // One id stands between the moved ones, to show that positions count in the whole list.
  const order = ['a', 'hidden', 'b', 'c'];
  expect(withVariantMoved(order, 'a', 'b')).toEqual(['hidden', 'b', 'a', 'c']);
  expect(withVariantMoved(order, 'c', 'a')).toEqual(['c', 'a', 'hidden', 'b']);
  expect(withVariantMoved(order, 'c', 'parent')).toBeUndefined();
});
