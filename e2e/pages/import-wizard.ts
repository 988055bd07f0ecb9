import type { Locator, Page } from '@playwright/test';

/** The steps from a file to imported records. */
export class ImportWizard {
  readonly rows: Locator;
  readonly #root: Locator;

  constructor(page: Page) {
    this.#root = page.locator('import-wizard');
    this.rows = this.#root.locator('tbody tr');
  }

  upload(name: string, content: string | Buffer): Promise<void> {
    const file = { name, mimeType: 'application/octet-stream', buffer: Buffer.from(content) };
    return this.#root.locator('input[type=file]').setInputFiles(file);
  }

  button(name: string): Locator {
    return this.#root.getByRole('button', { name, exact: true });
  }

  /** The icon that tells of a row's error, warning or note. */
  remark(text: string): Locator {
    return this.#root.getByRole('img', { name: text });
  }
}
