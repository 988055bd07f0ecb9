/*
 * Makes salted scrypt hashes of passwords in the text form `salt:hash`, and checks a typed
 * password by deriving it again with the stored salt.
 */
import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';

const HASH_BYTES = 32;
const derive = promisify<string, string, number, Buffer>(scrypt);

export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16).toString('hex');
  return `${salt}:${(await derive(password, salt, HASH_BYTES)).toString('hex')}`;
}

/** For a route's input: hashing takes its time, and so comes before the database transaction. */
export async function withHash(text: string): Promise<{ text: string; hash: string }> {
  return { text, hash: await hashPassword(text) };
}

export async function isPassword(password: string, stored: string): Promise<boolean> {
  const [salt = '', hash = ''] = stored.split(':');
  // `timingSafeEqual` throws on unequal lengths, so the stored half must decode to exactly
  // HASH_BYTES bytes.
  return timingSafeEqual(await derive(password, salt, HASH_BYTES), Buffer.from(hash, 'hex'));
}
