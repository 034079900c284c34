// What is stored of the PIN: a hash that recognises it, never the PIN itself. Every comparison takes the same time,
// whatever was typed.
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';
import { z } from 'zod';
import { crypto } from '~/phone/crypto';
import { parseStored } from '../storage/parseStored';

export const DECOY_PIN_KDF = 'pbkdf2-sha256';
const ITERATIONS = 5000;
const VERIFIER_BYTES = 32;
const SALT_BYTES = 16;
const DUMMY_PIN = '73920416';
const DUMMY_SALT = 'c41f70b9a2e85d3361fa0e97';
const TOO_OBVIOUS = ['0000', '1234', '1111'];

const legacySchema = z.object({
  requireToExit: z.unknown().optional().transform(Boolean),
  salt: z.string(),
  createdAt: z.number(),
  kdf: z.undefined().optional(),
  hashedPin: z.string(),
});
const currentSchema = legacySchema.extend({
  kdf: z.literal(DECOY_PIN_KDF),
  iterations: z.int().min(1000).max(1_000_000),
});

/** Without `kdf` it has the old format: one SHA-256 of PIN and salt. */
export type DecoyPinConfig = z.infer<typeof currentSchema> | z.infer<typeof legacySchema>;

/** Everything except a complete hash in a known format counts as none. */
export function parseConfig(text: string | null): DecoyPinConfig | null {
  return text ? (parseStored(currentSchema, text) ?? parseStored(legacySchema, text)) : null;
}

export function isPinFormat(candidate: string | null | undefined): candidate is string {
  return /^[0-9]{4,8}$/.test(candidate ?? '');
}

export function generateSalt(): string {
  return bytesToHex(crypto.randomBytes(SALT_BYTES));
}

export async function createVerifier(pin: string, requireToExit: boolean, createdAt: number): Promise<DecoyPinConfig> {
  const settings = {
    requireToExit,
    salt: generateSalt(),
    createdAt,
    kdf: DECOY_PIN_KDF,
    iterations: ITERATIONS,
  } as const;
  return { ...settings, hashedPin: await hashPin(pin, settings) };
}

type Derivation = { salt: string; kdf: typeof DECOY_PIN_KDF; iterations: number } | { salt: string; kdf?: undefined };

export async function hashPin(pin: string, config: Derivation): Promise<string> {
  return config.kdf ? derive(pin, config.salt, config.iterations) : crypto.sha256(pin + config.salt);
}

async function derive(pin: string, salt: string, iterations: number): Promise<string> {
  return bytesToHex(await crypto.pbkdf2Sha256(utf8ToBytes(pin), utf8ToBytes(salt), iterations, VERIFIER_BYTES));
}

export async function matches(pin: string, config: DecoyPinConfig): Promise<boolean> {
  const typed = await hashPin(pin, config);
  if (!config.kdf) await runEqualizer(config);
  return isSameText(typed, config.hashedPin);
}

/** Takes as long as a comparison, so that the time doesn't show that nothing was compared. */
export async function runEqualizer(config: DecoyPinConfig): Promise<void> {
  if (config.kdf) await derive(DUMMY_PIN, config.salt, config.iterations);
  else await derive(DUMMY_PIN, DUMMY_SALT, ITERATIONS);
}

export function needsUpgrade(config: DecoyPinConfig): boolean {
  return !config.kdf || config.iterations < ITERATIONS;
}

/** Compares every character, so that the time doesn't show where two texts differ. */
export function isSameText(a: string, b: string): boolean {
  let difference = a.length ^ b.length;
  for (let at = 0; at < Math.max(a.length, b.length); at += 1) {
    difference |= (a.charCodeAt(at) || 0) ^ (b.charCodeAt(at) || 0);
  }
  return difference === 0;
}

export const decoyPinUtils = {
  isValidPin: (pin: string) => isPinFormat(pin) && !TOO_OBVIOUS.includes(pin),
  formatPinDisplay: (pin: string) => '•'.repeat(pin.length),
  /** Six digits. */
  generateSecurePin(): string {
    const number = Number.parseInt(bytesToHex(crypto.randomBytes(4)), 16);
    return String(100_000 + (number % 900_000));
  },
};
