/*
 * Gives a template the name of a single template type; `nameOf` takes a list, hence the array of
 * one around the value.
 */
import { inject, Injectable, Pipe, type PipeTransform } from '@angular/core';
import type { TemplateType } from '@core/configuration/template-type';
import { TemplateTypes } from '../template-menus/template-types';

@Injectable({ providedIn: 'root' })
@Pipe({ name: 'templatetypetoname' })
export class TemplateTypeToNamePipe implements PipeTransform {
  readonly #types = inject(TemplateTypes);

  transform(type: TemplateType): string {
    return this.#types.nameOf([type]);
  }
}
