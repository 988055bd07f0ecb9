import { Injectable } from '@angular/core';
import { settings } from '@www/environments/settings';
import { loadScript } from '../load-script';

const CALLBACK = '__googleMapsLoaded';

@Injectable({ providedIn: 'root' })
export class MapsScript {
  readonly #ready = new Promise<void>((resolve) => Object.assign(globalThis, { [CALLBACK]: resolve }));

  /** Does nothing without a key. */
  async load(key: string): Promise<void> {
    if (!key) return;
    const query = `libraries=places,geometry,marker&key=${key}&loading=async&callback=${CALLBACK}`;
    await loadScript(`${settings.maps.scriptUrl}?${query}`);
  }

  /** Resolves once `google.maps` can be used, which is never when the script is off or cannot be had. */
  whenReady(): Promise<void> {
    return this.#ready;
  }
}
