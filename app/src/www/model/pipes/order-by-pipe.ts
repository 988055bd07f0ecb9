/*
 * Makes `orderBy` usable in templates and by injection.
 */
import { Injectable, Pipe, type PipeTransform } from '@angular/core';
import { type Order, orderBy } from './order-by';

@Injectable({ providedIn: 'root' })
@Pipe({ name: 'orderBy' })
export class OrderByPipe implements PipeTransform {
  transform<T>(list: readonly T[], order?: Order<T>): T[];
  transform<T>(list: readonly T[] | null | undefined, order?: Order<T>): T[] | null | undefined;
  transform(list: unknown, order?: Order<unknown>): unknown {
    // Null, undefined and other values that are not arrays come back as they are, so a template
    // may bind a list before it has loaded.
    return Array.isArray(list) ? orderBy(list, order) : list;
  }
}
