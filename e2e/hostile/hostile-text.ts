import { expect, type Page } from '@playwright/test';
import { expectNoSidewaysScroll } from '../screen-checks';

/** In the capitals that the contact editor gives each word of a name. */
const MARKUP = '<img Src=x Class=planted Onerror=alert(1)>';
export const FORMULA = '=1+1';
export const TAG = '{TotalDue}';
/** ESC p opens the cash drawer, and GS V cuts the paper. */
export const [DRAWER_PULSE, PAPER_CUT] = ['\x1bp0', '\x1dV1'];

/** Short enough for a name or a text message. */
export const hostile = (label: string) => `${FORMULA} ${label} ${MARKUP} ${TAG} {{7*7}} "';&# سلام 🧺`;

/** With what no keyboard types, and 10,000 characters that offer no place to break the line. */
export const hostileNote = (label: string) =>
  `${hostile(label)} <script>alert(2)</script> $& \\ ${DRAWER_PULSE}${PAPER_CUT} ${'W'.repeat(10_000)}`;

/** The screen shows these texts to the letter, made no element of any, and still fits. */
export async function expectShownAsText(page: Page, screen: string, ...labels: string[]): Promise<void> {
  for (const label of labels) {
    await expect.soft(page.getByText(hostile(label)).filter({ visible: true }).first(), screen).toBeVisible();
  }
  await expectNoSidewaysScroll(page, screen);
  expect.soft(await page.locator('.planted').count(), `elements planted in ${screen}`).toBe(0);
}
