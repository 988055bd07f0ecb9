/** The automatic assistant, or the support staff. */
export type ChatType = 'AI' | 'Us';

/** The pages of the support chats, which are shown in a frame. Their addresses are trusted. */
export abstract class ChatPages {
  abstract address(type: ChatType): string;
}
