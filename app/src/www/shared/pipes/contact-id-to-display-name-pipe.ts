import { inject, Pipe, type PipeTransform } from '@angular/core';
import { IndexedDbProvider } from '@core/databases/indexed-db-provider';

/** Use with `async`. */
@Pipe({ name: 'contactidtodisplayname' })
export class ContactIdToDisplayNamePipe implements PipeTransform {
  readonly #db = inject(IndexedDbProvider);

  async transform(contactId: string | null | undefined): Promise<string> {
    return (await this.#db.findContactById(contactId ?? ''))?.DisplayName ?? '';
  }
}
