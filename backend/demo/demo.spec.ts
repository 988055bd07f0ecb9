/*
 * Checks the generated company from outside, through the sales and records that a backend returns.
 * The first two tests open companies with chosen options and look at order states, repeatability
 * and payment methods. The last one runs real backend processes on a data file, because only a
 * restart shows what has been written to disk.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { TransactionStatusCode } from '@model/transaction/status-code';
import { describe, expect, it, onTestFinished } from 'vitest';
import { spawnBackend } from '../../scripts/backend-process.ts';
import { clientOf, useBackend } from '../testing/test-backend';
import type { StoredTransaction } from '../transactions/transaction-schema';
import { hasStatus } from '../transactions/transaction-state';

const { open } = useBackend();
const { PARKED, QUOTE, ONACCOUNT, PAID, PROGRESSED, DONE, VOIDED, COLLECTEDBYCUSTOMER, COMPLETED } =
  TransactionStatusCode;

/**
 * Each call opens a company of its own, so two calls with one seed compare two separate runs.
 */
const salesOf = async (seed: number) =>
  (await open({ orders: 60, extraCustomers: 20, seed })).company.sales<StoredTransaction>();
/**
 * Comparing just the totals, in order, allows ids and times to differ between runs.
 */
const totalsOf = (sales: StoredTransaction[]) => sales.map((sale) => sale.Calc_TotalCalculatedIncludingTax);

describe('the generated company', () => {
  it('has orders in every state, none of them in the future, and the same ones for the same seed', async () => {
    const sales = await salesOf(1);
    // Takes every status a sale carries, not only its latest.
    const states = sales.flatMap((sale) => sale.TransactionStatuses.map(({ Status }) => Status));
    // Sets are compared both ways: a state that never occurs fails the test, and so does one that
    // isn't listed.
    expect(new Set(states)).toEqual(
      new Set([PARKED, QUOTE, ONACCOUNT, PAID, PROGRESSED, DONE, VOIDED, COLLECTEDBYCUSTOMER, COMPLETED]),
    );
    // Comparing the filtered list with an empty one, rather than counting, makes a failure show
    // the offending sales.
    expect(sales.filter((sale) => new Date(sale.TransactionDateTime) > new Date())).toEqual([]);
    // A completed sale must have nothing left to pay.
    expect(sales.filter((sale) => hasStatus(sale, COMPLETED) && sale.Calc_TotalDue !== 0)).toEqual([]);

    expect(totalsOf(await salesOf(1))).toEqual(totalsOf(sales));
    expect(totalsOf(await salesOf(2))).not.toEqual(totalsOf(sales));
  });

  it('offers, with trimmed registers, a few methods at the front counter and every method somewhere', async () => {
    const { company } = await open({ cardMethods: true, trimmedRegisters: true });
    const registers = await company.records<{ PaymentMethods: string }>('Registers');
    const offered = registers.map(({ PaymentMethods }) => JSON.parse(PaymentMethods) as { PaymentMethodId: string }[]);
    const methods = await company.records<{ PaymentMethodId: string }>('PaymentMethods');
    const idsOf = (rows: { PaymentMethodId: string }[]) => new Set(rows.map((row) => row.PaymentMethodId));

    expect(offered[0]).toHaveLength(6);
    // Several registers may offer the same method; the sets remove such repeats before comparing.
    expect(idsOf(offered.flat())).toEqual(idsOf(methods));
  });

  it('is seeded once, and outlives a restart together with its sessions', async () => {
    const folder = mkdtempSync(join(tmpdir(), 'vendaro-'));
    onTestFinished(() => rmSync(folder, { recursive: true }));
    // Every start uses the same folder, so the second process finds the data of the first although
    // seeding is switched on again.
    const start = async () => {
      const backend = await spawnBackend({
        DATA_FILE: join(folder, 'data.sqlite'),
        SEED_DEMO: '1',
        TEST_CONTROLS: '0',
        DEMO_PASSWORD: 'sesame',
      });
      onTestFinished(() => backend.stop());
      return backend;
    };

    const first = await start();
    // With the test controls off, their route must not exist.
    expect((await fetch(`${first.url}/api/test/companies`, { method: 'POST' })).status).toBe(404);
    const credentials = { UserName: 'owner@harbourcleaners.example', Password: 'sesame' };
    const { access_token: token } = await clientOf(first.url).post<{ access_token: string }>('jwt/login', credentials);
    const stores = await clientOf(first.url, token).get('Stores/GetStoresList');
    // Stops the first process before the second opens the same file.
    await first.stop();

    expect(stores).toHaveLength(2);
    // The token from before the restart still has to work, and the unchanged list shows that no
    // stores were added by a second seeding.
    expect(await clientOf((await start()).url, token).get('Stores/GetStoresList')).toEqual(stores);
  }, 90_000);
});
