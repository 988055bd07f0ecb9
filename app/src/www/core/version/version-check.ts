import { inject, Injectable } from '@angular/core';
import { environment } from '@www/environments/environment';
import { map, type Observable, of, switchMap, tap } from 'rxjs';
import { detectDevice } from '../device/device-detector';
import { LinkOpener } from '../device/link-opener';
import { DialogProvider } from '../dialogs/dialog-provider';
import { toQuery } from '../http/backend-call';
import { HttpServiceProvider } from '../http/http-service-provider';
import { LogProvider } from '../log/log-provider';
import { StateProvider } from '../state/state-provider';
import { isInstalledApp } from '../utilities/addresses';
import { escapeHtml } from '../utilities/escape-html';
import { findInstaller, isOutdated } from './versions';

/** Stops a version that may no longer be used, and leads to the download of the latest one. */
@Injectable({ providedIn: 'root' })
export class VersionCheck {
  readonly #dialogProvider = inject(DialogProvider);
  readonly #httpServiceProvider = inject(HttpServiceProvider);
  readonly #linkOpener = inject(LinkOpener);
  readonly #logProvider = inject(LogProvider);
  readonly #stateProvider = inject(StateProvider);

  checkMinimumSoftwareVersion(): void {
    const { Company, version } = this.#stateProvider;
    if (!Company?.Reseller) return;
    const minimum = Company.Reseller.MinimumSoftwareVersion;
    this.#logProvider.log(`Minimum software version is: ${minimum ?? ''}`);
    this.#logProvider.log(`Current software version is: ${version}`);
    if (isOutdated(version, minimum)) this.showOutdatedVersion();
  }

  showOutdatedVersion(): void {
    const title = `Upgrade to continue using ${this.#stateProvider.appName}`;
    this.getAppDownloadUrl()
      .pipe(
        switchMap((url) =>
          this.#dialogProvider.showMessage(title, this.#outdatedMessage(url), 'Upgrade', true).pipe(map(() => url)),
        ),
      )
      .subscribe((url) => {
        if (isInstalledApp()) this.#linkOpener.openUrl(url);
        else location.reload();
      });
  }

  getAppDownloadUrl(): Observable<string> {
    const { os, isPhone, isTablet } = detectDevice();
    const { appstoreLink, googlePlayLink, linuxDownloadLink, brand } = this.#stateProvider;
    if (isPhone || isTablet || os === 'linux') {
      const links: Record<string, string | undefined> = {
        ios: appstoreLink,
        android: googlePlayLink,
        linux: linuxDownloadLink,
      };
      return of(links[os] ?? '');
    }

    return this.#httpServiceProvider
      .send<string>({
        method: 'GET',
        path: `AppInstallers/GetYamelFile?${toQuery({ os })}`,
        withAuth: false,
        checkToken: false,
        retryOnFailure: false,
        responseType: 'text',
      })
      .pipe(
        map(({ reply }) => findInstaller(reply ?? '', os, brand.desktopDownloadSite)),
        tap((url) => this.#logProvider.log(`Download url: ${url}`)),
      );
  }

  #outdatedMessage(url: string): string {
    const { appName, version } = this.#stateProvider;
    if (!isInstalledApp()) {
      return `Your are using an outdated version of ${appName}. Please upgrade to the latest version to continue.`;
    }
    const link = `<a href="${escapeHtml(url)}" target="_blank">click here</a>`;
    const appStore = detectDevice().os === 'android' ? 'Google Play' : 'App Store';
    const source = environment.isMobileApp ? ` from ${appStore}` : '';
    return `Your are using version ${version} of ${appName} which is outdated. Please ${link} to download the latest version${source}.`;
  }
}
