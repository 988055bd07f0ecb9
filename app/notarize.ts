import { notarize } from '@electron/notarize';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseEnv } from 'node:util';

/** What we read of the installer builder's context. */
export interface SignedBuild {
  electronPlatformName: string;
  appOutDir: string;
  packager: { projectDir: string; appInfo: { productFilename: string } };
}

/** Called after signing. Apple reads the bundle identifier from the bundle; app/.env names the team and the account. */
export async function notarizeBuild({ electronPlatformName, appOutDir, packager }: SignedBuild): Promise<void> {
  const settings = { ...parseEnv(readFileSync(join(packager.projectDir, '.env'), 'utf8')), ...process.env };
  if (electronPlatformName !== 'darwin') return;

  const { APPLEID, APPLEIDPASS, APPLETEAMID } = settings;
  if (!APPLEID || !APPLEIDPASS || !APPLETEAMID)
    throw new Error('Set APPLEID, APPLEIDPASS and APPLETEAMID in app/.env.');
  await notarize({
    appPath: join(appOutDir, `${packager.appInfo.productFilename}.app`),
    teamId: APPLETEAMID,
    appleId: APPLEID,
    appleIdPassword: APPLEIDPASS,
  });
}
