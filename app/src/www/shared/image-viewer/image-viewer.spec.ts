/*
 * Renders the viewer with three pictures and with one, and checks that it wraps around at both
 * ends.
 */
import { render, setUpWidgets } from '@www/testing/render';
import { describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { ImageViewer } from './image-viewer';

const picture = (Description: string) => ({
  Description,
  ImageSource: `data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" id="${Description}" width="9" height="9"/>`,
});

describe('ImageViewer', () => {
  it.each([[['A', 'B', 'C']], [['A']]])('steps through %j in a ring', async (names) => {
    setUpWidgets();
    await render(ImageViewer, { imageList: names.map(picture) });
    await page.getByRole('button', { name: 'Previous picture' }).click();
    // A step back from A shows C, and a click on C steps forward: (2 + 1 + 3) % 3 is 0, so A
    // again.
    await page.getByRole('img', { name: names.at(-1) }).click();
    await expect.element(page.getByRole('img', { name: 'A' })).toBeVisible();
  });
});
