/*
 * Frames the kiosk's settings as three tabs over one shared draft. The page provides the draft
 * itself, so the tabs inject the same instance, and it goes when the page does. Tab bodies are
 * lazy templates, built when opened, so edits that must outlive a change of tab belong in the
 * draft.
 */
import { Component, inject } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import { KIT } from '@shared/kit';
import { SimpleSettingsLayout } from '../frame/simple-settings-layout';
import { KioskDraft } from './kiosk-draft';
import { CheckInTab } from './tabs/check-in-tab';
import { CollectionTab } from './tabs/collection-tab';
import { GeneralTab } from './tabs/general-tab';

@Component({
  selector: 'kioskSettings',
  imports: [CheckInTab, CollectionTab, GeneralTab, KIT, SimpleSettingsLayout],
  providers: [KioskDraft],
  template: `
    <simple-settings-layout pageTitle="Self serve Kiosk">
      <mat-tab-group animationDuration="0ms">
        <mat-tab label="General">
          <ng-template matTabContent><general-tab /></ng-template>
        </mat-tab>
        <mat-tab label="Check-in">
          <ng-template matTabContent><check-in-tab /></ng-template>
        </mat-tab>
        <mat-tab label="Collection">
          <ng-template matTabContent><collection-tab /></ng-template>
        </mat-tab>
      </mat-tab-group>
      <button footer matButton="filled" [disabled]="state.IsBusy" (click)="draft.saveSettings()">Save</button>
    </simple-settings-layout>
  `,
  host: { class: 'page' },
})
export class KioskSettingsPage {
  /**
   * One Save stores the edits of all three tabs, and is disabled while the app is busy.
   */
  protected readonly draft = inject(KioskDraft);
  protected readonly state = inject(StateProvider);
}
