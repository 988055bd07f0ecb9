/*
 * Keeps the device's start-up choice in a signal, so that a template or effect reading the getter
 * follows later changes. Until `init` has been called and the stored value has arrived, the choice
 * reads as off.
 */
import { inject, Injectable, signal } from '@angular/core';
import { LocalKey } from '../databases/local-key';
import { LocalStorageProvider } from '../databases/local-storage-provider';

/** This device's preferences. With nothing stored, each is off. */
@Injectable({ providedIn: 'root' })
export class LocalPreferenceProvider {
  readonly #keys = inject(LocalStorageProvider);
  readonly #videosAtStartup = signal(false);

  get VideoTutorialAtStartup(): boolean {
    return this.#videosAtStartup();
  }

  set VideoTutorialAtStartup(isOn: boolean) {
    this.#videosAtStartup.set(isOn);
  }

  init(): void {
    this.#keys.getItem<boolean>(LocalKey.TutorialAtStartup).subscribe((isOn) => this.#videosAtStartup.set(!!isOn));
  }
}
