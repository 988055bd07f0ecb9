/*
 * Checks `MobilePlugins` against stubbed host globals: what sharing a text file passes to the
 * plug-ins, and that calls reject without them.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { MobilePlugins } from './mobile-plugins';

const FILE = { path: 'exports/a.csv', content: { text: 'a,b' }, title: 'a.csv', dialogTitle: 'Share CSV' };

afterEach(() => vi.unstubAllGlobals());

it('writes a file to the cache before it shares its address', async () => {
  const Filesystem = { writeFile: vi.fn(), getUri: () => Promise.resolve({ uri: 'file:///a.csv' }) };
  const Share = { share: vi.fn() };
  // `mobileHost` is `globalThis` itself, so a stubbed global is found at the next call.
  vi.stubGlobal('Capacitor', { Plugins: { Filesystem, Share } });
  await new MobilePlugins().shareFile(FILE);

  const written = { path: 'exports/a.csv', directory: 'CACHE', data: 'a,b', encoding: 'utf8', recursive: true };
  expect(Filesystem.writeFile).toHaveBeenCalledWith(written);
  expect(Share.share).toHaveBeenCalledWith({ title: 'a.csv', dialogTitle: 'Share CSV', files: ['file:///a.csv'] });
});

it('rejects when a plug-in is missing', async () => {
  const plugins = new MobilePlugins();
  const calls = [
    plugins.shareFile(FILE),
    plugins.openDrawer('Front'),
    plugins.request('GET', { url: '', headers: {} }),
  ];
  // The printer call throws inside a promise executor and the others inside async methods, so all
  // three reject instead of throwing while the array is built.
  await Promise.all(calls.map((call) => expect(call).rejects.toThrow('is not installed')));
});
