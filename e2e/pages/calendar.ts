import { expect, type Locator, type Page } from '@playwright/test';
import { liftFinger } from '../deliberate-presses';

/** A card can be dragged only after it has been held for 200 ms. */
const HOLD_MS = 300;

/** The calendars screen, and the map that takes its place. */
export class Calendar {
  readonly root: Locator;
  readonly cards: Locator;
  /** The title of today's column, in a week. */
  readonly today: Locator;
  readonly markers: Locator;
  readonly #page: Page;

  constructor(page: Page) {
    this.#page = page;
    this.root = page.locator('calendars');
    this.cards = this.root.locator('booking-card > button');
    this.today = this.root.locator('column-menu .today');
    this.markers = this.root.locator('map').getByRole('button', { name: /^(Pickup|Delivery|Destination)/ });
  }

  async open(entry: 'Bookings' | 'Pickups & Delivery' | 'Transactions due'): Promise<void> {
    await this.#page.getByRole('button', { name: 'Calendar', exact: true }).click();
    await this.#page.getByRole('menuitem', { name: entry }).click();
    await expect(this.root).toBeVisible();
  }

  async close(): Promise<void> {
    await this.back();
    await expect(this.root).toBeHidden();
  }

  back(): Promise<void> {
    return this.button('Back').click();
  }

  button(name: string): Locator {
    return this.root.getByRole('button', { name, exact: true });
  }

  /** One of the toggles: "Week", "All", "Delivery". */
  choose(name: string): Promise<void> {
    return this.root.getByRole('radio', { name, exact: true }).click();
  }

  async toggleFilter(name: string): Promise<void> {
    await this.root.getByRole('combobox', { name: 'Filter transactions' }).click();
    await this.#page.getByRole('option', { name }).click();
    await this.#page.keyboard.press('Escape');
  }

  /** By the beginning of its title: "Marco", "Thu". */
  column(title: string): Locator {
    return this.root.getByRole('group', { name: new RegExp(`^${title}`) });
  }

  cardsOf(title: string): Locator {
    return this.column(title).locator('booking-card > button');
  }

  footer(title: string): Locator {
    return this.root.getByRole('group', { name: new RegExp(`^Summary of ${title}`) });
  }

  slot(title: string, time: string): Locator {
    return this.column(title).getByRole('button', { name: time, exact: true });
  }

  /** Follows the entries through a column's menu. */
  async menu(title: string, ...entries: string[]): Promise<void> {
    await this.root.locator('column-menu').getByRole('button', { name: title }).click();
    for (const name of entries) await this.#page.getByRole('menuitem', { name }).click();
  }

  /** Puts the card's top on the slot's. */
  async drag(card: Locator, slot: Locator): Promise<void> {
    const { mouse } = this.#page;
    await slot.evaluate((row) => row.scrollIntoView({ block: 'center' }));
    await card.hover({ position: { x: 20, y: 4 } });
    const to = await slot.boundingBox();
    await liftFinger(this.#page);
    await mouse.down();
    await this.#page.waitForTimeout(HOLD_MS);
    await mouse.move((to?.x ?? 0) + 20, (to?.y ?? 0) + 6, { steps: 5 });
    await mouse.up();
  }
}
