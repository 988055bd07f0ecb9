import type { ThemeType } from '@core/state/state-records';
import { Entity } from '../entity';

export class CustomerAppSettings extends Entity {
  override Controller = 'CustomerAppSettingsBase';
  EnableBooking = true;
  EnablePickupDelivery = true;
  HomePageTemplateId = '';
  Theme: string = this.services.stateProvider.defaultTheme;
  ThemeType: ThemeType = this.services.stateProvider.defaultThemeType;
  EnforcePhone?: boolean;
  EnforceAddress?: boolean;
  TermsUrl = '';
  PrivacyUrl = '';
  /** The actions that run for a customer who has just signed up. */
  Actions: string[] = [];
}
