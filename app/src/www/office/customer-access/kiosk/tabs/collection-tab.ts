import { Component, inject } from '@angular/core';
import type { KioskSettings } from '@model/kiosk/kiosk-settings';
import { ButtonFields } from '../buttons/button-fields';
import { MatchingSettings } from '../identity/matching-settings';
import { VerificationSettings } from '../identity/verification-settings';
import { KioskDraft } from '../kiosk-draft';
import { TAB_PARTS } from './tab-parts';

@Component({
  selector: 'collection-tab',
  imports: [ButtonFields, MatchingSettings, TAB_PARTS, VerificationSettings],
  templateUrl: './collection-tab.html',
  styleUrl: './tab.scss',
})
export class CollectionTab {
  readonly #draft = inject(KioskDraft);

  protected get settings(): KioskSettings {
    return this.#draft.kioskSettings;
  }
}
