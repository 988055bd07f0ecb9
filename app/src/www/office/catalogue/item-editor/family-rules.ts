/*
 * Holds the rules of an item family as plain functions: how a member is named, whether its
 * attributes allow saving, and how its variants are reordered. They change none of their arguments
 * and touch no state, so the callers show the messages and store the results.
 */
import type { Item } from '@model/catalogue/item';
import type { AttributeValue } from '@model/catalogue/item-attribute';

type Member = Pick<Item, 'ItemId'> & { ItemAttributes: readonly AttributeValue[] };

/**
 * Values that are empty are skipped: "Shirt" with Red, no value and L becomes "Shirt - Red - L".
 */
export function fullNameOf({ Name, ItemAttributes }: Item): string {
  return [Name, ...ItemAttributes.flatMap(({ Value }) => Value || [])].join(' - ');
}

/** Why a member of a family cannot be saved with its attributes, if it cannot. */
export function attributeProblem(
  member: Member,
  family: readonly Member[],
  knownIds: readonly string[],
): string | undefined {
  // The order of the checks decides which message appears when several apply: unknown attributes,
  // then repeated ones, then a clash with another member.
  const ids = member.ItemAttributes.map(({ AttributeId }) => AttributeId ?? '');
  if (ids.some((id) => !knownIds.includes(id))) {
    return 'An attribute of this item no longer exists. Remove the "Deleted attribute" chip and try again.';
  }
  if (new Set(ids).size < ids.length) return 'Attribute is used more than once. You can only use an attribute once.';
  // The stored version of the member itself is skipped by its id, or saving it unchanged would
  // clash.
  const clashes = family.some((other) => other.ItemId !== member.ItemId && hasValuesOf(other, member));
  return clashes ? 'Item with the same attributes exists.' : undefined;
}

function hasValuesOf(other: Member, member: Member): boolean {
  const textOf = ({ Value }: AttributeValue) => String(Value ?? '').trim();
  // Looks from the member's side: each of its entries needs an equal one in the other. With no
  // entries this holds for any other member, so an item without attributes clashes as soon as it
  // has company. Blanks around a value don't count, letter case does.
  return member.ItemAttributes.every((entry) =>
    other.ItemAttributes.some((theirs) => theirs.AttributeId === entry.AttributeId && textOf(theirs) === textOf(entry)),
  );
}

/** The order after one variant has taken another's place; nothing when either is not in it. */
export function withVariantMoved(order: readonly string[], movedId: string, targetId: string): string[] | undefined {
  const [from, to] = [order.indexOf(movedId), order.indexOf(targetId)];
  // The target index is taken before the removal. In a, b, c, moving a onto c removes index 0 and
  // inserts at 2, giving b, c, a; moving c onto a gives c, a, b. So the variant lands behind the
  // target when moved down and before it when moved up.
  return from < 0 || to < 0 || from === to ? undefined : order.toSpliced(from, 1).toSpliced(to, 0, movedId);
}
