import { Component, computed, input } from '@angular/core';
import type { TemplateType } from '@core/configuration/template-type';
import type { Template } from '@model/templates/template';
import { KIT } from '@shared/kit';

export interface TemplateSwitch<T> {
  field: keyof T;
  label: string;
  /** The template types that offer it; all, when left out. A hidden switch keeps its value. */
  types?: readonly TemplateType[];
}

/** The check boxes that a template's type offers. */
@Component({
  selector: 'template-switches',
  imports: [KIT],
  template: `
    @for (option of offered(); track option) {
      <mat-checkbox [checked]="!!template()[option.field]" (change)="set(option, $event.checked)">
        {{ option.label }}
      </mat-checkbox>
    }
  `,
  host: { class: 'row wrap', '[hidden]': '!offered().length' },
})
export class TemplateSwitches<T extends Template> {
  readonly template = input.required<T>();
  readonly type = input.required<TemplateType>();
  readonly switches = input.required<readonly TemplateSwitch<T>[]>();

  protected readonly offered = computed(() =>
    this.switches().filter(({ types }) => types?.includes(this.type()) ?? true),
  );

  protected set({ field }: TemplateSwitch<T>, isOn: boolean): void {
    Object.assign(this.template(), { [field]: isOn });
  }
}
