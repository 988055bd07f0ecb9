import type { Contact } from './contact';

type Named = Pick<Contact, 'DisplayName' | 'FirstName' | 'LastName'>;

/** In any order, and without the accents that hardly anybody finds on a kiosk's keyboard. */
function wordsOf(name: string | undefined): string[] {
  const plain = (name ?? '').normalize('NFD').replace(/[\u0300-\u036f]/g, '');
  return (plain.toLowerCase().match(/[\p{L}\p{M}\p{N}]+/gu) ?? []).sort();
}

const namesOf = ({ DisplayName, FirstName, LastName }: Named) => [DisplayName, [FirstName, LastName].join(' ')];

export function hasName(person: Named, name: string): boolean {
  return namesOf(person).some((own) => wordsOf(own).join() === wordsOf(name).join());
}

/** Whoever has the name, or else one whose name differs from it by its spelling, or lacks a part. */
export function namesake<T extends Named>(name: string, people: readonly T[]): T | undefined {
  return people.find((one) => hasName(one, name)) ?? people.find((one) => isSpeltAlike(one.DisplayName, name));
}

function isSpeltAlike(one: string | undefined, other: string): boolean {
  const [shorter, longer] = [wordsOf(one), wordsOf(other)].sort((a, b) => a.length - b.length);
  return shorter.every((word) =>
    longer.some((its) => lettersBetween(word, its) * 3 < Math.max(word.length, its.length)),
  );
}

/** So many letters are to be added, dropped or changed. */
function lettersBetween(one: string, other: string): number {
  let row = Array.from({ length: other.length + 1 }, (_, place) => place);
  for (const letter of one) {
    const next = [row[0] + 1];
    for (let place = 0; place < other.length; place++) {
      const changed = row[place] + Number(letter !== other[place]);
      next.push(Math.min(changed, row[place + 1] + 1, next[place] + 1));
    }
    row = next;
  }
  return row[other.length];
}
