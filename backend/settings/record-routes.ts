import { z } from 'zod';
import type { StoreContext } from '../frame/context';
import { Refusal } from '../frame/errors';
import { type Route, route } from '../frame/route';
import type { Fields } from '../storage/fields';
import type { Collection } from '../storage/records';

export const recordBody = z.looseObject({ Name: z.string().nullish() });

interface Rules {
  /** Checks and prepares what a POST or a PUT brings. */
  body?: z.ZodType<Fields>;
  /** A record in use is not deleted: the call answers `false`. */
  isInUse?: (context: StoreContext, key: string) => boolean;
  /** May throw a `Refusal`. */
  beforeUpdate?: (context: StoreContext, changes: Fields, stored: Fields) => void;
  afterDelete?: (context: StoreContext, deleted: Fields) => void;
}

/** Create, update and delete for a settings collection. */
export function recordRoutes(collection: Collection, rules: Rules = {}): Route[] {
  return [createRoute(collection, rules), updateRoute(collection, rules), deleteRoute(collection, rules)];
}

function createRoute(collection: Collection, { body: schema = recordBody, beforeUpdate }: Rules): Route {
  return route(`POST ${collection.controller}`, { body: schema }, (context, { body }) => {
    const stored = collection.find(context, body[collection.key]);
    if (!stored) return collection.create(context, body);
    // With an `Id` it is an edit whose revision was reset; without one, a repeat.
    if (!body['Id']) return stored;
    beforeUpdate?.(context, body, stored);
    return collection.update(context, stored, body);
  });
}

/** The number in the path is often just 1, so the GUID in the body finds the record. */
export function updateRoute(collection: Collection, { body: schema = recordBody, beforeUpdate }: Rules = {}): Route {
  return route(`PUT ${collection.controller}/:id`, { body: schema }, (context, { body }) => {
    const stored = collection.find(context, body[collection.key]);
    if (!stored) throw new Refusal('The record no longer exists.');
    beforeUpdate?.(context, body, stored);
    return collection.update(context, stored, body);
  });
}

/** A record that is gone already counts as deleted, so that a repeat succeeds. Another company's does not. */
export function deleteRoute(collection: Collection, { isInUse, afterDelete }: Rules = {}): Route {
  return route(`DELETE ${collection.controller}/:key`, { params: { key: z.string() } }, (context, { key }) => {
    if (isInUse?.(context, key)) return false;
    const stored = collection.find(context, key);
    if (!stored) return !collection.findPublic(context, key);
    collection.remove(context, key);
    afterDelete?.(context, stored);
    return true;
  });
}
