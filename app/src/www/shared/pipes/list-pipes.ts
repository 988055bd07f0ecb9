import { Injectable, Pipe, type PipeTransform } from '@angular/core';

type List<T> = readonly T[] | null | undefined;

@Injectable({ providedIn: 'root' })
@Pipe({ name: 'paginator' })
export class PaginatorPipe implements PipeTransform {
  transform<T>(list: List<T>, pageSize: number, pageIndex: number): T[] {
    return list?.slice(pageSize * pageIndex, pageSize * (pageIndex + 1)) ?? [];
  }
}

/** One property of every record, between the comma-separated parts of a prefix and a suffix. */
@Injectable({ providedIn: 'root' })
@Pipe({ name: 'map' })
export class MapPipe implements PipeTransform {
  transform<T, K extends keyof T>(list: List<T>, property: K, prefix = '', suffix = ''): (T[K] | string)[] {
    const parts = (text: string) => (text ? text.split(',') : []);
    return [...parts(prefix), ...(list ?? []).map((record) => record[property]), ...parts(suffix)];
  }
}

/** The names of a numeric enumeration's members. */
@Injectable({ providedIn: 'root' })
@Pipe({ name: 'enumtoarray' })
export class EnumToArrayPipe implements PipeTransform {
  transform<E extends object>(enumeration: E): (keyof E & string)[] {
    return Object.keys(enumeration).filter((key) => Number.isNaN(Number(key))) as (keyof E & string)[];
  }
}

/** Sorts the list that it is given, in place. */
@Injectable({ providedIn: 'root' })
@Pipe({ name: 'orderbyimpure', pure: false })
export class OrderByImpurePipe implements PipeTransform {
  transform<T>(list: T[] | undefined, property?: keyof T): T[] | undefined {
    return property ? list?.sort((a, b) => Number(a[property]) - Number(b[property])) : list;
  }
}

/** The candidates that are not selected yet. */
@Injectable({ providedIn: 'root' })
@Pipe({ name: 'removeDuplicate', pure: false })
export class RemoveDuplicatePipe implements PipeTransform {
  transform<T>(candidates: List<T>, selected: List<T>, property: keyof T, remove = true): T[] {
    const taken = new Set(remove ? selected?.map((record) => record[property]) : []);
    return candidates?.filter((record) => !taken.has(record[property])) ?? [];
  }
}
