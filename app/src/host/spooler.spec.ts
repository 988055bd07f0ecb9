/*
 * Runs spool against a fake lp, a shell script placed first on the PATH, so that no real queue is
 * used. Each script either records its arguments and input next to itself, or fails or hangs on
 * purpose. On Windows the suite is skipped, because spool starts PowerShell there.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { spool } from './spooler';

/** Puts a script first on the PATH as `lp`, and returns its path. */
function installLp(script: string): string {
  const folder = mkdtempSync(join(tmpdir(), 'spooler-'));
  writeFileSync(join(folder, 'lp'), `#!/bin/sh\n${script}`, { mode: 0o755 });
  vi.stubEnv('PATH', folder + delimiter + process.env.PATH);
  onTestFinished(() => {
    vi.unstubAllEnvs();
    rmSync(folder, { recursive: true });
  });
  return join(folder, 'lp');
}

describe.runIf(process.platform !== 'win32')('spool', () => {
  it('passes the name as one argument and the bytes untouched', async () => {
    const lp = installLp('printf "%s|" "$@" > "$0.args"; cat > "$0.job"');
    await spool('Front; $(echo x)', Uint8Array.of(0x1b, 0, 0xff), 5000);

    expect(readFileSync(`${lp}.args`, 'utf8')).toBe('-d|Front; $(echo x)|-o|raw|');
    expect([...readFileSync(`${lp}.job`)]).toEqual([0x1b, 0, 0xff]);
  });

  it.each([
    ['echo "No such printer" >&2; exit 1', 5000, 'No such printer'],
    ['exec sleep 30', 100, 'did not answer in time'],
  ])('reports a spooler that does `%s`', async (script, timeoutMs, failure) => {
    installLp(script);
    // A million bytes are more than a pipe normally holds, so the write is still under way when
    // the script ends, and its stream error must not hide the expected message.
    await expect(spool('Front', new Uint8Array(1_000_000), timeoutMs)).rejects.toThrow(failure);
  });
});
