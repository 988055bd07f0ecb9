import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';

export interface BackendProcess {
  url: string;
  /** What it has written so far. Without test controls, that includes every mail and text that it would send. */
  printed(): string;
  stop(signal?: NodeJS.Signals): Promise<void>;
}

/** Runs the local back-end for tests: any free port, in memory and with its test controls, unless `settings` differ. */
export async function spawnBackend(settings: Record<string, string> = {}): Promise<BackendProcess> {
  const child = spawn(process.execPath, ['--import', 'tsx', 'backend/main.ts'], {
    cwd: join(import.meta.dirname, '..'),
    env: { ...process.env, PORT: '0', DATA_FILE: ':memory:', TEST_CONTROLS: '1', SEED_DEMO: '0', ...settings },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  const exited = once(child, 'exit');
  let printed = '';
  const url = await new Promise<string>((resolve, reject) => {
    child.stdout.setEncoding('utf8').on('data', (output: string) => {
      printed += output;
      const address = /http:\/\/\S+/.exec(printed);
      if (address) resolve(address[0]);
    });
    child.once('exit', () => reject(new Error('The local back-end ended before it listened.')));
  });
  return {
    url,
    printed: () => printed,
    async stop(signal) {
      child.kill(signal);
      await exited;
    },
  };
}
