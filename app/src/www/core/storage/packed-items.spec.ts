/*
 * Checks that packing and unpacking a store changes nothing.
 */
import type { Store } from '@model/store/store';
import { describe, expect, it } from 'vitest';
import { type PackedStore, packItems, unpackItems } from './packed-items';

/**
 * At 2500 items a text, 6000 need three texts, so the order across texts is tested too.
 */
const store = { StoreId: 's', Items: Array.from({ length: 6000 }, (_, n) => ({ ItemId: `i${n}`, RetailPrice: n })) };

describe("the device's copy of a store", () => {
  it('gives back every item in order, and nothing of the packing', async () => {
    const packed = (await packItems(store as unknown as Store)) as PackedStore;
    expect(packed.Items).toEqual([]);
    expect(await unpackItems(packed)).toEqual(store);
  });

  it('is read as an earlier version wrote it', async () => {
    // Without `ItemTexts`, the items already in `Items` are returned.
    expect(await unpackItems(structuredClone(store) as unknown as PackedStore)).toEqual(store);
  });
});
