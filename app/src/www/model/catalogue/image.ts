/*
 * Models a stored picture and builds its URL, for which the server's URL must end in a slash.
 */
import { Utilities } from '@core/utilities/utilities';
import { Entity } from '../entity';

export class Image extends Entity {
  override Controller = 'Images';
  declare ImageId: string;
  StoreId?: string;
  Name?: string;
  /** Base64. */
  ImageData?: string;

  getUrl(): string {
    return `${Utilities.getServerUrl()}images/${this.ImageId}`;
  }
}
