import { chromium, type LaunchOptions } from '@playwright/test';
import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

/** The headless shell comes first: it starts no browser interface for each journey, and so needs far less processor. */
const PROGRAM_NAMES = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome', 'chrome.exe'];

const INSTALLERS = [
  'apt-get update && apt-get install -y chromium-headless-shell fonts-liberation',
  'playwright install --no-shell chromium',
];

/** The `CHROME_BIN` setting, then PATH, then Playwright's own download. */
function findChromium(): string | undefined {
  const folders = (process.env.PATH ?? '').split(delimiter);
  const onPath = PROGRAM_NAMES.flatMap((name) => folders.map((folder) => join(folder, name)));
  return [process.env.CHROME_BIN, ...onPath, chromium.executablePath()].find((path) => path && existsSync(path));
}

export function ensureChromium(): void {
  for (const installer of INSTALLERS) {
    if (findChromium()) return;
    spawnSync(installer, { shell: true, stdio: 'inherit', timeout: 600_000 });
  }
  if (!findChromium()) throw new Error('Chromium could not be installed. Install it, or point CHROME_BIN at it.');
}

export function chromiumLaunchOptions(): LaunchOptions {
  return { executablePath: findChromium(), args: ['--disable-gpu', '--disable-quic'] };
}
