import { Component, inject, input, signal } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { StateProvider } from '@core/state/state-provider';
import { filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { NewPassword } from '@shared/directives/new-password';
import { EntryCard } from '@shared/entry-card/entry-card';
import { KIT } from '@shared/kit';
import { ResellerAppService } from '../reseller-app-service';

/** As a page it opens a new reseller's account; in a dialog it adds a user to one. */
@Component({
  selector: 'signup',
  imports: [EntryCard, KIT, NewPassword],
  templateUrl: './create-reseller.html',
})
export class CreateReseller {
  /** The account that the user joins. */
  readonly resellerId = input<string>();

  readonly #factory = inject(ModelFactory);
  readonly #resellerAppService = inject(ResellerAppService);
  protected readonly dialog = inject(MatDialogRef, { optional: true });
  protected readonly state = inject(StateProvider);

  protected readonly currentReseller = this.#factory.createReseller();
  protected readonly password = signal('');
  protected readonly noun = this.dialog ? 'user' : 'account';

  protected async createNewUser(): Promise<void> {
    if (this.state.IsBusy) return;
    const reseller = filled(this.#factory.createReseller(), { ...this.currentReseller, ResellerId: this.resellerId() });
    await this.#resellerAppService.createNewReseller(reseller, this.password(), false);
  }
}
