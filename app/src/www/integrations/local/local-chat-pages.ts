import { Injectable } from '@angular/core';
import type { ChatPages, ChatType } from '../chat/chat-pages';
import { notConnectedPage } from './not-connected';

/** The local build fetches nothing from outside, and says so in the chat's place. */
@Injectable()
export class LocalChatPages implements ChatPages {
  readonly isConnected = false;

  address(type: ChatType): string {
    return notConnectedPage(type === 'AI' ? 'The assistant' : 'The staff chat');
  }
}
