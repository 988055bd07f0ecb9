/*
 * Fills the desktop program's dist folder from app/src and an interface that is already built.
 * esbuild bundles the main, preload and log-out scripts, while pages and assets are copied.
 */
import { build, type BuildOptions } from 'esbuild';
import { cpSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { withContentSecurityPolicy } from './content-security-policy';

const source = (path: string) => join(import.meta.dirname, 'src', path);

async function bundle(entry: string, outfile: string, options: BuildOptions = {}): Promise<void> {
  await build({ entryPoints: [source(entry)], outfile, bundle: true, minify: true, keepNames: true, ...options });
}

export async function bundleLogOutPage(pagesFolder: string): Promise<void> {
  await bundle('reset.ts', join(pagesFolder, 'reset.js'));
  cpSync(source('reset.html'), join(pagesFolder, 'reset.html'));
}

/** The pages as the desktop window loads them: the built interface under its policy, and the log-out page. */
export async function bundlePages(builtInterface: string, pagesFolder: string): Promise<void> {
  cpSync(builtInterface, pagesFolder, { recursive: true });
  const index = join(pagesFolder, 'index.html');
  // The policy goes into the copy, so the built interface stays unchanged and can be bundled
  // again.
  writeFileSync(index, withContentSecurityPolicy(readFileSync(index, 'utf8')));
  await bundleLogOutPage(pagesFolder);
}

/** Fills app/dist with all that the program needs. The brand must have been stamped. */
export async function bundleProgram(builtInterface: string): Promise<void> {
  const folder = join(import.meta.dirname, 'dist');
  // Electron provides its own module at run time, so the import has to stay out of the bundle.
  const forElectron: BuildOptions = { platform: 'node', format: 'cjs', external: ['electron'] };
  // Must finish before anything is copied. `force` covers a first build without a dist folder. The
  // parallel steps below write to separate paths.
  rmSync(folder, { recursive: true, force: true });
  cpSync(source('assets'), join(folder, 'assets'), { recursive: true });
  await Promise.all([
    bundle('main.ts', join(folder, 'main.cjs'), forElectron),
    bundle('host/electron-preload.ts', join(folder, 'preload.cjs'), forElectron),
    bundlePages(builtInterface, join(folder, 'www')),
  ]);
}
