import { environment } from '@www/environments/environment';
import { Entity, fillAll } from '../entity';
import { parseList } from '../json-twins';

/** A sample business from which a new store can be set up. */
export class ResellerDemoBusiness extends Entity {
  override Controller = 'ResellerDemoBusinesses';
  StoreId?: string;
  Title?: string;
  Subtitle?: string;
  Description?: string;
  Avatar?: string;
  ScreenShots?: string;
  ScreenShotImages: { ImageSource: string; Description?: string }[] = [];
  currentScreenShot = 0;
  imageLoaded = false;

  protected override rebuild(source: object): void {
    this.copyFrom(source);
    this.ScreenShotImages = parseList(this.ScreenShots);
  }
}

export class Reseller extends Entity {
  override Controller = 'Resellers';
  declare ResellerId: string;
  Name?: string;
  Email?: string;
  TextMessageBalance?: number;
  MinimumSoftwareVersion?: string | null;
  ResellerDemoBusinesses: ResellerDemoBusiness[] = [];

  protected override rebuild(source: Partial<Reseller>): void {
    const { modelFactory, stateProvider } = this.services;
    const businesses = fillAll(modelFactory.createResellerDemoBusiness, source.ResellerDemoBusinesses);
    this.copyFrom(source);
    this.ResellerDemoBusinesses = businesses;

    // Only the production web build is served from the origin that has the images.
    if (environment.production && !environment.isDesktopApp && !environment.isMobileApp) return;
    const origin = stateProvider.serverUrl.replace(/\/api(?=\/?$)/, '');
    const absolute = (path: string) => (path.startsWith(origin) ? path : origin + path);
    for (const business of businesses) {
      business.Avatar &&= absolute(business.Avatar);
      for (const image of business.ScreenShotImages) image.ImageSource = absolute(image.ImageSource);
    }
  }
}
