import { expect, type Locator, type Page } from '@playwright/test';

export class PinPad {
  readonly root: Locator;

  constructor(page: Page) {
    this.root = page.getByRole('region', { name: 'PIN pad' });
  }

  async enter(pin: string): Promise<void> {
    const dots = this.root.getByLabel(/ digits entered$/);
    const count = async () => parseInt((await dots.getAttribute('aria-label')) ?? '');
    const before = await count();
    for (const [index, digit] of [...pin].entries()) {
      // On a new device, "Loading customers" may come up over the pad and take a press. A window that died takes none ever again.
      await expect(async () => {
        if ((await count()) === before + index) await this.#press(digit);
        await expect.poll(count, { timeout: 1000 }).toBe(before + index + 1);
      }).toPass({ timeout: 30_000 });
    }
    await this.#press('OK');
  }

  #press(name: string): Promise<void> {
    return this.root.getByRole('button', { name, exact: true }).click();
  }
}
