import { request as httpRequest } from 'node:http';
import { request as httpsRequest } from 'node:https';
import { z } from 'zod';
import { isWebAddress } from './addresses';
import type { RelayMethod } from '@core/desktop/desktop-channel';

/** Nobody waits for the response, so a silent host must not keep the socket for ever. */
const IDLE_LIMIT_MS = 300_000;

const headerList = z.array(z.object({ Key: z.string(), Value: z.union([z.string(), z.number()]).nullish() }));

export interface RelayedRequest {
  method: RelayMethod;
  address: string;
  body: string;
  /** The JSON text of a list of {Key, Value}, or empty. */
  headersJson: string;
}

function headersOf({ body, headersJson }: RelayedRequest): Record<string, string> {
  const headers = new Map<string, [name: string, value: string]>();
  const set = (name: string, value: string | number) => headers.set(name.toLowerCase(), [name, String(value)]);

  if (body) set('Content-Type', 'application/json');
  for (const { Key, Value } of headersJson ? headerList.parse(JSON.parse(headersJson)) : []) set(Key, Value ?? '');
  // Without a length, the body of a GET or DELETE would be read as the start of another request.
  if (body) set('Content-Length', Buffer.byteLength(body));
  return Object.fromEntries(headers.values());
}

/** Throws what goes wrong before the request leaves; a later failure only reaches `onFailure`. */
export function relay(request: RelayedRequest, onFailure: (error: Error) => void): void {
  if (!isWebAddress(request.address)) throw new Error('Only http and https addresses can be relayed.');

  const url = new URL(request.address);
  const send = url.protocol === 'https:' ? httpsRequest : httpRequest;
  const outgoing = send(url, { method: request.method, headers: headersOf(request), timeout: IDLE_LIMIT_MS });
  outgoing
    .on('response', (response) => response.resume())
    .on('timeout', () => outgoing.destroy(new Error('The host did not answer in time.')))
    .on('error', onFailure)
    .end(request.body || undefined);
}
