import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';

export interface BackendProcess {
  url: string;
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
  const url = await new Promise<string>((resolve, reject) => {
    child.stdout.on('data', (output: Buffer) => {
      const address = /http:\/\/\S+/.exec(output.toString());
      if (address) resolve(address[0]);
    });
    child.once('exit', () => reject(new Error('The local back-end ended before it listened.')));
  });
  return {
    url,
    async stop(signal) {
      child.kill(signal);
      await exited;
    },
  };
}
