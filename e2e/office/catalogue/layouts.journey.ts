import type { TestCompany } from '@backend/testing/controls-client';
import { expect } from '../../fixtures';
import { test } from './item-settings-test';

const LAYOUTS = 'settings/itemsettings/layouts';

interface Stored {
  Id: number;
  LayoutId: string;
  ItemId: string;
  Name: string;
  Items: string;
  Layouts: string;
}

/** The stored entries, each as "item" or "item/group". */
async function arrangementOf(backend: TestCompany, layout: string): Promise<string[]> {
  const names = new Map((await backend.records<Stored>('Items')).map(({ ItemId, Name }) => [ItemId, Name]));
  const { Items } = await backend.record<Stored>('Layouts', layout);
  const entries = JSON.parse(Items || '[]') as { ItemId: string; GroupName: string | null }[];
  return entries.map(({ ItemId, GroupName }) => `${names.get(ItemId)}${GroupName === null ? '' : `/${GroupName}`}`);
}

test('a new layout joins the register, and its items and group show on the till @main', async ({
  backend,
  signIn,
  shell,
  items,
  layout,
  till,
}) => {
  await signIn({ at: LAYOUTS });
  await items.press('Add new layout');
  await items.enter('Layout name', 'Front', 'Add');
  await shell.answer('Yes, add now');
  await expect(shell.toast('Layout added to the register')).toBeVisible();
  const { LayoutId } = await backend.record<Stored>('Layouts', 'Front');
  expect((await backend.record<Stored>('Registers', 'Front counter')).Layouts).toContain(`"${LayoutId}"]`);

  await layout.addItems('Blouse', 'Shirt', 'Jacket', 'Trousers');
  await expect.poll(() => arrangementOf(backend, 'Front')).toEqual(['Shirt', 'Trousers', 'Jacket', 'Blouse']);
  await layout.tick('Blouse', 'Shirt');
  await items.press('Group selected');
  await items.enter('Group name', 'Shirts', 'Create group');
  await expect
    .poll(() => arrangementOf(backend, 'Front'))
    .toEqual(['Trousers', 'Jacket', 'Blouse/Shirts', 'Shirt/Shirts']);

  await shell.goTo('transact/cart');
  await till.grid.showLayout('Front');
  await expect(till.grid.tiles).toHaveText([/Trousers/, /Jacket/, /Shirts/]);
});

test('each rearrangement is one save, and survives a reload', async ({ backend, signIn, shell, items, layout }) => {
  const idOf = async (name: string) => (await backend.record<Stored>('Items', name)).ItemId;
  const shirts = [await idOf('Shirt'), await idOf('Blouse')].map((ItemId) => ({ ItemId, GroupName: 'Shirts' }));
  const Items = JSON.stringify([await idOf('Coat'), 'an item that is gone', ...shirts, await idOf('Tie')]);
  const { Id } = await backend.patch<Stored>('Layouts', 'Dry cleaning', { Items });
  const stored = (...entries: string[]) => expect.poll(() => arrangementOf(backend, 'Dry cleaning')).toEqual(entries);
  await signIn({ at: LAYOUTS });
  // Only the first save looks for the item that is gone.
  await items.save();
  await items.save();

  await layout.drag(3, 2);
  await stored('Coat', 'Shirt/Shirts', 'Tie/Shirts', 'Blouse/Shirts');
  await items.press('Shirts', 'Rename group');
  await items.enter('Group name', 'Tops', 'Create group');
  await items.press('Move Tops up');
  await items.press('Remove Tie');
  await shell.answer('Yes, remove');
  await stored('Shirt/Tops', 'Blouse/Tops', 'Coat');
  expect(await backend.calls('Layouts')).toMatchObject(Array(6).fill({ method: 'PUT', path: `Layouts/${Id}` }));
  expect(await backend.calls('Items')).toHaveLength(2);

  await signIn({ at: `settings/itemsettings/layout/${Id}` });
  await expect(layout.rows).toHaveText([/Tops.*Shirt/, /Blouse/, /Coat/]);
});

test('a save before the items have arrived keeps the layout', async ({
  page,
  backend,
  signIn,
  shell,
  items,
  layout,
}) => {
  const { Items } = await backend.record<Stored>('Layouts', 'Dry cleaning');
  await backend.hold({ path: 'Items', method: 'GET' });
  await signIn({ at: LAYOUTS });
  await page.getByLabel('Layout name').fill('Cleaning');
  await items.press('Save');
  await expect(shell.toast('Layout saved successfully.')).toBeVisible();
  expect(await backend.record('Layouts', 'Cleaning')).toMatchObject({ Items });
  await backend.release();
  await expect(layout.rows).toHaveCount(16);
});

test('a copy is on no register; a deleted layout leaves them all, unless the deletion is refused', async ({
  backend,
  signIn,
  shell,
  items,
}) => {
  const registersWith = async ({ LayoutId }: Stored) =>
    (await backend.records<Stored>('Registers')).filter(({ Layouts }) => Layouts.includes(LayoutId)).length;
  const laundry = await backend.record<Stored>('Layouts', 'Laundry');
  await signIn({ at: LAYOUTS });
  await items.pressOnRow('Laundry', 'Duplicate layout');
  await expect(items.row('Laundry copy')).toBeVisible();
  const copy = await backend.record<Stored>('Layouts', 'Laundry copy');
  expect([copy.Items, await registersWith(copy)]).toEqual([laundry.Items, 0]);

  await backend.fail({ path: 'Layouts', method: 'DELETE', status: 200, body: false, times: 1 });
  await items.pressOnRow('Laundry', 'Delete layout');
  await shell.answer('Yes, delete');
  await expect(shell.toast('cannot be deleted')).toBeVisible();
  expect(await registersWith(laundry)).toBe(2);

  await items.pressOnRow('Laundry', 'Delete layout');
  await shell.answer('Yes, delete');
  await expect(items.row('Laundry')).toBeHidden();
  await expect.poll(() => registersWith(laundry)).toBe(0);
});

test('a button for an item that another device has just made stays, whatever is moved here', async ({
  backend,
  signIn,
  layout,
}) => {
  const ends = async () => {
    const arrangement = await arrangementOf(backend, 'Dry cleaning');
    return [arrangement[1], arrangement.at(-1)];
  };
  await signIn({ at: LAYOUTS });
  await expect(layout.rows.first()).toContainText('Shirt');
  const { ItemId } = await backend.call<Stored>('POST', 'Items', { Name: 'Glove', RetailPrice: 4 });
  const { Items } = await backend.record<Stored>('Layouts', 'Dry cleaning');
  const extended = [...(JSON.parse(Items) as object[]), { ItemId, GroupName: null }];
  await backend.patch('Layouts', 'Dry cleaning', { Items: JSON.stringify(extended) });

  await layout.drag(0, 1);
  await expect(layout.rows.last()).toContainText('Glove');
  await layout.drag(1, 2);
  await expect.poll(ends).toEqual(['Jacket', 'Glove']);
});
