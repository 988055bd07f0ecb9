/*
 * Edits the company's customer app settings, including the actions that a new contact triggers.
 * The changes stay in the company record opened by CompanyWriter until saveCompany hands it back.
 * Actions are kept as ids, while the actions to choose from and the home pages come from the
 * current store.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { TemplateType } from '@core/configuration/template-type';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { StateProvider } from '@core/state/state-provider';
import type { CustomerAppSettings } from '@model/settings/customer-app-settings';
import { isMessage } from '@model/templates/action-type';
import { TriggerAction } from '@model/templates/trigger-action';
import { PAGE_STEPS } from '@shared/directives/page-steps';
import { KIT } from '@shared/kit';
import { CompanyWriter } from '@shared/records/company-writer';
import { ThemePicker } from '@shared/theme-picker/theme-picker';
import { ActionsHint } from '../frame/actions-hint';
import { SimpleSettingsLayout } from '../frame/simple-settings-layout';
import { ShareCards } from '../share/share-cards';

const NOTICE_MS = 4000;
/**
 * Names both conditions that addAction filters by, the type and the trigger, so the user can
 * create an action that will be found.
 */
const NO_ACTION =
  'Action not found. Create an action of type "Email" or "Text message" to be triggered on "New contact/customer created" in "Settings -> Actions".';

@Component({
  selector: 'customerAppSettings',
  imports: [ActionsHint, KIT, PAGE_STEPS, ShareCards, SimpleSettingsLayout, ThemePicker],
  templateUrl: './customer-app-settings-page.html',
  styleUrl: '../frame/steps.scss',
  host: { class: 'page' },
})
export class CustomerAppSettingsPage {
  readonly #toasts = inject(ToastProvider);
  readonly #writer = inject(CompanyWriter);
  protected readonly state = inject(StateProvider);

  readonly #company = signal(this.#writer.open());
  /**
   * Offers just the page templates for customers, and is undefined while there is no store.
   */
  protected readonly homePages = computed(() =>
    this.state.Store?.PageTemplates.filter(({ Type }) => Type === TemplateType.Customer),
  );

  /**
   * Returns the live object inside the opened company, so changes to its lists are part of what
   * gets saved.
   */
  protected get settings(): CustomerAppSettings {
    return this.#company().CustomerAppSettings;
  }

  protected addAction(): void {
    const greetings = (this.state.Store?.Actions ?? [])
      .filter(({ Type }) => isMessage(Type))
      .filter((action) => action.TriggerAction === TriggerAction.ADD_NEW_CONTACT);
    // Each call adds one action, the first that is not listed yet: with 4, 7 and 9 available and 4
    // listed, it adds 7. No id is added twice. When none is left, the message depends on whether
    // the store has a fitting action at all.
    const next = greetings.find(({ ActionId }) => !this.settings.Actions.includes(ActionId));
    if (next) this.settings.Actions.push(next.ActionId);
    else
      this.#toasts.toastError(
        greetings.length ? 'All relevant actions have already been added.' : NO_ACTION,
        '',
        NOTICE_MS,
      );
  }

  protected removeAction(index: number): void {
    this.settings.Actions.splice(index, 1);
  }

  /**
   * Saves without a check, so an empty list of actions is accepted.
   */
  protected async saveCompany(): Promise<void> {
    await this.#writer.save(this.#company);
  }
}
