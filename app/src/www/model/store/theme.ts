import type { ThemeType } from '@core/state/state-records';
import { Entity } from '../entity';

/** The theme chosen on this device for a store. */
export class Theme extends Entity {
  StoreId?: string;
  /** The colour's name. */
  declare Theme: string;
  declare ThemeType: ThemeType;
}
