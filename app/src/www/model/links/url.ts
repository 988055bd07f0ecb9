/*
 * Models a short link and restores its expiry date on each fill.
 */
import { dayjs } from '@core/utilities/dates';
import type { Dayjs } from 'dayjs';
import { Entity } from '../entity';

/** A short link. */
export class Url extends Entity {
  UrlId?: string;
  Enabled = true;
  ExpiryDate?: Dayjs | null;
  UrlAddress?: string;
  Payload?: string;

  protected override rebuild(source: object): void {
    this.copyFrom(source);
    // Without a date nothing is converted; `dayjs(undefined)` would mean now.
    this.ExpiryDate &&= dayjs(this.ExpiryDate);
  }
}
