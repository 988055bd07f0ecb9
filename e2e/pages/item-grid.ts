import { expect, type Locator, type Page } from '@playwright/test';

const tileIn = (area: Locator, name: string) =>
  area.locator('button.tile').filter({ has: area.page().getByText(name, { exact: true }) });

/** The cart page's tiles, and the dialogs that they open. */
export class ItemGrid {
  readonly pane: Locator;
  readonly tiles: Locator;
  readonly dialog: Locator;

  constructor(page: Page) {
    this.pane = page.getByRole('region', { name: 'Items' });
    this.tiles = this.pane.locator('button.tile');
    this.dialog = page.getByRole('dialog', { name: /^Select / });
  }

  tile(name: string): Locator {
    return tileIn(this.pane, name);
  }

  /** A tile of the open group or variant dialog. */
  choice(name: string): Locator {
    return tileIn(this.dialog, name);
  }

  async showLayout(name: string): Promise<void> {
    await this.pane.getByRole('tab', { name }).click();
  }

  /** Taps a tile, then each choice that it leads to: `pick('Suit', '2 piece', 'Dry clean')`. */
  async pick(name: string, ...choices: string[]): Promise<void> {
    await this.tile(name).click();
    for (const choice of choices) await this.choice(choice).click();
    await expect(this.dialog).toBeHidden();
  }
}
