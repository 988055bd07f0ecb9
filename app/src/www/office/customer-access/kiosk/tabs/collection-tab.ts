import { Component, inject } from '@angular/core';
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
  protected readonly settings = inject(KioskDraft).kioskSettings;
}
