import type { ThemeType } from '@core/state/state-records';
import { Entity } from '../entity';

export class CustomerAppSettings extends Entity {
  override Controller = 'CustomerAppSettingsBase';
  HomePageTemplateId = '';
  Theme: string = this.services.stateProvider.defaultTheme;
  ThemeType: ThemeType = this.services.stateProvider.defaultThemeType;
  EnableBooking = true;
  EnablePickupDelivery = true;
  EnforcePhone?: boolean;
  EnforceAddress?: boolean;
  TermsUrl = '';
  PrivacyUrl = '';
  /** The actions that run for a customer who has just signed up. */
  Actions: string[] = [];
}
