import type { Context } from '../frame/context';

// Nothing leaves this machine, so whoever tries the demo has to be shown what would be sent.

export interface Message {
  Recipient: string | undefined;
  /** A text message has none. */
  Subject?: string;
  Copy: string;
}

const ENTITIES: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', '#39': "'", nbsp: ' ' };

let show: ((text: string) => void) | undefined;

export function showMessages(print: typeof show): void {
  show = print;
}

export function messageSent({ db }: Context, message: Message): void {
  db.afterCommit(() => show?.(readable(message)));
}

function readable({ Recipient, Subject, Copy }: Message): string {
  return `To ${Recipient}: ${Subject ?? 'Text message'}\n${/<\/\w+>/.test(Copy) ? textOf(Copy) : Copy}`;
}

/** A mail's words and the addresses of its links. */
function textOf(html: string): string {
  return html
    .replace(/<(style|title)\b.*?<\/\1>/gis, '')
    .replace(/\s+/g, ' ')
    .replace(/<a\b[^>]*\bhref="([^"]*)"[^>]*>(.*?)<\/a>/gi, '$2: $1 ')
    .replace(/<br\b[^>]*>|<\/(?:p|div|tr|li|h\d)>/gi, '\n')
    .replace(/<[^>]*>/g, ' ')
    .replace(/&(#?\w+);/g, (entity, name: string) => ENTITIES[name] ?? entity)
    .replace(/ *\n\s*/g, '\n')
    .replace(/ {2,}/g, ' ')
    .trim();
}
