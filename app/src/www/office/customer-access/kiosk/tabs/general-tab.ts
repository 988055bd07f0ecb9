import { Component, inject } from '@angular/core';
import { MatSelectModule } from '@angular/material/select';
import type { KioskSettings } from '@model/kiosk/kiosk-settings';
import { NumberField } from '@shared/directives/number-field';
import { KioskDraft } from '../kiosk-draft';
import { CustomPages } from '../pages/custom-pages';
import { TAB_PARTS } from './tab-parts';

@Component({
  selector: 'general-tab',
  imports: [CustomPages, MatSelectModule, NumberField, TAB_PARTS],
  templateUrl: './general-tab.html',
  styleUrl: './tab.scss',
})
export class GeneralTab {
  protected readonly draft = inject(KioskDraft);
  protected readonly zoomPercentages = Array.from({ length: 11 }, (_, step) => 100 + 10 * step);
  protected readonly zooms = [
    { label: 'Alphanumeric keyboard size', field: 'alphaNumbericKeyboardZoom' },
    { label: 'Numeric keyboard size', field: 'numbericKeyboardZoom' },
  ] as const;

  protected get settings(): KioskSettings {
    return this.draft.kioskSettings;
  }
}
