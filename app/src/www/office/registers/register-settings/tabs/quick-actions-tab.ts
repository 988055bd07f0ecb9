/*
 * Offers the quick-action switches in groups, leaving out those whose brand feature is off. The
 * table of groups is fixed; the component filters it against the shared state, and the `field`
 * names tie each switch to the settings object that the parent passes in.
 */
import { Component, inject, input } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { QuickActionSettings } from '@model/settings/quick-action-settings';
import { KIT } from '@shared/kit';

/** The switches under their headings. One that `needs` a brand feature is shown only with it. */
const GROUPS = [
  {
    heading: 'Manual communications',
    switches: [
      { field: 'Print', button: 'Print using templates' },
      { field: 'Email', button: 'Email using templates' },
      { field: 'TextMessage', button: 'Text message using templates' },
      { field: 'HttpRequest', button: 'Send HTTP using templates' },
    ],
  },
  {
    heading: 'Process and collection',
    switches: [
      { field: 'MarkDone', button: 'Mark done', needs: 'enableProgressTracking' },
      { field: 'MarkCollected', button: 'Mark collected', needs: 'enableCollectionTracking' },
    ],
  },
  {
    heading: 'Edit',
    switches: [
      { field: 'Edit', button: 'Edit' },
      { field: 'SetExtraFields', button: 'Set extra fields' },
      { field: 'Duplicate', button: 'Duplicate' },
    ],
  },
  {
    heading: 'Other',
    switches: [
      { field: 'ContinuePay', button: 'Continue / Pay' },
      { field: 'ConvertToInvoice', button: 'Convert to invoice' },
      { field: 'Confirm', button: 'Confirm', needs: 'enableProgressTracking' },
      { field: 'ReturnRefund', button: 'Return / Refund' },
      { field: 'Void', button: 'Void transaction' },
      { field: 'Delete', button: 'Permanently delete' },
      { field: 'Outsource', button: 'Outsource' },
    ],
  },
] as const;

@Component({
  selector: 'quick-actions-tab',
  imports: [KIT],
  templateUrl: './quick-actions-tab.html',
  host: { class: 'stack' },
})
export class QuickActionsTab {
  readonly settings = input.required<QuickActionSettings>();

  /**
   * Must stay above `groups`, whose initializer reads it.
   */
  readonly #state = inject(StateProvider);
  /**
   * Worked out once, when the component is created, so a feature turned on later shows up only in
   * a new instance. With both tracking features off, "Process and collection" loses its two
   * switches and the whole group goes, while "Other" keeps six of its seven. The spread turns the
   * differing readonly tuples into one array type that `filter` can be called on.
   */
  protected readonly groups = GROUPS.map(({ heading, switches }) => ({
    heading,
    switches: [...switches].filter((entry) => !('needs' in entry) || this.#state[entry.needs]),
  })).filter(({ switches }) => switches.length);
}
