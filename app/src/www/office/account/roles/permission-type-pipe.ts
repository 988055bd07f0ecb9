import { inject, Pipe, type PipeTransform } from '@angular/core';
import { ConfigurationProvider } from '@core/configuration/configuration-provider';

/** The label of a permission type, or whether its page has a date picker. */
@Pipe({ name: 'permissiontype' })
export class PermissionTypePipe implements PipeTransform {
  readonly #entries = new Map(inject(ConfigurationProvider).menus.map((entry) => [entry.KEY, entry]));

  transform(type: number): string;
  transform(type: number, field: 'HASDATEPICKER'): boolean;
  transform(type: number, field = 'LABEL'): string | boolean {
    const entry = this.#entries.get(type);
    return field === 'LABEL' ? (entry?.LABEL ?? '') : !!entry?.HASDATEPICKER;
  }
}
