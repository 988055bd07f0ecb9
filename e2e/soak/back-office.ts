import type { Random } from '@backend/demo/random';
import { createTestCompany, resumeTestCompany, type TestCompany } from '@backend/testing/controls-client';
import type { TerminalStep } from '@backend/testing/controls-types';
import dayjs from 'dayjs';
import { join } from 'node:path';
import { type BackendProcess, spawnBackend } from '../../scripts/backend-process';
import { LOCAL_BUILD } from '../../scripts/local-build';
import { changeSettings } from '../customer/customer-app/fixtures';
import { takeOnlinePaymentsBy } from '../customer/pay-links/fixtures';
import type { Balances } from './books';

export const REGISTERS = ['Front counter', 'Fitting room'];
export const CUSTOMERS = ['Alice Morgan', 'Ben Carter', 'Priya Patel'];

/** More than one order needs, and less than a day's. Twenty points pay for a dollar. */
const SPENDING_MONEY = { credit: 40, points: 800 };

const SUNDAY = 0;
/** Fittings are booked from the next working day on. */
export const DAYS_TO_FITTINGS = dayjs().add(1, 'day').day() === SUNDAY ? 2 : 1;

const TERMINAL_STEPS: TerminalStep[] = [
  ...Array<TerminalStep>(4).fill({ outcome: 'approve' }),
  ...Array<TerminalStep>(3).fill({ outcome: 'approve', silent: true }),
  { outcome: 'button' },
  { outcome: 'decline' },
];

/** A back-end of the soak's own, on a file, so that it can be killed. */
export class BackOffice {
  private constructor(
    private process: BackendProcess,
    private readonly settings: Record<string, string>,
    readonly company: TestCompany,
  ) {}

  static async open(folder: string): Promise<BackOffice> {
    const settings = { DATA_FILE: join(folder, 'backend.sqlite'), STATIC_DIR: LOCAL_BUILD };
    const process = await spawnBackend(settings);
    const company = await createTestCompany(process.url, { cardMethods: true, customerApp: true });
    return new BackOffice(process, { ...settings, PORT: new URL(process.url).port }, company);
  }

  get url(): string {
    return this.process.url;
  }

  /** Gives the registers the ticket field, the customers something to spend, the terminals their moods, and the web a card method. */
  async prepare(random: Random, terminalRequests: number, onlineMethod: string): Promise<void> {
    const { company } = this;
    const { ExtraFieldId } = await company.record('ExtraFields', 'Rail');
    for (const name of REGISTERS)
      await company.patch('Registers', name, { ExtraFields: JSON.stringify([ExtraFieldId]) });
    await this.applyLedgers(() => true);
    // One sequence of numbers for all, so that a number means one sale.
    await company.patch('Categories', 'Alterations', { Prefix: '', SeparateSequence: false });
    await changeSettings(company, 'Appointment', {
      BookingOffset: { Days: DAYS_TO_FITTINGS, FixedHour: 6 },
      ChargeInAdvance: true,
    });
    await takeOnlinePaymentsBy(company, onlineMethod);
    await company.scriptTerminal(...Array.from({ length: terminalRequests }, () => random.pick(TERMINAL_STEPS)));
  }

  /**
   * The ledgers move the balances only now and then, as the real service's do. Who has spent nearly all is given more,
   * but a balance below zero stays as it is until a till has told of it.
   */
  async applyLedgers(isTold: (customer: string) => boolean): Promise<void> {
    const { company } = this;
    await company.releaseLedgers();
    for (const name of CUSTOMERS) {
      const { ContactId, InStoreCredits, TotalPoints } = await company.record<Balances>('Contacts', name);
      const mayHave = (balance: number, most: number) => balance < most / 2 && (balance >= 0 || isTold(name));
      if (mayHave(InStoreCredits, SPENDING_MONEY.credit))
        await company.call('POST', 'InStoreCredits', { ContactId, Amount: SPENDING_MONEY.credit });
      if (mayHave(TotalPoints, SPENDING_MONEY.points))
        await company.call('POST', 'Contacts/AdjustLoyaltyPoints', { ContactId, Delta: SPENDING_MONEY.points });
    }
    await company.holdLedgers();
  }

  kill(): Promise<void> {
    return this.process.stop('SIGKILL');
  }

  async restart(): Promise<void> {
    this.process = await spawnBackend(this.settings);
    await resumeTestCompany(this.url, this.company);
  }
}
