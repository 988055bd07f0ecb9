import type { CompanyContext, StoreContext } from '../frame/context';
import { lastNumber, nextNumber, raiseNumber } from '../storage/counters';
import { EMPTY_GUID } from '../storage/fields';
import type { Line } from './transaction-schema';

type InStore = CompanyContext & { storeId: string };

/** The line's category when that numbers its own orders, else the all-zero GUID of the store's shared sequence. */
export function sequenceOf(line: Line): string {
  return line.SeparateSequence && line.CategoryId ? line.CategoryId : EMPTY_GUID;
}

export function lastOrderNumber(context: StoreContext, sequence: string): number {
  return lastNumber(context, counterOf(context, sequence));
}

/**
 * Numbers the lines that have no number. Lines of one sequence share one, also when an edit adds them.
 * Numbers given offline, or copied by a return or a void, stay, and the sequence moves past them.
 */
export function numberLines(context: StoreContext, lines: Line[], storedLines: Line[]): Line[] {
  const numbers = new Map<string, Pick<Line, 'Id' | 'OfflinePrefix'>>();
  for (const line of [...storedLines, ...lines]) {
    if (!line.Id) continue;
    const sequence = sequenceOf(line);
    raiseNumber(context, counterOf(context, sequence), line.Id);
    if (!numbers.has(sequence)) numbers.set(sequence, { Id: line.Id, OfflinePrefix: line.OfflinePrefix ?? null });
  }

  return lines.map((line) => {
    if (line.Id) return line;
    const sequence = sequenceOf(line);
    const number = numbers.get(sequence) ?? {
      Id: nextNumber(context, counterOf(context, sequence)),
      OfflinePrefix: null,
    };
    numbers.set(sequence, number);
    return { ...line, ...number };
  });
}

/** For a sequence that takes the place of another. */
export function continueSequence(context: InStore, sequence: string, former: string): void {
  raiseNumber(context, counterOf(context, sequence), lastNumber(context, counterOf(context, former)));
}

function counterOf({ storeId }: InStore, sequence: string): string {
  return `OrderNumber.${storeId}.${sequence}`;
}
