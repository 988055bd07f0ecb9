/*
 * Drives `ChipMultiSelect` in a browser as a user would, by menu, cross, keyboard and drag, and
 * checks the ids it emits. `choose` renders it with three records and returns a spy on its output.
 * The tests never feed the emitted ids back as input, so they also show that the component keeps
 * its own list.
 */
import { render, setUpWidgets } from '@www/testing/render';
import { describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { ChipMultiSelect } from './chip-multi-select';

/**
 * The ids are a, b and c, taken from `LayoutId` rather than from a default property.
 */
const items = ['A', 'B', 'C'].map((Name) => ({ Name, LayoutId: Name.toLowerCase() }));

async function choose(selectedItemIds: string[], allowDuplicate = false) {
  setUpWidgets();
  const inputs = {
    items,
    selectedItemIds,
    allowDuplicate,
    selectedProperty: 'LayoutId',
    itemName: 'Layout',
    itemNamePloral: 'Layouts',
  };
  const changed = vi.fn();
  (await render(ChipMultiSelect, inputs)).componentInstance.selectedItemIdsChange.subscribe(changed);
  return changed;
}

const openMenu = () => page.getByRole('button', { name: 'Add Layout' }).click();

describe('ChipMultiSelect', () => {
  // B is the one record left, so the menu has a single item. The unknown id stays until the first
  // change, which emits c, a, b without it.
  it('offers what is not chosen, and drops an id whose record is gone', async () => {
    const changed = await choose(['c', 'gone', 'a']);
    await openMenu();
    await page.getByRole('menuitem').click();
    expect(changed).toHaveBeenLastCalledWith(['c', 'a', 'b']);
    await openMenu();
    await expect.element(page.getByRole('menuitem')).toHaveTextContent('All layouts selected');
  });

  // Adding A gives a, b, a. Removing the first one must leave b, a; removal by id would take both.
  it('takes a record twice when allowed, and removes by position', async () => {
    const changed = await choose(['a', 'b'], true);
    await openMenu();
    await page.getByRole('menuitem', { name: 'A' }).click();
    await page.getByRole('button', { name: 'Remove A' }).first().click();
    expect(changed).toHaveBeenLastCalledWith(['b', 'a']);
  });

  it('has its crosses on the way of the Tab key, and removes one while Space is held', async () => {
    const changed = await choose(['a', 'b', 'c']);
    for (let stops = 0; stops < 2; stops++) await userEvent.tab();
    await expect.element(page.getByRole('button', { name: 'Remove A' })).toHaveFocus();
    // Space goes down four times before it is released, as when a key is held. One chip must go,
    // not one for each repeat.
    await userEvent.keyboard('{ >4/}');
    expect(changed).toHaveBeenCalledExactlyOnceWith(['b', 'c']);
  });

  it('reorders by dragging', async () => {
    const changed = await choose(['a', 'b', 'c']);
    const chip = (name: string) => page.getByText(name, { exact: true });
    // The pointer moves in steps because a CDK drag starts from movement, not from the press
    // alone.
    await userEvent.dragAndDrop(chip('A'), chip('C'), { steps: 10 });
    await expect.poll(() => changed).toHaveBeenLastCalledWith(['b', 'c', 'a']);
  });
});
