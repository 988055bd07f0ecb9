/*
 * Reloads the till five times offline and then five times online, and measures for each reload the
 * first working key, the first sale line and the longest freeze. Both runs share one context, so
 * the network is switched back on between them.
 */
import type { Counter } from '../counter';
import type { Readings } from '../rows';
import type { Samples } from '../samples';

const RELOADS = 5;

export async function reload(counter: Counter): Promise<Readings> {
  await counter.context.setOffline(true);
  const offline = await reloads(counter);
  await counter.context.setOffline(false);
  const online = await reloads(counter);
  return {
    reloadOnline: online.pad,
    reloadOffline: offline.pad,
    firstLineOnline: online.line,
    firstLineOffline: offline.line,
    reloadFreeze: [...offline.freeze, ...online.freeze],
  };
}

/** The pad counts as usable once it has shown a digit that was pressed. */
async function reloads(counter: Counter) {
  const { page } = counter;
  const times: Record<'pad' | 'line' | 'freeze', Samples> = { pad: [], line: [], freeze: [] };
  for (let count = 0; count < RELOADS; count++) {
    // Returns as soon as the new document is in place, so the probe starts while the application
    // is still loading.
    await page.reload({ waitUntil: 'commit' });
    times.pad.push(await page.evaluate(() => window.probe.firstKeyPress('pin-pad .keys button', 'pin-pad output')));
    // Takes away the digit that the probe has pressed.
    await counter.press('pin-pad .keys button', 'DEL');
    times.line.push(await counter.firstLine());
    await counter.quiet();
    times.freeze.push(await counter.longestFreeze(0));
    await counter.cancelSale();
  }
  return times;
}
