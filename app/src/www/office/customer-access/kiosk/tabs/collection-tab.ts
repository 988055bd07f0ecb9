/*
 * Backs the collection tab with the shared draft's settings. It keeps no state of its own: what
 * the template edits on them belongs to the draft, and is stored by the page's Save.
 */
import { Component, inject } from '@angular/core';
import type { KioskSettings } from '@model/kiosk/kiosk-settings';
import { PAGE_STEPS } from '@shared/directives/page-steps';
import { HtmlEditor } from '@shared/html-editor/html-editor';
import { KIT } from '@shared/kit';
import { ButtonFields } from '../buttons/button-fields';
import { MatchingSettings } from '../identity/matching-settings';
import { VerificationSettings } from '../identity/verification-settings';
import { KioskDraft } from '../kiosk-draft';

@Component({
  selector: 'collection-tab',
  imports: [ButtonFields, HtmlEditor, KIT, MatchingSettings, PAGE_STEPS, VerificationSettings],
  templateUrl: './collection-tab.html',
  styleUrl: './tab.scss',
})
export class CollectionTab {
  readonly #draft = inject(KioskDraft);

  /**
   * A getter, so that a store replaced in the draft is picked up here too.
   */
  protected get settings(): KioskSettings {
    return this.#draft.kioskSettings;
  }
}
