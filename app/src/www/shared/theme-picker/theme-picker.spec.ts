/*
 * Checks the theme picker's reports and the legibility of the theme styles themselves. For the
 * latter it puts each theme's classes on the rendered host, lets the browser resolve the colour
 * tokens, and computes contrast from the drawn pixels. Faults are gathered across all colours
 * before the assertion, so a failure names each bad pair at once.
 */
import { render, setUpWidgets } from '@www/testing/render';
import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { ThemePicker } from './theme-picker';

/** Relative luminance of a colour token, as the browser draws it inside `element`. */
function luminance(element: HTMLElement, token: string): number {
  element.style.color = `var(${token})`;
  // Drawing one pixel turns whatever notation the computed colour has into plain red, green and
  // blue bytes.
  const canvas = new OffscreenCanvas(1, 1).getContext('2d') as OffscreenCanvasRenderingContext2D;
  canvas.fillStyle = getComputedStyle(element).color;
  canvas.fillRect(0, 0, 1, 1);
  // Undoes the sRGB gamma curve. Bytes up to 10 (10 / 255 is about 0.039) lie on its straight
  // part, and higher ones on the power curve. The alpha byte is converted too but not used.
  const [red, green, blue] = [...canvas.getImageData(0, 0, 1, 1).data].map((byte) =>
    byte <= 10 ? byte / 255 / 12.92 : ((byte / 255 + 0.055) / 1.055) ** 2.4,
  );
  // The weights add up to 1, so white gives 1 and black 0.
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

/**
 * Each pair names the text colour first and its background second.
 */
const TEXT_ON_GROUND = [
  ['--app-on-bar', '--app-bar'],
  ['--mat-sys-primary', '--mat-sys-secondary-container'],
  ['--mat-sys-on-surface-variant', '--mat-sys-surface-container-highest'],
  ...['primary', 'primary-container', 'secondary-container', 'error', 'error-container'].map((role) => [
    `--mat-sys-on-${role}`,
    `--mat-sys-${role}`,
  ]),
  ...['success', 'warning', 'info'].flatMap((tone) => [
    [`--app-${tone}`, '--mat-sys-background'],
    [`--app-on-${tone}-container`, `--app-${tone}-container`],
  ]),
];

describe('themes', () => {
  beforeEach(() => void setUpWidgets());

  it('reports the record, the colour and the variant for every choice', async () => {
    const picker = (await render(ThemePicker, { themeColor: 'teal', themeType: 'Light' })).componentInstance;
    const reports: unknown[] = [];
    picker.themeChange.subscribe(({ Theme, ThemeType }) => reports.push([Theme, ThemeType]));
    picker.themeColorChange.subscribe((color) => reports.push(color));
    picker.themeTypeChange.subscribe((type) => reports.push(type));

    await page.getByRole('radiogroup', { name: 'Light or dark' }).getByText('Dark').click();
    await page.getByRole('radio', { name: 'Deep Purple' }).click();
    // Each click gives three reports in a fixed order: the record, the colour, the variant. The
    // second click still says 'Dark', which shows that the first choice was kept.
    expect(reports).toEqual([['teal', 'Dark'], 'teal', 'Dark', ['deep-purple', 'Dark'], 'deep-purple', 'Dark']);
  });

  it.each(['light', 'dark'])('has its own legible style for each of the 21 colours in %s', async (type) => {
    const host = (await render(ThemePicker)).nativeElement as HTMLElement;
    const names = [...host.querySelectorAll('input')].map((radio) => radio.value);
    const faults = names.flatMap((name) => {
      host.className = `${type} ${type}-${name}`;
      return TEXT_ON_GROUND.flatMap((pair) => {
        // The 0.05 belongs to the contrast formula: white on black gives 1.05 / 0.05 = 21.
        const tones = pair.map((token) => luminance(host, token) + 0.05);
        // Dividing the lighter by the darker makes the ratio the same for light and dark themes.
        // 4.5 is the WCAG AA minimum for normal text.
        return Math.max(...tones) / Math.min(...tones) < 4.5 ? `${name}: ${pair.join(' on ')}` : [];
      });
    });
    const bars = names.map((name) => {
      host.className = `${type} ${type}-${name}`;
      return getComputedStyle(host).getPropertyValue('--theme-bar');
    });

    expect(faults).toEqual([]);
    // A colour without a style of its own would share its bar value with another and make the set
    // smaller.
    expect(new Set(bars).size).toBe(21);
  });
});
