/*
 * Hands a screen's identification rules to the template. They are the host's own object, not a
 * copy, so edits land in the host's settings.
 */
import { Component, input } from '@angular/core';
import type { KioskIdentification } from '@model/kiosk/kiosk-settings';
import { KIT } from '@shared/kit';
import { EntryFieldSettings } from './entry-field-settings';

/** What a search screen asks the customer for. */
@Component({
  selector: 'matching-settings',
  imports: [EntryFieldSettings, KIT],
  templateUrl: './matching-settings.html',
  host: { class: 'stack' },
})
export class MatchingSettings {
  readonly rules = input.required<KioskIdentification>();
}
