import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { dayjs } from '@core/utilities/dates';
import { API_SCOPES } from '@model/access/api-scopes';
import type { ApiKey } from '@model/access/credentials';
import { KIT } from '@shared/kit';

/** Closes with the key that it was given, changed. Only a new key's scopes can be chosen. */
@Component({
  selector: 'new-edit-api-key',
  imports: [KIT],
  templateUrl: './new-edit-api-key.html',
  styles: '.scopes { display: grid; grid-template-columns: repeat(auto-fit, minmax(200px, 1fr)); }',
})
export class NewEditApiKey {
  readonly currentApiKey = input.required<ApiKey>();
  readonly isNew = input(false);

  protected readonly dialog = inject<MatDialogRef<NewEditApiKey, ApiKey>>(MatDialogRef);
  protected readonly apiExpires = linkedSignal(() => !!this.currentApiKey().ExpiresAt);
  /** Never empty, or a ticked box would make a key that lasts for ever. */
  protected readonly expiry = linkedSignal(() => dayjs(this.currentApiKey().ExpiresAt ?? dayjs().add(1, 'year')));
  protected readonly scopes = computed(() =>
    API_SCOPES.map((scope) => ({ ...scope, isTicked: !!this.currentApiKey().Scopes?.includes(scope.key) })),
  );

  protected saveApiKey(): void {
    const key = this.currentApiKey();
    key.ExpiresAt = this.apiExpires() ? this.expiry().toISOString() : null;
    if (this.isNew()) key.Scopes = this.scopes().flatMap((scope) => (scope.isTicked ? scope.key : []));
    this.dialog.close(key);
  }
}
