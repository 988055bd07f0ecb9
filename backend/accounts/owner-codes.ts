import { hash, randomInt, randomUUID } from 'node:crypto';
import dayjs from 'dayjs';
import type { CompanyContext, StoreContext } from '../frame/context';
import { sendFromService } from '../messaging/service-messages';
import { Collection } from '../storage/records';
import { users } from '../stores/store-records';
import { userNameOf } from './accounts';

const LIFE_MINUTES = 30;
const MAX_TRIES = 5;

export type Purpose = 'reset the store' | 'delete the account';

/** The codes with which the owner confirms what cannot be undone. */
const codes = new Collection<{
  Purpose: Purpose;
  StoreId: string;
  CodeHash: string;
  ExpiresAt: string;
  WrongTries: number;
  IsUsed: boolean;
}>({ controller: 'OwnerCodes', key: 'UrlId', owner: 'company', defaults: { WrongTries: 0, IsUsed: false } });

const hashOf = (urlId: string, code: string) => hash('sha256', `${urlId}:${code.trim()}`);

/** The log-in name of the company's first user. A user's `Email` will not do, because any staff call can change it. */
function founderAddress(context: CompanyContext): string | undefined {
  const [founder] = users.list(context);
  return founder && userNameOf(context, founder.UserId);
}

/** From the service itself: the company's own outbox can be read by its staff. */
export function mailFounder(context: CompanyContext, mail: { Subject: string; Copy: string }): boolean {
  const Recipient = founderAddress(context);
  if (Recipient) sendFromService(context, { ...mail, Recipient });
  return !!Recipient;
}

/** Gives the id of the request; none when there is nobody to write to. */
export function sendCode(context: StoreContext, Purpose: Purpose, about: string): string | undefined {
  const [UrlId, code] = [randomUUID(), String(randomInt(100_000, 1_000_000))];
  const Copy = `Your code to ${Purpose} is ${code}. It is for ${about}, and lasts ${LIFE_MINUTES} minutes.`;
  if (!mailFounder(context, { Subject: `Your code to ${Purpose}`, Copy })) return undefined;

  const ExpiresAt = dayjs(context.now).add(LIFE_MINUTES, 'minutes').toISOString();
  codes.create(context, { UrlId, Purpose, StoreId: context.storeId, CodeHash: hashOf(UrlId, code), ExpiresAt });
  return UrlId;
}

/** Does the work once for the right code, or gives the reason. Nothing is thrown: that would undo the count of tries. */
export function redeemCode(
  context: StoreContext,
  { purpose, urlId, code }: { purpose: Purpose; urlId: string; code: string },
  work: () => void,
): { error: string } | undefined {
  const request = codes.find(context, urlId);
  const isOurs = request?.Purpose === purpose && request.StoreId === context.storeId;
  if (!isOurs || request.WrongTries >= MAX_TRIES || (!request.IsUsed && request.ExpiresAt < context.now))
    return { error: 'The code has expired. Please ask for a new one.' };
  if (request.CodeHash !== hashOf(urlId, code)) {
    codes.update(context, request, { WrongTries: request.WrongTries + 1 });
    return { error: 'The code is not right.' };
  }
  if (request.IsUsed) return undefined;
  codes.update(context, request, { IsUsed: true });
  work();
  return undefined;
}
