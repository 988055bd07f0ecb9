/*
 * Reads the chat addresses from the shared state at each call and keeps no copy. Any type but "AI"
 * gets the staff chat.
 */
import { inject, Injectable } from '@angular/core';
import { StateProvider } from '@core/state/state-provider';
import type { ChatPages, ChatType } from './chat-pages';

/** The brand's assistant and its Bitrix24 staff chat. */
@Injectable()
export class HostedChatPages implements ChatPages {
  readonly isConnected = true;

  readonly #stateProvider = inject(StateProvider);

  address(type: ChatType): string {
    return type === 'AI' ? this.#stateProvider.AIChatLink : this.#stateProvider.UsChatLink;
  }
}
