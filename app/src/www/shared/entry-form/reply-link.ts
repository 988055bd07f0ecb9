const TAG = '{ReplyLink}';

/** The message with a last line for the link that the back-end makes, unless it has the link already. */
export function withReplyLink(message: string | null | undefined): string {
  const text = message ?? '';
  if (text.includes(TAG)) return text;
  return `${text}${!text || text.endsWith('\n') ? '' : '\n'}Reply: ${TAG}`;
}
