/*
 * Builds resellers together with their demo businesses, whose screenshots come from a JSON text.
 * Outside the production web build, image paths are made absolute with the server's origin, as
 * they would not resolve otherwise.
 */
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
  ScreenShotImages: { ImageSource: string; Description: string }[] = [];
  currentScreenShot = 0;
  imageLoaded = false;

  protected override rebuild(source: object): void {
    this.copyFrom(source);
    this.ScreenShotImages = parseList(this.ScreenShots);

    // Only the production web build is served from the origin that has the images.
    if (environment.production && !environment.isDesktopApp && !environment.isMobileApp) return;
    // Cuts a final /api off the server URL; the lookahead leaves a closing slash in place.
    const origin = this.services.stateProvider.serverUrl.replace(/\/api(?=\/?$)/, '');
    // The test for the origin keeps a second rebuild from prefixing the avatar twice.
    const absolute = (path: string) => (path.startsWith(origin) ? path : origin + path);
    this.Avatar &&= absolute(this.Avatar);
    for (const image of this.ScreenShotImages) image.ImageSource = absolute(image.ImageSource);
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
    const { modelFactory } = this.services;
    // Made from the source's rows before the copy and assigned after it, because copyFrom may put
    // unbuilt rows into this field.
    const businesses = fillAll(modelFactory.createResellerDemoBusiness, source.ResellerDemoBusinesses);
    this.copyFrom(source);
    this.ResellerDemoBusinesses = businesses;
  }
}
