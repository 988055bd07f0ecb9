import { hash, randomBytes } from 'node:crypto';
import { compactVerify, decodeJwt, SignJWT } from 'jose';
import { z } from 'zod';
import type { Database } from '../storage/database';

const EXPIRY_MINS = 12 * 60;

export const claimsSchema = z.object({
  UserId: z.string(),
  Role: z.string(),
  CompanyId: z.string().optional(),
  StoreId: z.string().optional(),
  /** Of a customer: the contact that they are. */
  ContactId: z.string().optional(),
  /** Given only for the password of a marked account, so naming an author at the PIN pad does not bring it. */
  IsAuthor: z.boolean().optional(),
  /** Of a reseller's user: the JSON text of the rights. */
  Auth: z.string().optional(),
  /** Set while a reseller works as a client's store user. */
  ResellerUserId: z.string().optional(),
});
export type Claims = z.infer<typeof claimsSchema>;

/** Signs and checks bearer tokens. The key is made once and kept in the database, so sessions outlive a restart. */
export class Tokens {
  readonly #db: Database;
  readonly #key: Uint8Array;
  readonly #generations = new Map<string | undefined, number>();

  constructor(db: Database) {
    this.#db = db;
    const stored = db.first<{ value: Uint8Array }>(`SELECT value FROM secrets WHERE name = 'token-key'`);
    this.#key = stored?.value ?? randomBytes(32);
    if (!stored) db.put('secrets', { name: 'token-key', value: this.#key });
  }

  issue(claims: Claims): Promise<string> {
    const [gen, pass] = [this.#generationOf(claims.CompanyId), this.#passwordOf(claims)];
    return new SignJWT({ ...claims, ExpiryMins: EXPIRY_MINS, gen, pass })
      .setProtectedHeader({ alg: 'HS256', typ: 'JWT' })
      .setIssuedAt()
      .setExpirationTime(`${EXPIRY_MINS}m`)
      .sign(this.#key);
  }

  /** The claims of a token that is ours and still valid. */
  async verify(token: string): Promise<Claims | undefined> {
    const claims = await this.verifyEvenIfExpired(token);
    if (!claims) return undefined;
    const { exp = 0, gen, pass } = decodeJwt<{ gen: number; pass?: string }>(token);
    const isCurrent = gen >= this.#generationOf(claims.CompanyId) && pass === this.#passwordOf(claims);
    return exp * 1000 > Date.now() && isCurrent ? claims : undefined;
  }

  async verifyEvenIfExpired(token: string): Promise<Claims | undefined> {
    try {
      await compactVerify(token, this.#key, { algorithms: ['HS256'] });
      return claimsSchema.parse(decodeJwt(token));
    } catch {
      return undefined;
    }
  }

  /** Makes every token issued to the company so far count as expired. */
  expireAll(companyId: string): void {
    // By the clock, so that it also passes the generations given before a restart.
    this.#generations.set(companyId, Math.max(this.#generationOf(companyId) + 1, Date.now()));
  }

  /**
   * Anyone can sign up with somebody else's address: once its owner has set a password, earlier tokens are void. A till's
   * goes on, since its staff share it.
   */
  #passwordOf({ Role, UserId }: Claims): string | undefined {
    if (Role !== 'Customer') return undefined;
    const sql = 'SELECT password_hash AS stored FROM accounts WHERE user_id = ?';
    const stored = this.#db.first<{ stored: string | null }>(sql, UserId)?.stored;
    return stored ? hash('sha256', stored) : undefined;
  }

  #generationOf(companyId: string | undefined): number {
    return this.#generations.get(companyId) ?? 0;
  }
}
