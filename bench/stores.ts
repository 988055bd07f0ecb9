/*
 * Provides the generated stores that the benchmarks run on. ensureStore returns the description
 * kept as JSON beside the SQLite file, and calls generate only when there is none. The description
 * tells callers where the data file is and when it was made.
 */
import { generateCompany } from '@backend/demo/generate-company';
import { DEMO_OPTIONS } from '@backend/demo/demo';
import { createServer } from '@backend/server';
import type { CompanyDescription } from '@backend/testing/controls-types';
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';

export const DATA_FOLDER = '.data/bench';

const SIZES = {
  demo: DEMO_OPTIONS,
  large: { ...DEMO_OPTIONS, stores: 1, extraItems: 20_000, extraCustomers: 50_000, orders: 100_000, workedDays: 400 },
} as const;

export type StoreSize = keyof typeof SIZES;

export interface GeneratedStore extends CompanyDescription {
  size: StoreSize;
  dataFile: string;
  generatedAt: string;
}

/** The large store takes minutes to generate, so both are kept. Delete the folder after a change to the generator. */
export async function ensureStore(size: StoreSize): Promise<GeneratedStore> {
  const descriptionFile = `${DATA_FOLDER}/${size}.json`;
  // The description is written only after generate has succeeded, so a run that breaks off leaves
  // none and the next call starts again. By then generate has also created the folder.
  if (!existsSync(descriptionFile)) writeFileSync(descriptionFile, JSON.stringify(await generate(size)));
  return JSON.parse(readFileSync(descriptionFile, 'utf8')) as GeneratedStore;
}

async function generate(size: StoreSize): Promise<GeneratedStore> {
  console.log(`Generating the ${size} store, once…`);
  const dataFile = `${DATA_FOLDER}/${size}.sqlite`;
  mkdirSync(DATA_FOLDER, { recursive: true });
  removeDataFile(dataFile);
  const { app, services } = await createServer({ dataFile, testControls: false });
  await app.listen();
  const company = await generateCompany(services, { ...SIZES[size], password: crypto.randomUUID() });
  await app.close();
  return { ...company, size, dataFile, generatedAt: new Date().toISOString() };
}

function removeDataFile(dataFile: string): void {
  // SQLite may keep two companion files beside the database, and leftovers of an earlier run must
  // not meet a new one. With force, missing files are no error.
  for (const suffix of ['', '-wal', '-shm']) rmSync(dataFile + suffix, { force: true });
}
