/*
 * Turns a stored request template into the URL, body and headers to send. The headers are filled
 * first, because the content type among them picks the encoder for the body. The caller supplies
 * the tag replacement, so nothing here depends on the kind of record.
 */
import { parseList } from '@model/json-twins';
import { type Encoder, Encoders } from '@model/tags/encoders';
import type { HttpRequestTemplate, RequestHeader } from '@model/templates/http-request-template';

export interface FilledRequest {
  url: string;
  body: string;
  headers: RequestHeader[];
}

/** A record's tag replacement. */
export type Fill = (text: string, encoder: Encoder) => string;

/** Each value is encoded for the place where it lands, so a customer's name cannot reshape the request. */
export function fillRequest(template: HttpRequestTemplate, fill: Fill): FilledRequest {
  // A run of line breaks becomes one space, so a value cannot begin a header of its own. A missing
  // text counts as empty.
  const fillLine = (text: string) => fill(String(text ?? ''), Encoders.header).replace(/[\r\n]+/g, ' ');
  const headers = parseList<RequestHeader>(template.RequestHeaders).map(({ Key, Value }) => ({
    Key: fillLine(Key),
    Value: fillLine(Value),
  }));
  return {
    url: fill(template.Template, Encoders.url),
    body: fill(template.RequestBody, bodyEncoder(contentTypeOf(headers))),
    headers,
  };
}

export function contentTypeOf(headers: RequestHeader[]): string | undefined {
  // The last match wins.
  return headers.findLast(({ Key }) => Key.toLowerCase() === 'content-type')?.Value;
}

function bodyEncoder(contentType = 'application/json'): Encoder {
  if (/json/i.test(contentType)) return Encoders.jsonBody;
  if (/urlencoded/i.test(contentType)) return Encoders.url;
  return /xml|html/i.test(contentType) ? Encoders.html : Encoders.text;
}
