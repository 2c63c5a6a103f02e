import * as Crypto from 'expo-crypto';

/** Bytes from the system's cryptographic source. */
export const randomBytes = (count: number): Uint8Array => Crypto.getRandomValues(new Uint8Array(count));

export const uuid = (): string => Crypto.randomUUID();
