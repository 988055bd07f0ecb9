import type { Context } from '../frame/context';

// Nothing leaves this machine, so whoever tries the demo has to be shown what would be sent.

export interface Message {
  Recipient: string | undefined;
  /** A text message has none. */
  Subject?: string;
  Copy: string;
}

const ENTITIES: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', '#39': "'", nbsp: ' ' };

const UNSEEN = ['style', 'title'];
const LINE_ENDS = ['br', '/p', '/div', '/tr', '/li', '/h1', '/h2', '/h3', '/h4', '/h5', '/h6'];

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

/** A mail's words and the addresses of its links. Customers' browsers write mails too, so no pattern here looks far ahead. */
function textOf(html: string): string {
  let [text, href, hidden] = ['', '', ''];
  for (const [, tag, words] of `<>${html}`.matchAll(/<([^<>]*)>?([^<]*)/g)) {
    const name = /^\/?\w*/.exec(tag)?.[0].toLowerCase() ?? '';
    if (name === hidden) hidden = '';
    else if (!hidden && UNSEEN.includes(name)) hidden = `/${name}`;
    if (hidden) continue;
    if (name === 'a') href = /\bhref="([^"]*)"/i.exec(tag)?.[1] ?? '';
    if (name === '/a' && href) text += `: ${href} `;
    text += (LINE_ENDS.includes(name) ? '\n' : ' ') + words.replace(/\s+/g, ' ');
  }
  return text
    .replace(/&(#?\w+);/g, (entity, name: string) => ENTITIES[name] ?? entity)
    .split('\n')
    .map((line) => line.replace(/ +/g, ' ').trim())
    .filter(Boolean)
    .join('\n');
}
