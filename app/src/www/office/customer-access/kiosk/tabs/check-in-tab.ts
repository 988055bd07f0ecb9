/*
 * Backs the check-in tab with the shared draft's settings. The template reads them through
 * `settings`, and the list of customer fields is changed in place, so the draft has each change at
 * once and the store gets it on saving.
 */
import { Component, inject } from '@angular/core';
import type { KioskSettings } from '@model/kiosk/kiosk-settings';
import { ModelFactory } from '@model/model-factory';
import { PAGE_STEPS } from '@shared/directives/page-steps';
import { HtmlEditor } from '@shared/html-editor/html-editor';
import { KIT } from '@shared/kit';
import { ButtonFields } from '../buttons/button-fields';
import { EntryFieldSettings } from '../identity/entry-field-settings';
import { MatchingSettings } from '../identity/matching-settings';
import { VerificationSettings } from '../identity/verification-settings';
import { KioskDraft } from '../kiosk-draft';

/**
 * The fields on offer; `type` and `name` go to the factory as they stand.
 */
const CUSTOMER_FIELDS = [
  { name: 'Phone', type: 'number' },
  { name: 'Email', type: 'email' },
] as const;

@Component({
  selector: 'check-in-tab',
  imports: [ButtonFields, EntryFieldSettings, HtmlEditor, KIT, MatchingSettings, PAGE_STEPS, VerificationSettings],
  templateUrl: './check-in-tab.html',
  styleUrl: './tab.scss',
})
export class CheckInTab {
  readonly #draft = inject(KioskDraft);
  readonly #factory = inject(ModelFactory);
  protected readonly allCustomerFields = CUSTOMER_FIELDS;

  /**
   * Read through the draft each time, so the tab follows the store that the draft currently holds.
   */
  protected get settings(): KioskSettings {
    return this.#draft.kioskSettings;
  }

  protected addField({ name, type }: (typeof CUSTOMER_FIELDS)[number]): void {
    // For the phone this calls `createEntryField('number', 'Phone', 'Phone', '')`.
    this.settings.customerFields.push(this.#factory.createEntryField(type, name, name, ''));
  }

  protected removeField(position: number): void {
    // By position, since two fields may have the same name.
    this.settings.customerFields.splice(position, 1);
  }
}
