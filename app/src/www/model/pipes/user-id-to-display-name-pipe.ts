/*
 * Turns a user id into a name to show, looking it up in the state afresh on each call. A missing
 * id is answered at once, without a lookup or a log entry.
 */
import { inject, Injectable, Pipe, type PipeTransform } from '@angular/core';
import { LogProvider } from '@core/log/log-provider';
import { StateProvider } from '@core/state/state-provider';

@Injectable({ providedIn: 'root' })
@Pipe({ name: 'useridtodisplayname' })
export class UserIdToDisplayNamePipe implements PipeTransform {
  readonly #logProvider = inject(LogProvider);
  readonly #stateProvider = inject(StateProvider);

  /** A record without a user was made by the customer or, with the label "App", by the online service. */
  transform(userId: string | null | undefined, noUserLabel = 'Customer'): string {
    if (!userId) return noUserLabel === 'App' ? `${this.#stateProvider.appName} - Online` : 'Customer';
    this.#logProvider.log('Converting userid to display name');
    const name = this.#nameOf(userId);
    this.#logProvider.log(`UserId: ${userId} converted to display name: ${name}`);
    return name;
  }

  #nameOf(userId: string): string {
    const { Company, Store, appName } = this.#stateProvider;
    // Without a company, only the store's own users can be searched, and an unknown id gives an
    // empty name.
    if (!Company) return Store?.StoreUsers.find((user) => user.UserId === userId)?.User?.DisplayName ?? '';
    if (!Company.Users?.length) return '';
    // Here the company's users are known, so an id that is not among them is shown as the app's
    // name.
    return Company.Users.find((user) => user.UserId === userId)?.DisplayName ?? appName;
  }
}
