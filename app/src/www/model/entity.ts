import { ModelBase } from '@core/storage/model-base';
import type { MergeRules } from '@core/utilities/merge';
import type { ModelServices } from './model-services';

/** A row from the back-end or a local table, parsed JSON, or another model. */
export type Source = object | null | undefined;

/** The base of every model: `ModelBase` with the factory's services and `updateFrom`. */
export abstract class Entity extends ModelBase implements Required<MergeRules> {
  readonly #services: ModelServices;
  #rebuilt = false;

  constructor(services: ModelServices) {
    super(services);
    this.#services = services;
  }

  protected get services(): ModelServices {
    return this.#services;
  }

  /** Takes every field of the source, known or not, and rebuilds what derives from them. No source, no change. */
  updateFrom(source: Source): void {
    if (!source) return;
    this.rebuild(source);
    this.markRebuilt();
  }

  /** Another model of this kind, filled from the source. */
  remade(source: Source): this {
    const Model = this.constructor as new (services: ModelServices) => this;
    return filled(new Model(this.#services), source);
  }

  /** Writes what was edited in the parsed parts into their JSON texts, which are what is stored. */
  writeTexts(): void {
    // Most records have no such parts.
  }

  get inseparable(): readonly (readonly string[])[] {
    return [];
  }

  get listKeys(): Readonly<Partial<Record<string, string>>> {
    return {};
  }

  get ownTexts(): readonly string[] {
    return [];
  }

  /** Numbers that others move all day, such as stock. */
  get counts(): readonly string[] {
    return [];
  }

  protected rebuild(source: object): void {
    this.copyFrom(source);
  }

  protected markRebuilt(): void {
    this.#rebuilt = true;
  }

  /** Whether `updateFrom` has run before, so that the parsed twins of JSON texts may have been edited. */
  protected get isRebuilt(): boolean {
    return this.#rebuilt;
  }

  /** Whether a parsed list outranks its JSON text. The empty list of a new model does not. */
  protected holds(list: readonly unknown[] | null | undefined): boolean {
    return !!list && (this.#rebuilt || list.length > 0);
  }
}

interface Fillable {
  updateFrom(source: Source): void;
}

/** The model, after `updateFrom`. */
export function filled<T extends Fillable>(model: T, source: Source): T {
  model.updateFrom(source);
  return model;
}

/** A new model for each source. */
export function fillAll<T extends Fillable>(create: () => T, sources: readonly Source[] | null | undefined): T[] {
  return (sources ?? []).map((source) => filled(create(), source));
}
