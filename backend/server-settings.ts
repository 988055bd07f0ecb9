import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { z } from 'zod';

const flag = z.stringbool({ error: 'must be 1 or 0' });
const hasIndexPage = (directory: string) => existsSync(join(directory, 'index.html'));

const settingsSchema = z.object({
  PORT: z.coerce.number({ error: 'must be a whole number from 0 to 65535' }).int().min(0).max(65_535).default(4200),
  HOST: z.string().default('127.0.0.1'),
  DATA_FILE: z.string().default('.data/vendaro.sqlite'),
  STATIC_DIR: z.string().refine(hasIndexPage, 'must be a folder with an index.html').optional(),
  /** Where `npm run dev` serves the interface, and has said so. By default it is here. */
  INTERFACE_URL: z.url().optional(),
  TEST_CONTROLS: flag.default(false),
  SEED_DEMO: flag.default(true),
  DEMO_PASSWORD: z.string().default('demo1234'),
});

/** An empty variable counts as not set. */
export function readSettings(environment: NodeJS.ProcessEnv) {
  const result = settingsSchema.safeParse(Object.fromEntries(Object.entries(environment).filter(([, value]) => value)));
  if (result.success) return result.data;
  throw new Error(result.error.issues.map(({ path, message }) => `${String(path[0])} ${message}.`).join(' '));
}
