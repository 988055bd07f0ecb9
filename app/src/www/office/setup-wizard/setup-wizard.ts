/*
 * Collects store details, taxes and an optional demonstration business, then sends them to the
 * back-end in a single request. The forms and the selected business live in the wizard component
 * and are handed to the step components, while signals mirror the form values for display.
 * Finalizing builds the body from that shared state, posts it while the app counts as busy and
 * locking is held off, and ends in either the error flag or a reload that opens the cart.
 */
import { afterNextRender, Component, computed, inject, Injector, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ReactiveFormsModule } from '@angular/forms';
import type { MatStepper } from '@angular/material/stepper';
import { LockHolds } from '@core/access/lock-holds';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { LogProvider } from '@core/log/log-provider';
import { StoreReload } from '@core/session/store-reload';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { ViewSize } from '@core/state/view-size';
import { EmptyGuid } from '@core/utilities/guid';
import type { ResellerDemoBusiness } from '@model/reseller/reseller';
import { PAGE_STEPS } from '@shared/directives/page-steps';
import { KIT } from '@shared/kit';
import { BusinessCard } from '@www/office/imports/store/business-card';
import { DemoBusinesses } from '@www/office/imports/store/demo-businesses';
import { VideoSite } from '@www/integrations/videos/video-site';
import { firstValueFrom } from 'rxjs';
import { createStoreDetailsForm, createTaxesForm } from './setup-forms';
import { SetupReview } from './setup-review';
import { StoreDetailsStep } from './store-details-step';
import { TaxesStep } from './taxes-step';

interface StoreSetupData {
  Replacements: Record<'StoreName' | 'Email' | 'Website' | 'AddressLine1' | 'AddressLine2' | 'Logo' | 'Phone', string>;
  Taxes: { Name: string; Rate: number; IsInclusive: boolean }[];
  ImportItems: boolean;
  SourceStoreId: string;
}

const EMPTY_STORE = {
  Title: 'Create an empty store',
  Subtitle: 'I will add products and services later',
  Description:
    'We will setup a basic store and you can create your products or services one by one or import them from a CSV (Comma Separated Values) file.',
};

/** Turns a store that has nothing yet into one that can sell. */
@Component({
  selector: 'setup-wizard',
  imports: [BusinessCard, KIT, PAGE_STEPS, ReactiveFormsModule, SetupReview, StoreDetailsStep, TaxesStep],
  templateUrl: './setup-wizard.html',
  styleUrl: '../imports/store/business-cards.scss',
  host: { class: 'page' },
})
export class SetupWizardComponent {
  readonly #busy = inject(Busy);
  readonly #dialogs = inject(DialogProvider);
  readonly #http = inject(HttpServiceProvider);
  readonly #injector = inject(Injector);
  readonly #lock = inject(LockHolds);
  readonly #log = inject(LogProvider);
  readonly #reload = inject(StoreReload);
  readonly #videos = inject(VideoSite);
  protected readonly state = inject(StateProvider);
  /** There the videos would cover the cart that the owner has been led to. */
  readonly #isPhone = computed(() => this.state.currentViewSize === ViewSize.XS);

  protected readonly EMPTY_STORE = EMPTY_STORE;
  protected readonly resellerDemoBusinesses = new DemoBusinesses();
  protected readonly selectedDemoBusiness = signal<ResellerDemoBusiness | undefined>(undefined);
  protected readonly errorSettingUp = signal(false);
  /**
   * Field initialisers run from top to bottom, so `state` has to stay declared above this form.
   */
  protected readonly storeDetailsForm = createStoreDetailsForm(this.state.SubscribedCustomer);
  protected readonly taxesFormGroup = createTaxesForm();
  /**
   * `valueChanges` emits nothing until the first edit, so the starting value is read from the
   * form. Without it the signal would be undefined until then.
   */
  protected readonly details = toSignal(this.storeDetailsForm.valueChanges, {
    initialValue: this.storeDetailsForm.value,
  });
  /**
   * An empty list until a row is first added, removed or edited.
   */
  protected readonly taxes = toSignal(this.taxesFormGroup.controls.taxesArray.valueChanges, { initialValue: [] });

  constructor() {
    this.#log.log('Setup wizard');
  }

  /**
   * Undefined stands for the empty store. Moving on waits until the changed steps are rendered, or
   * the stepper would go by the old ones. The injector is passed because an event handler runs
   * outside an injection context.
   */
  protected selectDemoBusiness(business: ResellerDemoBusiness | undefined, stepper: MatStepper): void {
    this.selectedDemoBusiness.set(business);
    // The choice adds or removes the step that comes next.
    afterNextRender(() => stepper.next(), { injector: this.#injector });
  }

  protected async finalizeStoreSetup(): Promise<void> {
    // A click while the app is already busy does nothing, so a second setup does not start on top
    // of the first.
    if (this.state.IsBusy) return;
    this.#log.log('Finalizing store setup...');
    await this.#lock.holdDuring(this.#busy.during(this.#setUp()));
  }

  async #setUp(): Promise<void> {
    const path = 'StoreImport/SetupWizard';
    // `reportFailure` is off because this page shows a failure itself, through `errorSettingUp`.
    // `as const` keeps the method a literal type instead of a plain string.
    const call = {
      method: 'POST',
      path,
      body: this.#storeSetupData(),
      reportFailure: false,
      waitsForAnswer: true,
    } as const;
    const { kind, reply } = await firstValueFrom(this.#http.send(call));
    // An answer with an empty reply counts as a failure too. The tutorials come last: the cart
    // must have opened first, and only then are the screen size and the ability to play videos
    // looked at.
    if (kind !== 'answered' || !reply) this.errorSettingUp.set(true);
    else if ((await this.#reload.openCart()) && !this.#isPhone() && this.#videos.canPlay)
      this.#dialogs.showVideoTutorials();
  }

  /**
   * `getRawValue()` also includes disabled controls and types each field as present, unlike the
   * partial `value` that feeds the review.
   */
  #storeSetupData(): StoreSetupData {
    const { storeName, email, website, addressLine1, addressLine2, logo, phone } = this.storeDetailsForm.getRawValue();
    const business = this.selectedDemoBusiness();
    // With a chosen business, `ImportItems` is true and its store is the source. With the empty
    // store, `ImportItems` is false, yet the first listed business still supplies the source id.
    // `EmptyGuid` is sent when that list has no entries.
    return {
      Replacements: {
        StoreName: storeName,
        Email: email,
        Website: website,
        AddressLine1: addressLine1,
        AddressLine2: addressLine2,
        Logo: logo,
        Phone: phone,
      },
      Taxes: this.taxesFormGroup.getRawValue().taxesArray,
      ImportItems: !!business,
      SourceStoreId: (business ?? this.resellerDemoBusinesses.list().at(0))?.StoreId ?? EmptyGuid,
    };
  }
}
