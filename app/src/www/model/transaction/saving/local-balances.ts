import { LocalKey } from '@core/databases/local-key';
import { lastValueFrom } from 'rxjs';
import type { Contact } from '../../contact/contact';
import { filled } from '../../entity';
import type { ModelServices } from '../../model-services';
import { isUnsavedRow } from '../ledger';
import { numeric, sumOf, toCents } from '../line-amounts';
import type { Transaction } from '../transaction';

interface Movement {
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
 * The rows of a queued sale stay unsaved, so what they have moved is remembered in the company database.
 * Local balances are a convenience: a failure here is logged and never stops the sale.
 */
export class LocalBalances {
  private readonly version: string;
  private readonly movements: Movement[];
  private change: Movement[] = [];
  private writing: Promise<unknown> = Promise.resolve();

  constructor(
    private readonly sale: Transaction,
    private readonly services: ModelServices,
  ) {
    this.version = [sale.TransactionId, sale.Id, Math.abs(sale.Revision)].join();
    this.movements = unsavedMovements(sale);
  }

  /** The sale does not wait for the contacts to be written; `keep` and `undo` do. */
  async apply(): Promise<void> {
    const memory = await this.guarded(() => this.recall());
    const applied = memory?.find(({ version }) => version === this.version)?.movements ?? [];
    this.change = netByContact([...this.movements, ...applied.map(reversed)]);
    this.writing = this.moveAll(this.change);
  }

  async undo(): Promise<void> {
    await this.writing;
    await this.moveAll(this.change.map(reversed));
  }

  async keep(): Promise<void> {
    await this.writing;
    if (!this.change.length) return;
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

  private moveAll(movements: Movement[]) {
    return Promise.all(movements.map((movement) => this.guarded(() => this.move(movement))));
  }

  private async move({ contactId, points, credit }: Movement): Promise<void> {
    const { Customer } = this.sale;
    const contact = Customer?.ContactId === contactId ? Customer : await this.localContact(contactId);
    if (!contact) return;
    contact.TotalPoints = numeric(contact.TotalPoints) + points;
    contact.InStoreCredits = toCents(numeric(contact.InStoreCredits) + credit);
    await lastValueFrom(contact.updateLocalDb(), { defaultValue: null });
  }

  private async localContact(contactId: string | undefined): Promise<Contact | undefined> {
    const { indexedDbProvider, modelFactory } = this.services;
    const row = contactId ? await indexedDbProvider.findContactById(contactId) : undefined;
    return row ? filled(modelFactory.createContact(), row) : undefined;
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

function unsavedMovements({ Customer, LoyaltyPoints, InStoreCredits }: Transaction): Movement[] {
  if (!Customer) return [];
  const points = LoyaltyPoints.filter(isUnsavedRow);
  const credit = sumOf(InStoreCredits.filter(isUnsavedRow), (row) => toCents(row.Amount));
  return netByContact([
    ...points.map((row) => ({ contactId: row.ContactId, points: row.Points, credit: 0 })),
    { contactId: Customer.ContactId, points: 0, credit },
  ]);
}

function reversed({ contactId, points, credit }: Movement): Movement {
  return { contactId, points: -points, credit: -credit };
}

function netByContact(movements: Movement[]): Movement[] {
  return [...Map.groupBy(movements, ({ contactId }) => contactId)]
    .map(([contactId, own]) => ({
      contactId,
      points: sumOf(own, ({ points }) => points),
      credit: toCents(sumOf(own, ({ credit }) => credit)),
    }))
    .filter(({ points, credit }) => points || credit);
}
