/*
 * Tests the notarizing step with a temporary project folder and a mocked Apple kit, so nothing is
 * sent.
 */
import { notarize } from '@electron/notarize';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished, vi } from 'vitest';
import { notarizeBuild } from './notarize';

vi.mock('@electron/notarize', () => ({ notarize: vi.fn() }));

it('needs the settings file, and contacts Apple for macOS builds only', async () => {
  const projectDir = mkdtempSync(join(tmpdir(), 'notarize-'));
  onTestFinished(() => rmSync(projectDir, { recursive: true }));
  const packager = { projectDir, appInfo: { productFilename: 'Vendaro' } };
  const afterSigning = (electronPlatformName: string) =>
    notarizeBuild({ electronPlatformName, appOutDir: 'out', packager });

  // The settings are read before the platform is looked at, so even a Windows build fails without
  // the file.
  await expect(afterSigning('win32')).rejects.toThrow('.env');
  // Environment variables with these names would take precedence over the file and change the
  // expected call.
  writeFileSync(join(projectDir, '.env'), 'APPLEID=me\nAPPLEIDPASS=secret\nAPPLETEAMID=TEAM');
  for (const platform of ['win32', 'linux', 'darwin']) await afterSigning(platform);

  expect(notarize).toHaveBeenCalledExactlyOnceWith({
    appPath: join('out', 'Vendaro.app'),
    appleId: 'me',
    appleIdPassword: 'secret',
    teamId: 'TEAM',
  });
});
