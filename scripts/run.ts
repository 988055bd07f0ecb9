import { spawn } from 'node:child_process';
import { once } from 'node:events';

/** Runs one of our own command lines with its output shown, and tells whether it succeeded. */
export async function run(command: string): Promise<boolean> {
  const [code] = (await once(spawn(command, { shell: true, stdio: 'inherit' }), 'exit')) as [number | null];
  return code === 0;
}
