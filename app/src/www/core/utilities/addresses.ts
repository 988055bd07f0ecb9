import { brandOfDomain } from '../../environments/brands';
import { environment } from '../../environments/environment';
import { settings } from '../../environments/settings';

/** The scheme and label that go before the brand's domain to make the back-end's host. */
export const subdomain = settings.subdomain;

/** The brand's domain. One web build serves all brands, so there it follows the page's host name. */
export function getDomain(): string {
  return isInstalledApp() ? environment.domain : domainOfHost(location.hostname);
}

export function domainOfHost(hostName: string): string {
  const [, ...parentLabels] = hostName.split('.');
  return brandOfDomain(parentLabels.length >= 2 ? parentLabels.join('.') : environment.domain).domain;
}

export function getHost(): string {
  return environment.localBackendOrigin ?? subdomain + getDomain();
}

export function getServerUrl(): string {
  return `${getHost()}/api/`;
}

/** The base of public links. */
export function getBaseUrl(): string {
  return isInstalledApp() ? getHost() : location.origin;
}

export function isInstalledApp(): boolean {
  return environment.isDesktopApp || environment.isMobileApp;
}
