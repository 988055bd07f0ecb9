import { Injectable } from '@angular/core';
import type { ChatPages, ChatType } from '../chat/chat-pages';

/** The local build fetches nothing from outside, and says so in the chat's place. */
@Injectable()
export class LocalChatPages implements ChatPages {
  address(type: ChatType): string {
    const page = `<!doctype html><html lang="en"><title>Chat</title><meta name="color-scheme" content="light dark">
      <body style="font-family: sans-serif; text-align: center; padding: 9em 2em">
      The ${type === 'AI' ? 'assistant' : 'staff chat'} is not connected in this build.`;
    return `data:text/html;charset=utf-8,${encodeURIComponent(page)}`;
  }
}
