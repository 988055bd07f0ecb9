import { inject, Injectable, Pipe, type PipeTransform } from '@angular/core';
import { TemplateTypes } from '../template-menus/template-types';

@Injectable({ providedIn: 'root' })
@Pipe({ name: 'templatetypetoname' })
export class TemplateTypeToNamePipe implements PipeTransform {
  readonly #types = inject(TemplateTypes);

  transform(type: number): string {
    return this.#types.nameOf([type]);
  }
}
