import { BUILD_BRAND } from './brands';
import { settings } from './settings';

export interface Environment {
  production: boolean;
  /** The prefix of every staff screen. */
  appRoot: string;
  /** The maps key; without one the maps script is not loaded. */
  apiKey: string;
  apiKeyIOS: string;
  domain: string;
  isMobileApp: boolean;
  isDesktopApp: boolean;
  /** The page is served as files, so addresses go after a "#" and there is no service worker. */
  loadsFromFiles: boolean;
  /** Where the local back-end listens. Release builds have none and use the brand's host. */
  localBackendOrigin?: string;
}

/** What the builds have in common, which is all that the web build needs. */
export const baseEnvironment: Environment = {
  production: true,
  appRoot: '/app/',
  apiKey: settings.maps.apiKey,
  apiKeyIOS: settings.maps.apiKeyIOS,
  domain: BUILD_BRAND.domain,
  isMobileApp: false,
  isDesktopApp: false,
  loadsFromFiles: false,
};

/** For builds that talk to the back-end that serves them, and to nothing outside. */
export function selfContainedEnvironment(): Environment {
  return {
    ...baseEnvironment,
    apiKey: '',
    apiKeyIOS: '',
    isDesktopApp: 'desktopHost' in globalThis,
    localBackendOrigin: location.origin,
  };
}
