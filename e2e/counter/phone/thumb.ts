import { expect, type Locator } from '@playwright/test';
import { liftFinger } from '../../deliberate-presses';

export const PHONE = { viewport: { width: 375, height: 740 }, hasTouch: true };

export interface Spot {
  x: number;
  y: number;
}

/** The middle of a control, or another part of its width and height, once it stands still and nothing covers it. */
export async function spotOn(control: Locator, at: Spot = { x: 0.5, y: 0.5 }): Promise<Spot> {
  await control.tap({ trial: true });
  const box = await control.boundingBox();
  if (!box) throw new Error('The control is not shown.');
  return { x: box.x + box.width * at.x, y: box.y + box.height * at.y };
}

/**
 * Touches a control, and gives a way to touch the same spot again, so many milliseconds later. The touches carry their
 * own times, so a journey may wait in between for what the first has brought up, however slow the machine. The second may
 * land some pixels to the right.
 */
export async function touch(
  control: Locator,
  spot?: Spot,
): Promise<(afterMs: number, driftPx?: number) => Promise<void>> {
  const page = control.page();
  const point = spot ?? (await spotOn(control));
  const device = await page.context().newCDPSession(page);
  await liftFinger(page);
  let seconds = Date.now() / 1000;
  const again = async (afterMs: number, driftPx = 0) => {
    seconds += afterMs / 1000;
    const touchPoints = [{ x: point.x + driftPx, y: point.y }];
    await device.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints, timestamp: seconds });
    await device.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp: seconds + 0.02 });
  };
  await again(0);
  return again;
}

export function expectInView(part: Locator): Promise<void> {
  return expect(part).toBeInViewport({ ratio: 0.99 });
}
