import AxeBuilder from '@axe-core/playwright';
import { expect, type Page } from '@playwright/test';

/** A value that was never worked out, or a translation key such as "GENERAL.SAVE". */
const RAW_VALUE = /\b(undefined|null|NaN|Invalid Date)\b|\[object \w+\]|\b[A-Z]{3,}(\.[A-Z_\d]{2,})+\b/g;

/** Strips of tabs are made to be swiped, and so is a report's table within its card. */
const MAY_SCROLL = 'nav, [role=tablist], input, textarea, report-table, .scrolls-sideways';

/** What fades in has other colours until then. What goes on for ever, or moves with a scroll, has no end to wait for. */
async function waitForFades(page: Page): Promise<void> {
  await page.evaluate(async () => {
    const isEnding = ({ effect, timeline, playState }: Animation) =>
      playState === 'running' && timeline === document.timeline && effect?.getComputedTiming().endTime !== Infinity;
    await Promise.allSettled(
      document
        .getAnimations()
        .filter(isEnding)
        .map(({ finished }) => finished),
    );
  });
}

async function seriousFindings(page: Page, selector = 'html'): Promise<string[]> {
  await waitForFades(page);
  const { violations } = await new AxeBuilder({ page })
    .setLegacyMode() // Spares opening a second page for each check.
    .options({ resultTypes: ['violations'] })
    .include(selector)
    .analyze();
  return violations
    .filter(({ impact }) => impact === 'serious' || impact === 'critical')
    .flatMap(({ id, nodes }) => nodes.map(({ html, failureSummary }) => `${id}: ${html} ${failureSummary}`));
}

/** Looks at what is shown and at what is read out. */
async function rawValues(page: Page): Promise<string[]> {
  const text = await page.evaluate(() => {
    const names = [...document.querySelectorAll('[aria-label]')].map(({ ariaLabel }) => ariaLabel);
    const entries = [...document.querySelectorAll('input')].flatMap(({ value, placeholder }) => [value, placeholder]);
    return [document.title, document.body.innerText, ...names, ...entries].join('\n');
  });
  return text.match(RAW_VALUE) ?? [];
}

function sidewaysScrollers(page: Page): Promise<string[]> {
  return page.evaluate(
    (mayScroll) =>
      [...document.querySelectorAll('*')]
        .filter((box) => box.clientWidth && box.scrollWidth > box.clientWidth + 1 && !box.matches(mayScroll))
        .filter((box) => box.matches('html, #appcontainer') || /auto|scroll/.test(getComputedStyle(box).overflowX))
        .map((box) => `${box.parentElement?.localName} > ${box.localName}.${box.className}: ${box.scrollWidth} px`),
    MAY_SCROLL,
  );
}

/** Names that the top bar cuts where there is room for them, and strips of tabs that seem to go on but do not. */
function misshown(page: Page): Promise<string[]> {
  return page.evaluate(() => {
    const cutNames = [...document.querySelectorAll('shell-toolbar .truncate')].filter(
      (name) => innerWidth >= 768 && name.scrollWidth > name.clientWidth,
    );
    const wholeStrips = [...document.querySelectorAll('.swiped')].filter(
      (strip) => strip.scrollWidth <= strip.clientWidth && getComputedStyle(strip, '::before').opacity === '1',
    );
    return [...cutNames, ...wholeStrips].map(({ textContent }) => textContent);
  });
}

/** A laptop with its bars, a small one with the browser's zoom, and a phone that lies on its side. */
const LOW_WINDOWS = [
  { width: 1366, height: 600 },
  { width: 1024, height: 500 },
  { width: 740, height: 340 },
];

/** Controls that nobody can scroll into view, and lists of which hardly a row can be seen at a time. */
export function outOfReach(page: Page): Promise<string[]> {
  return page.evaluate(() => {
    const LOWEST_LIST = 70;
    // Some only come into view with the focus.
    const CONTROLS =
      ':is(button, a, input, select, textarea, [role=button], [role=option]):not(.skip, .cdk-visually-hidden)';
    const scrolls = (box: Element) =>
      /auto|scroll/.test(getComputedStyle(box).overflowY) && box.scrollHeight > box.clientHeight + 1;

    /** Whether its middle lies outside of something that holds it and does not scroll. */
    const isCutOff = (box: Element) => {
      const { top, bottom } = box.getBoundingClientRect();
      const middle = (top + bottom) / 2;
      for (let frame = box.parentElement; frame; frame = frame.parentElement) {
        if (scrolls(frame)) return false;
        const edges = frame.getBoundingClientRect();
        const { overflowY, position } = getComputedStyle(frame);
        if (overflowY !== 'visible' && (middle < edges.top || middle > edges.bottom)) return true;
        if (position === 'fixed') break;
      }
      return middle < 0 || middle > innerHeight;
    };

    const nameOf = (box: Element) => {
      const text = box.ariaLabel ?? box.textContent.trim().replaceAll(/\s+/g, ' ').slice(0, 30);
      return `${[box.localName, ...box.classList].slice(0, 3).join('.')} "${text}"`;
    };
    const shown = [...document.body.querySelectorAll('*')].filter(
      (box) =>
        box.clientWidth > 2 &&
        box.getBoundingClientRect().height > 2 &&
        box.checkVisibility({ visibilityProperty: true, opacityProperty: true }),
    );
    const controls = shown.filter((box) => box.matches(CONTROLS) && isCutOff(box));
    const lists = shown.filter((box) => scrolls(box) && box.clientHeight < LOWEST_LIST && !box.matches('textarea'));
    return [
      ...controls.map((box) => `cut off: ${nameOf(box)}`),
      ...lists.map((box) => `${box.clientHeight} of ${box.scrollHeight} px: ${nameOf(box)}`),
    ];
  });
}

/** A page fills in over several frames, and an empty one passes any check. */
async function waitUntilDrawn(page: Page): Promise<void> {
  await expect(page.getByRole('progressbar').and(page.locator(':not([aria-valuenow])'))).toHaveCount(0);
  const counts: number[] = [];
  const isStill = async () => {
    counts.unshift(await page.evaluate(() => document.querySelectorAll('*').length));
    return counts[0] === counts[1];
  };
  await expect.poll(isStill, { intervals: [100] }).toBe(true);
}

/** Soft, so that one walk reports every screen that fails. A toast that fades out meanwhile is gone at the next look. */
async function expectNone(find: () => Promise<string[]>, message: string): Promise<void> {
  await expect.configure({ soft: true }).poll(find, { message, timeout: 15_000 }).toEqual([]);
}

/** Axe finds nothing serious in the page, or in a part of it. */
export async function expectAccessible(page: Page, selector?: string): Promise<void> {
  await waitUntilDrawn(page);
  await expectNone(() => seriousFindings(page, selector), 'axe');
}

export async function expectNoSidewaysScroll(page: Page, screen: string): Promise<void> {
  await waitUntilDrawn(page);
  await expectNone(() => sidewaysScrollers(page), `${screen} scrolls sideways`);
}

/** In a low window everything can still be reached, and no list shrinks to nothing. */
export async function expectReachable(page: Page, screen: string): Promise<void> {
  for (const size of LOW_WINDOWS) {
    await page.setViewportSize(size);
    await waitUntilDrawn(page);
    await expectNone(() => outOfReach(page), `${screen} at ${size.width} x ${size.height} px`);
  }
}

/** What holds for every screen: on a phone, a tablet and a till it fits, shows no raw value, and is accessible. */
export async function expectPresentable(page: Page, screen: string): Promise<void> {
  await expectReachable(page, screen);
  for (const width of [375, 768, 1280]) {
    const view = `${screen} at ${width} px`;
    await page.setViewportSize({ width, height: 800 });
    await expectNoSidewaysScroll(page, view);
    expect.soft(await rawValues(page), `raw values on ${view}`).toEqual([]);
    expect.soft(await misshown(page), `cut names and false arrows on ${view}`).toEqual([]);
    await expectNone(() => seriousFindings(page), `axe on ${view}`);
  }
}
