import { escapeHtml } from '@core/utilities/escape-html';

/** Makes each kind of tag value safe for the place where the filled template goes. */
export interface Encoder {
  /** Text taken from a record. */
  value(text: string): string;
  /** HTML that we generated; the record values inside it are escaped already. */
  markup(html: string): string;
  /** The JSON text of a whole record. */
  json(text: string): string;
}

const unchanged = (text: string) => text;
const escapeJson = (text: string) => JSON.stringify(text).slice(1, -1);
/** Half a surrogate pair, as a cut-off emoji leaves, would make `encodeURIComponent` throw. */
const escapeUrl = (text: string) => encodeURIComponent(text.replace(/\p{Surrogate}/gu, '\uFFFD'));
const escapeHeader = (text: string) => text.replace(/[\u0100-\u{10FFFF}]+/gu, escapeUrl);

export const Encoders = {
  /** Text messages, subjects and print lines. */
  text: { value: unchanged, markup: unchanged, json: unchanged },
  /** Anything shown as HTML, even when its template holds no closing tag. */
  html: { value: escapeHtml, markup: unchanged, json: escapeHtml },
  /** The address of an HTTP request. */
  url: { value: escapeUrl, markup: escapeUrl, json: escapeUrl },
  /** A request header, which cannot be sent with a character beyond Latin-1. */
  header: { value: escapeHeader, markup: escapeHeader, json: escapeHeader },
  /** JSON text in which every tag stands inside a string, such as a request's headers. */
  json: { value: escapeJson, markup: escapeJson, json: escapeJson },
  /** A JSON request body, in which a whole record goes in as JSON. */
  jsonBody: { value: escapeJson, markup: escapeJson, json: unchanged },
} satisfies Record<string, Encoder>;
