import { Directive, inject, output } from '@angular/core';
import { Router } from '@angular/router';
import type { TemplateType } from '@core/configuration/template-type';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { joinRoute } from '@core/routing/join-route';
import { StateProvider } from '@core/state/state-provider';
import type { Template } from '@model/templates/template';
import { TemplateTypes } from './template-types';

export interface TemplateKind {
  icon: string;
  /** As in "Add email template". */
  noun: string;
  settingsPage: string;
}

/** An entry that a menu has besides its templates. */
export interface MenuCommand {
  icon: string;
  label: string;
  run(): void;
}

/** A menu of the store's templates of some types. The host opens it, and sends or prints the one picked. */
@Directive()
export abstract class TemplateMenu<T extends Template> {
  readonly onAction = output<T>();

  protected readonly state = inject(StateProvider);
  protected readonly dialogs = inject(DialogProvider);
  readonly #router = inject(Router);
  readonly #templateTypes = inject(TemplateTypes);

  protected abstract readonly kind: TemplateKind;
  protected abstract types(): readonly TemplateType[];
  protected abstract storeTemplates(): readonly T[] | undefined;

  protected templates(): T[] {
    return this.storeTemplates()?.filter(({ Type }) => this.types().includes(Type)) ?? [];
  }

  protected command(): MenuCommand | undefined {
    return undefined;
  }

  protected emptyTooltip(): string {
    return `No ${this.kind.noun} template of type '${this.#templateTypes.nameOf(this.types())}' found`;
  }

  protected leaveFor(page: string): void {
    this.dialogs.closeAll();
    void this.#router.navigateByUrl(joinRoute(this.state.appRoot, page));
  }
}
