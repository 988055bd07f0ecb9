// The protected form of a PIN is "pbkdf2$<rounds>$<salt>$<hash>". The local back-end uses this file too.

const SCHEME = 'pbkdf2';
/** Few enough that the pad can try a PIN against fifty users between two taps. */
const ROUNDS = 5_000;

/** A till served over plain HTTP on the shop's network does not have it. */
const { subtle } = crypto as Partial<typeof crypto>;
const loadReplacement = () => Promise.all([import('@noble/hashes/pbkdf2'), import('@noble/hashes/sha2')]);
// The network may be down by the time a PIN is entered.
if (!subtle) loadReplacement().catch(() => undefined);

export async function hashPin(pin: string): Promise<string> {
  return derive(pin, ROUNDS, toHex(crypto.getRandomValues(new Uint8Array(16))));
}

/** Tells a stored PIN from one that was just typed, which is only digits. */
export function isPinHash(value: string | null | undefined): value is string {
  return /^pbkdf2\$[1-9]\d{0,5}\$[0-9a-f]+\$[0-9a-f]+$/.test(value ?? '');
}

export async function verifyPin(pin: string, stored: string | null | undefined): Promise<boolean> {
  if (!pin || !isPinHash(stored)) return false;
  const [, rounds, salt = ''] = stored.split('$');
  return (await derive(pin, Number(rounds), salt)) === stored;
}

async function derive(pin: string, rounds: number, salt: string): Promise<string> {
  const encoder = new TextEncoder();
  const hash = await stretch(encoder.encode(pin), encoder.encode(salt), rounds);
  return [SCHEME, rounds, salt, toHex(hash)].join('$');
}

async function stretch(
  pin: Uint8Array<ArrayBuffer>,
  salt: Uint8Array<ArrayBuffer>,
  iterations: number,
): Promise<Uint8Array> {
  if (!subtle) {
    const [{ pbkdf2 }, { sha256 }] = await loadReplacement();
    return pbkdf2(sha256, pin, salt, { c: iterations, dkLen: 32 });
  }
  const key = await subtle.importKey('raw', pin, 'PBKDF2', false, ['deriveBits']);
  const algorithm = { name: 'PBKDF2', hash: 'SHA-256', iterations, salt };
  return new Uint8Array(await subtle.deriveBits(algorithm, key, 256));
}

function toHex(bytes: Uint8Array): string {
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
}
