/** The automatic assistant, or the support staff. */
export type ChatType = 'AI' | 'Us';

/** The pages of the support chats, which are shown in a frame. Their addresses are trusted. */
export abstract class ChatPages {
  /** Off where there is nobody to talk to, as in the local build. The chat then opens only when it is asked for. */
  abstract readonly isConnected: boolean;
  abstract address(type: ChatType): string;
}
