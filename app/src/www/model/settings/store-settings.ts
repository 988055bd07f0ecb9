/*
 * Two small entities told apart by Controller; only one adds a field.
 */
import { Entity } from '../entity';

export class TextMessageSettings extends Entity {
  override Controller = 'TextMessageSettingsBase';
  SenderID?: string;
}

export class UiSettings extends Entity {
  override Controller = 'UiSettingsBase';
}
