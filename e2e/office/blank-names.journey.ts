import type { Row } from '@backend/testing/controls-client';
import { EDITORS, openEditor } from '../editors';
import { expect, test } from '../fixtures';

test.use({ company: { stores: 2 } });

test('no editor takes blanks for a name', async ({ page, backend, signIn, shell }) => {
  test.slow();
  const named = Object.entries(EDITORS).filter(([, { ours }]) => 'Name' in ours);
  expect(named.length).toBeGreaterThan(15);
  const records = new Map<string, { controller: string; row: Row }>();
  for (const [kind, { record }] of named) {
    const [controller, key] = await record(backend);
    records.set(kind, { controller, row: await backend.record(controller, key) });
  }
  await signIn();
  for (const [kind, editor] of named) {
    await test.step(kind, async () => {
      await shell.visit(editor.at);
      await openEditor(page, editor);
      await editor.edit(page);
      await page.locator(':focus').fill('   ');
      const save = page.getByRole('button', { name: editor.save ?? 'Save', exact: true }).last();
      if (!(await save.isEnabled())) return;
      await save.click();
      await expect(shell.toast(/enter/i)).toBeVisible();
    });
  }
  for (const { controller, row } of records.values()) {
    const stored = (await backend.records(controller)).find(({ Id }) => Id === row['Id']);
    expect(stored).toMatchObject({ Name: row['Name'] });
  }
});
