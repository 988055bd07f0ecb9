import type { Random } from '@backend/demo/random';
import { createTestCompany, resumeTestCompany, type TestCompany } from '@backend/testing/controls-client';
import type { TerminalStep } from '@backend/testing/controls-types';
import { join } from 'node:path';
import { type BackendProcess, spawnBackend } from '../../scripts/backend-process';
import { LOCAL_BUILD } from '../../scripts/local-build';

export const REGISTERS = ['Front counter', 'Fitting room'];
export const CUSTOMERS = ['Alice Morgan', 'Ben Carter', 'Priya Patel'];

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
    const company = await createTestCompany(process.url, { cardMethods: true });
    return new BackOffice(process, { ...settings, PORT: new URL(process.url).port }, company);
  }

  get url(): string {
    return this.process.url;
  }

  /** Gives the registers the ticket field, the customers enough to spend, and the terminals their moods. */
  async prepare(random: Random, terminalRequests: number): Promise<void> {
    const { company } = this;
    const { ExtraFieldId } = await company.record('ExtraFields', 'Rail');
    for (const name of REGISTERS)
      await company.patch('Registers', name, { ExtraFields: JSON.stringify([ExtraFieldId]) });
    for (const name of CUSTOMERS) {
      const { ContactId } = await company.record('Contacts', name);
      await company.call('POST', 'InStoreCredits', { ContactId, Amount: 5000 });
      await company.call('POST', 'Contacts/AdjustLoyaltyPoints', { ContactId, Delta: 100_000 });
    }
    await company.scriptTerminal(...Array.from({ length: terminalRequests }, () => random.pick(TERMINAL_STEPS)));
  }

  kill(): Promise<void> {
    return this.process.stop('SIGKILL');
  }

  async restart(): Promise<void> {
    this.process = await spawnBackend(this.settings);
    await resumeTestCompany(this.url, this.company);
  }
}
