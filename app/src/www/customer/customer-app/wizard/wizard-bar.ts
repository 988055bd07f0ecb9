/*
 * Derives the title of the wizard's bar and whether its cancel action is on offer. Both are
 * computed from the shared BookingWizard, so they follow its step and status without any call from
 * outside.
 */
import { Component, computed, inject, input } from '@angular/core';
import { MatBadge } from '@angular/material/badge';
import { StateProvider } from '@core/state/state-provider';
import { KIT } from '@shared/kit';
import { BookingWizard } from './booking-wizard';

@Component({
  selector: 'wizard-bar',
  imports: [KIT, MatBadge],
  templateUrl: './wizard-bar.html',
  styles: `
    :host {
      position: relative;
    }
    .titles:first-child {
      padding-inline-start: var(--space-3);
    }
    .app-bar-title:first-child {
      padding: 0;
    }
    mat-progress-bar {
      position: absolute;
      inset: auto 0 0;
    }
  `,
  host: { class: 'app-bar' },
})
export class WizardBar {
  readonly showSignup = input(true);

  protected readonly state = inject(StateProvider);
  protected readonly wizard = inject(BookingWizard);

  protected readonly canCancel = computed(() => {
    const { wizard, state } = this;
    if (state.IsBusy || wizard.isPaid() || wizard.status() !== 'ready' || wizard.currentStep() === 'Confirmation')
      return false;
    // At an end of the wizard there is something to cancel only from the second line on: one line
    // gives false, two give true.
    return !wizard.isAtAnEnd() || wizard.booking.TransactionDetails.length > 1;
  });
  protected readonly title = computed(() => {
    const { wizard } = this;
    const step = wizard.currentStep();
    if (step === 'Authenticate') return this.showSignup() ? 'Create a new account' : 'Log in to your account';
    if (step !== 'Payment') return step ?? 'Booking';
    if (!wizard.chargesNow()) return 'Review and confirm booking';
    // A small screen has the summary and the card form one after the other, so the title waits for
    // showMobilePayForm, which PayCard sets.
    return wizard.bigViewSize() || wizard.showMobilePayForm() ? 'Payment' : 'Booking summary';
  });
}
