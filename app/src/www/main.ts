/*
 * Starts the app: it prepares the page for the platform it runs on, then bootstraps Angular, and
 * on mobile takes the whole screen last.
 */
import { bootstrapApplication } from '@angular/platform-browser';
import { takeWholeScreen, whenDeviceReady } from '@core/device/mobile-host';
import { reserveFirstListener } from '@core/routing/first-listener';
import { Utilities } from '@core/utilities/utilities';
import { appConfig } from './app-config';
import { AppRoot } from './app-root';
import { brandOfDomain } from './environments/brands';
import { environment } from './environments/environment';

function linkBrandManifest(): void {
  const { word } = brandOfDomain(Utilities.getDomain());
  document.getElementById('my-manifest-placeholder')?.setAttribute('href', `/${word}manifest.json`);
}

/** The rich-text editor reads this when it is first loaded, to find its skins and plug-ins. */
function pointEditorAtItsFiles(): void {
  Object.assign(window, { hugeRTEPreInit: { base: new URL('hugerte', document.baseURI).href, suffix: '.min' } });
}

async function boot(): Promise<void> {
  // On mobile nothing else may start before the device is ready. The manifest is linked in the
  // browser build alone.
  if (environment.isMobileApp) await whenDeviceReady();
  else if (!environment.isDesktopApp) linkBrandManifest();
  // Has to precede the bootstrap, because the editor reads these settings as it loads.
  pointEditorAtItsFiles();
  reserveFirstListener();
  await bootstrapApplication(AppRoot, appConfig);
  if (environment.isMobileApp) takeWholeScreen();
}

// The browser's own `reportError` passes a failed start to the window's error handlers.
boot().catch(reportError);
