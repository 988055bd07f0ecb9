/*
 * Saves and deletes the presets of the caller's store, which are kept together as one JSON text in
 * a field of the store's record. Both calls rewrite the whole list.
 */
import { z } from 'zod';
import type { StoreContext } from '../frame/context';
import { route } from '../frame/route';
import { parseList, withoutClientFields } from '../storage/fields';
import { stores } from '../stores/store-records';

/**
 * Loose, so that a preset's other fields are kept; only the id is required.
 */
const presetSchema = z.looseObject({ PresetId: z.string().min(1) });
type Preset = z.output<typeof presetSchema>;

/** Answers with the store's record. */
function replacePreset(context: StoreContext, presetId: string, replacement: Preset[]) {
  const store = stores.find(context, context.storeId);
  if (!store) return null;
  // Saving a known id therefore replaces that preset and moves it to the end.
  const others = parseList(store['SelectNActionPresetsJson'], presetSchema).filter(
    ({ PresetId }) => PresetId !== presetId,
  );
  return stores.update(context, store, { SelectNActionPresetsJson: JSON.stringify([...others, ...replacement]) });
}

export const presetRoutes = [
  route('POST Stores/SaveSelectNActionPreset', { body: presetSchema }, (context, { body }) =>
    replacePreset(context, body.PresetId, [withoutClientFields(body)]),
  ),
  route('POST Stores/DeleteSelectNActionPreset', { body: presetSchema }, (context, { body }) =>
    replacePreset(context, body.PresetId, []),
  ),
];
