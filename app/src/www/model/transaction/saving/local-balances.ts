import { LocalKey } from '@core/databases/local-key';
import { lastValueFrom } from 'rxjs';
import type { Contact } from '../../contact/contact';
import type { ModelServices } from '../../model-services';
import { isUnsavedRow } from '../ledger';
import { numeric, roundToCents, sumOf } from '../line-amounts';
import type { SavedTransaction, Transaction } from '../transaction';

type Balances = Pick<Contact, 'TotalPoints' | 'InStoreCredits' | 'Revision'>;

export interface Movement {
  contactId?: string;
  points: number;
  credit: number;
}

/** What one version of a sale has moved. Once the back-end stores its rows, it is another version. */
interface AppliedSale {
  version: string;
  movements: Movement[];
}

const SALES_REMEMBERED = 500;

/**
 * Moves the local point and credit balances by a sale's unsaved ledger rows, for one attempt to save it.
 * The device's contacts move only once the sale is saved, so a window that dies meanwhile leaves them right.
 * The rows of a queued sale stay unsaved, so what they have moved is remembered in the company database.
 * Local balances are a convenience: a failure here is logged and never stops the sale.
 */
export class LocalBalances {
  private readonly version: string;
  private readonly movements: Movement[];
  private change: Movement[] = [];
  private readonly revisions = new Map<string | undefined, number | undefined>();

  constructor(
    private readonly sale: Transaction,
    private readonly services: ModelServices,
  ) {
    this.version = [sale.TransactionId, sale.Id, Math.abs(sale.Revision)].join();
    this.movements = unsavedMovements(sale);
  }

  /** Moves the sale's own copy of its customer. */
  async apply(): Promise<void> {
    const memory = await this.guarded(() => this.recall());
    const applied = memory?.find(({ version }) => version === this.version)?.movements ?? [];
    this.change = netByContact([...this.movements, ...applied.map(reversed)]);
    this.moveCustomer(this.change);
    for (const { contactId } of this.change) {
      this.revisions.set(contactId, (await this.guarded(() => this.contacts.get(contactId ?? '')))?.Revision);
    }
  }

  undo(): void {
    this.moveCustomer(this.change.map(reversed));
  }

  async keep(): Promise<void> {
    if (!this.change.length) return;
    await Promise.all(this.change.map((movement) => this.guarded(() => this.moveContact(movement))));
    await this.guarded(async () => {
      const others = (await this.recall()).filter(({ version }) => version !== this.version);
      const Value = [...others, { version: this.version, movements: this.movements }].slice(-SALES_REMEMBERED);
      await this.locals.put({ Key: LocalKey.AppliedLedgers, Value });
    });
  }

  private get locals() {
    return this.services.indexedDbProvider.companyDB.Locals;
  }

  private async recall(): Promise<AppliedSale[]> {
    return ((await this.locals.get(LocalKey.AppliedLedgers))?.Value as AppliedSale[] | undefined) ?? [];
  }

  private get contacts() {
    return this.services.indexedDbProvider.table<Balances>('Contacts');
  }

  private moveCustomer(movements: Movement[]): void {
    const { Customer } = this.sale;
    const own = movements.find(({ contactId }) => contactId === Customer?.ContactId);
    if (Customer && own) move(Customer, own);
  }

  /** A contact that the back-end has sent anew since `apply` may already hold the movement. */
  private async moveContact(movement: Movement): Promise<void> {
    const { Customer } = this.sale;
    const { contactId = '' } = movement;
    const found = await this.contacts
      .where(':id')
      .equals(contactId)
      .modify((contact) => {
        if (contact.Revision === this.revisions.get(contactId)) move(contact, movement);
      });
    if (!found && Customer?.ContactId === contactId) await lastValueFrom(Customer.updateLocalDb());
  }

  private async guarded<T>(work: () => Promise<T>): Promise<T | undefined> {
    try {
      return await work();
    } catch (error) {
      this.services.logProvider.handleError(error);
      return undefined;
    }
  }
}

/** What the sale's rows will move once they are stored. */
export function unsavedMovements({ Customer, LoyaltyPoints, InStoreCredits }: Transaction): Movement[] {
  if (!Customer) return [];
  const points = LoyaltyPoints.filter(isUnsavedRow);
  const credit = sumOf(InStoreCredits.filter(isUnsavedRow), (row) => roundToCents(row.Amount));
  return netByContact([
    ...points.map((row) => ({ contactId: row.ContactId, points: row.Points, credit: 0 })),
    { contactId: Customer.ContactId, points: 0, credit },
  ]);
}

/**
 * Whether a stored sale's customer comes with the balances that it leaves. The ledgers may take a minute to move them, and until
 * then the device's own sum stands. It must not stand for longer: a repeated save moves nothing, so no newer customer would come.
 */
export function hasMovedBalances(
  { Customer, LoyaltyPoints, InStoreCredits }: Partial<SavedTransaction>,
  known = 0,
): boolean {
  const rows = [...(LoyaltyPoints ?? []), ...(InStoreCredits ?? [])];
  return (Customer?.Revision ?? 0) > Math.abs(known) || (!!rows.length && rows.every(({ Applied }) => Applied));
}

/** Leaves a stored sale's customer with the balances that the till's own copy of the sale knows, until the ledgers have moved them. */
export function keepOwnSums({ Customer: own }: Transaction, stored: Partial<SavedTransaction>): void {
  const { Customer: customer } = stored;
  if (!own || own.ContactId !== customer?.ContactId || hasMovedBalances(stored, own.Revision)) return;
  Object.assign(customer, { InStoreCredits: own.InStoreCredits, TotalPoints: own.TotalPoints });
}

function move(contact: Balances, { points, credit }: Movement): void {
  contact.TotalPoints = numeric(contact.TotalPoints) + points;
  contact.InStoreCredits = roundToCents(numeric(contact.InStoreCredits) + credit);
}

function reversed({ contactId, points, credit }: Movement): Movement {
  return { contactId, points: -points, credit: -credit };
}

function netByContact(movements: Movement[]): Movement[] {
  return [...Map.groupBy(movements, ({ contactId }) => contactId)]
    .map(([contactId, own]) => ({
      contactId,
      points: sumOf(own, ({ points }) => points),
      credit: roundToCents(sumOf(own, ({ credit }) => credit)),
    }))
    .filter(({ points, credit }) => points || credit);
}
