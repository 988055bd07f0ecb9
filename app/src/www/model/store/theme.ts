import { Entity } from '../entity';

/** The theme chosen on this device for a store. */
export class Theme extends Entity {
  StoreId?: string;
  /** The colour's name. */
  declare Theme: string;
  /** "Light" or "Dark". */
  declare ThemeType: string;
}
