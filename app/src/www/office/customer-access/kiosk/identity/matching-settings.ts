import { Component, input } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatCheckbox } from '@angular/material/checkbox';
import { MatDivider } from '@angular/material/divider';
import { MatMenuModule } from '@angular/material/menu';
import type { KioskIdentification } from '@model/kiosk/kiosk-settings';
import { NeedsClickDirective } from '@shared/directives/needs-click-directive';
import { EntryFieldSettings } from './entry-field-settings';

/** What a search screen asks the customer for. */
@Component({
  selector: 'matching-settings',
  imports: [EntryFieldSettings, FormsModule, MatButton, MatCheckbox, MatDivider, MatMenuModule, NeedsClickDirective],
  templateUrl: './matching-settings.html',
  host: { class: 'stack' },
})
export class MatchingSettings {
  readonly rules = input.required<KioskIdentification>();
}
