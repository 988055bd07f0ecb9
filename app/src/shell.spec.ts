/*
 * Drives the shell against a recording host, so no real window, tray or clock is involved. A
 * helper builds the host, starts the shell on it and raises `ready`; each test then plays the user
 * or the system and compares the notes that host and windows kept. Exact list comparisons check
 * order as well as content.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { Shell } from './shell';
import { RecordingHost } from './testing/recording-host';

const PAGES = 'file:///opt/Till%20App/www/';

/**
 * The overrides go onto the host before the shell starts, because `start` reads the platform and
 * the lock at once. When the lock is refused, no window exists and `main` is undefined.
 */
function start(machine: Partial<Pick<RecordingHost, 'platform' | 'isFirstInstance'>> = {}) {
  const host = Object.assign(new RecordingHost(PAGES), machine);
  new Shell(host, { appName: 'Kemrith', appNameLower: 'kemrith', domain: 'app.kemrith.example' }).start();
  host.raise('ready');
  return { host, main: host.createdWindows[0] };
}

// The shell's delays of 300 and 1000 ms run on this clock, so a test can stop one millisecond
// short of them.
beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

describe('the shell', () => {
  it('opens the branded main window, and reloads and maximises it after its first load', () => {
    const { host, main } = start({ platform: 'win32' });
    main.finishLoad?.();

    expect(host.commands).toEqual(['application id Kemrith', 'check for updates']);
    expect(host.headerRule?.headers).toEqual({ Referer: 'https://app.kemrith.example/' });
    expect(main.options).toMatchObject({ title: 'Kemrith', icon: 'assets/images/brands/kemrith/favicon.png' });
    expect(main.commands).toEqual([`load ${PAGES}index.html`, 'reload', 'maximise']);
  });

  it('runs once on a machine: a second start quits, and the first opens another window', () => {
    // The refused lock ends `start` before it registers a handler, so the `ready` raised
    // afterwards finds no listener.
    expect(start({ isFirstInstance: false }).host).toMatchObject({ commands: ['quit'], createdWindows: [] });

    const { host } = start();
    host.raise('secondStart');
    expect(host.windows()).toHaveLength(2);
  });

  it('quits with its last window, except on macOS, where activating opens a new one', () => {
    const linux = start().host;
    linux.raise('allWindowsClosed');
    expect(linux.commands).toContain('quit');

    const { host, main } = start({ platform: 'darwin' });
    host.raise('activate');
    main.close();
    host.raise('allWindowsClosed');
    host.raise('activate');
    expect(host.commands).not.toContain('quit');
    // The first `activate` finds a window and adds none; the second comes after the close. The
    // count of two includes the closed window.
    expect(host.createdWindows).toHaveLength(2);
  });

  it('opens its own pages inside, web links outside and nothing else', () => {
    const { host, main } = start();
    const foreign = ['https://help.example/', 'file:///tmp/page.html', 'smb://server/run.exe'];
    for (const address of [`${PAGES}index.html#/help`, ...foreign]) main.requestWindow?.(address);

    expect(host.openedLinks).toEqual(['https://help.example/']);
    expect(host.windows()).toHaveLength(2);
    for (const window of host.windows()) {
      // Comparing with `false` makes a window without a navigation handler fail, since its
      // undefined answer counts as permission.
      expect(foreign.filter((address) => window.mayNavigate?.(address) !== false)).toEqual([]);
      expect(window.mayNavigate?.(`${PAGES}index.html`)).toBe(true);
    }
  });

  it.each([
    ['linux', { control: true, command: false }],
    ['darwin', { control: false, command: true }],
  ])('zooms in steps within its range on %s', (platform, held) => {
    const { main } = start({ platform });
    // Gives the level after each handled key, or `false` for a key the shell leaves alone, like
    // the final "a" below. The closing "0" of the first run returns the level to 0, where the
    // second run starts.
    const levelsAfter = (keys: string) => [...keys].map((key) => main.press?.({ key, ...held }) && main.zoomLevel);

    expect(levelsAfter('======+0')).toEqual([0.5, 1, 1.5, 2, 2.5, 3, 3, 0]);
    expect(levelsAfter('---__a')).toEqual([-0.5, -1, -1.5, -2, -2, false]);
    expect(main.press?.({ key: '=', control: held.command, command: held.control })).toBe(false);
  });

  it.each([
    ['Restart', true],
    ['Later', false],
  ])('tells the window of an update at once, and obeys "%s"', async (button, installs) => {
    const { host, main } = start();
    host.raise('updateDownloaded');
    expect(main.commands).toContain('notify updateDownloaded');
    expect(host.messageBoxes).toMatchObject([{ title: 'Kemrith Update', message: 'Kemrith updated' }]);

    host.messageBoxes[0].choose(button);
    // Lets the awaited answer reach the shell before the check; "Restart" resolves to 0 and
    // "Later" to 1.
    await vi.runAllTimersAsync();
    expect(host.commands.includes('install update')).toBe(installs);
  });
});

describe('the tray', () => {
  it('brings the main window to the front, reloads and exits', () => {
    const { host, main } = start();
    host.clickTray('Open Kemrith');
    vi.advanceTimersByTime(299);
    host.clickTray('Reload');
    vi.advanceTimersByTime(1);
    host.clickTray('Exit');

    expect(main.commands.slice(1)).toEqual(['maximise', 'on top true', 'reload', 'on top false']);
    expect(host.commands.at(-1)).toBe('quit');
  });

  it('logs out through a hidden window, which never counts as the main one', () => {
    const { host, main } = start();
    host.clickTray('Logout');
    const logOut = host.createdWindows[1];
    vi.advanceTimersByTime(999);
    // The hidden window loads at 999 ms, so it closes at 1999 ms, while the main window reloads at
    // 1000 ms.
    logOut.finishLoad?.();
    expect(main.commands).not.toContain('reload');

    vi.advanceTimersByTime(1);
    expect(main.commands).toContain('reload');
    expect(logOut.isClosed).toBe(false);

    main.close();
    // With the main window closed this must do nothing. Had the hidden window been taken for it,
    // `maximise` would appear among its commands below.
    host.tray?.onDoubleClick();
    vi.advanceTimersByTime(999);
    expect(logOut).toMatchObject({ isClosed: true, commands: [`load ${PAGES}reset.html`] });
  });
});
