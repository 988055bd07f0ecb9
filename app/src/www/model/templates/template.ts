import type { TemplateType } from '@core/configuration/template-type';
import { Entity } from '../entity';

/** What all templates share. Each kind names the parsed twins of `Attributes` and `Categories` in its own way. */
export abstract class Template extends Entity {
  declare Name: string;
  StoreId?: string;
  declare Type: TemplateType;
  Template = '';
  /** Money tags carry the currency sign. */
  AutoAddCurrency = true;
  /** Booking details are shown. */
  Booking?: boolean;
  /** JSON text of the ids of the attributes whose values are shown. */
  Attributes?: string;
  /** JSON text of the ids of the categories whose lines are shown; empty for all. */
  Categories?: string;
}

/** How a bulk invoice is laid out. */
export class TemplateConfig {
  GroupBy: 'No grouping' | 'Customer' | 'Store' = 'No grouping';
  ShowStoreName = false;
}
