/*
 * Lists a store's API keys and lets the user create, edit and revoke them. A change of store
 * starts a fresh load. Creating and editing ask in the same dialog first, and all three changes go
 * through one method that posts them, tells the outcome and reads the list again. The text of a
 * new key comes with the reply to its creation and is shown and copied from there.
 */
import { Clipboard } from '@angular/cdk/clipboard';
import { Component, effect, inject, input, signal, untracked } from '@angular/core';
import { DialogProvider } from '@core/dialogs/dialog-provider';
import { resultOf } from '@core/dialogs/dialog-result';
import { ToastProvider } from '@core/dialogs/toast-provider';
import { type BackendCall, toQuery } from '@core/http/backend-call';
import { HttpServiceProvider } from '@core/http/http-service-provider';
import { Busy } from '@core/state/busy';
import { StateProvider } from '@core/state/state-provider';
import { dayjs } from '@core/utilities/dates';
import { escapeHtml } from '@core/utilities/escape-html';
import { API_SCOPES } from '@model/access/api-scopes';
import type { ApiKey } from '@model/access/credentials';
import { fillAll, filled } from '@model/entity';
import { ModelFactory } from '@model/model-factory';
import { KIT } from '@shared/kit';
import { LatestLoad } from '@shared/load-state/latest-load';
import { firstValueFrom } from 'rxjs';
import { ApiFilterPipe } from './api-filter-pipe';
import { NewEditApiKey } from './new-edit-api-key';

const KEYS = 'ApiKeysAdmin';
/**
 * An app name that is not listed here is sent as VD by createApiKey.
 */
const PLATFORMS: Partial<Record<string, string>> = { Quillora: 'QL', Kemrith: 'KM' };

/** The keys with which outside applications reach a store. */
@Component({
  selector: 'api-keys-tab',
  imports: [ApiFilterPipe, KIT],
  templateUrl: './api-keys-tab.html',
  styleUrl: '../account.scss',
  host: { class: 'stack' },
})
export class ApiKeysTab {
  readonly storeId = input.required<string>();

  readonly #busy = inject(Busy);
  readonly #clipboard = inject(Clipboard);
  readonly #dialogs = inject(DialogProvider);
  readonly #factory = inject(ModelFactory);
  readonly #http = inject(HttpServiceProvider);
  readonly #toasts = inject(ToastProvider);
  protected readonly state = inject(StateProvider);

  protected readonly load = new LatestLoad({ showsEveryFailure: true });
  protected readonly apiKeys = signal<ApiKey[]>([]);
  protected readonly showActiveApisOnly = signal(true);

  constructor() {
    // Only storeId is tracked. Without untracked, the signals that loadApiKeys reads before its
    // first await would also start the effect again.
    effect(() => {
      this.storeId();
      // One store's keys must not stand under another's name.
      this.load.status.set('loading');
      untracked(() => void this.loadApiKeys());
    });
  }

  protected async loadApiKeys(): Promise<void> {
    const rows = await this.load.run(this.#http.get<object[]>(KEYS, toQuery({ storeId: this.storeId() })));
    // A result that is not an array leaves the keys as they were.
    if (!Array.isArray(rows)) return;
    const keys = fillAll(this.#factory.createApiKey, rows);
    // All its times are UTC's, also where the text does not say so.
    for (const key of keys) key.ExpiresAt &&= dayjs.utc(key.ExpiresAt).toISOString();
    this.apiKeys.set(keys);
  }

  protected async createApiKey(): Promise<void> {
    // Read before the dialog opens, so that the key goes to the store for which it was asked, even
    // if the input changes meanwhile.
    const storeId = this.storeId();
    // A new key starts with every scope ticked, and the dialog gives back those that are still
    // ticked.
    const key = await this.#ask({ Scopes: API_SCOPES.map((scope) => scope.key) }, { isNew: true });
    if (!key) return;
    const owner = { platform: PLATFORMS[this.state.appName] ?? 'VD', storeId, companyId: this.state.Store?.CompanyId };
    const body = { ...owner, scopes: key.Scopes, name: key.Name, expiresAt: key.ExpiresAt };
    // Sent once: a resend after a lost reply would leave a live key that nobody has seen.
    const reply = await this.#change({ path: KEYS, body, retryOnFailure: false }, 'created');
    if (reply?.ApiKey) await this.#handOver(reply.ApiKey);
  }

  protected async editApiKey(listed: ApiKey): Promise<void> {
    const key = await this.#ask(listed, { isNew: false });
    if (!key) return;
    // The scopes are left out, since the dialog lets them be chosen for a new key only.
    const body = { name: key.Name, expiresAt: key.ExpiresAt };
    await this.#change({ path: `${KEYS}/${key.ApiKeyId}/update`, body }, 'updated');
  }

  protected async revokeApiKey(apiKeyId: string): Promise<void> {
    const text = 'Are you sure you want to revoke this API key? <br><br>This action cannot be undone.';
    if (await this.#dialogs.confirm({ title: 'Revoke API Key', text, yes: 'Yes, revoke' }))
      await this.#change({ path: `${KEYS}/${apiKeyId}/revoke` }, 'revoked');
  }

  /**
   * Shows a time in UTC whatever the browser's zone is: in the US English format,
   * 2031-03-04T15:00:00Z reads 03/04/2031 03:00 PM. A key without an expiry reads Never.
   */
  protected inUtc(time: string | null | undefined): string {
    return time ? dayjs.utc(time).format('L hh:mm A') : 'Never';
  }

  #ask(source: object, { isNew }: { isNew: boolean }): Promise<ApiKey | undefined> {
    const dialog = this.#dialogs.openNarrowVarHeight<NewEditApiKey, ApiKey>(NewEditApiKey);
    // The dialog writes into the key that it is given, so it gets a newly made one filled from the
    // source. Closing it without saving then leaves the listed key's name and expiry alone.
    return firstValueFrom(resultOf(dialog, { isNew, currentApiKey: filled(this.#factory.createApiKey(), source) }));
  }

  /** The list is read again also after a failure, because the reply may have been all that was lost. */
  async #change(call: Omit<BackendCall, 'method'>, done: 'created' | 'updated' | 'revoked') {
    const outcome = await this.#busy.during(this.#http.send<{ ApiKey?: string }>({ method: 'POST', ...call }));
    const isDone = outcome?.kind === 'answered';
    if (isDone) this.#toasts.toast(`API Key ${done}.`);
    else this.#toasts.toastError(`The API key could not be ${done}. Please try again.`);
    // Not awaited, so that the message with a new key need not wait for the list.
    void this.loadApiKeys();
    return isDone ? outcome.reply : null;
  }

  async #handOver(keyText: string): Promise<void> {
    // The key is escaped for the HTML of the message, whereas the clipboard gets it just as it
    // came.
    const content = `<b>Your API Key: ${escapeHtml(keyText)}</b><br><br>Please make sure to copy and save the API key now. You will not be able to see it again.`;
    await firstValueFrom(this.#dialogs.showMessage('API Key created', content, 'Copy API Key'));
    if (this.#clipboard.copy(keyText)) this.#toasts.toast('API Key copied to clipboard.');
    else this.#toasts.toastError('The API key could not be copied. Please revoke it and create another.');
  }
}
