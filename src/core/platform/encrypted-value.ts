/** Values that only this installation can read. */
import { decryptText, encryptText } from './encryption';
import { installationPhrase } from './installation-phrase';
import { packValue, unpackValue } from './packed-value';

/**
 * A fresh salt goes into each text, so equal values give different texts: compare them after
 * `decryptValue`, not before.
 */
export const encryptValue = async (value: unknown): Promise<string> =>
  encryptText(await packValue(value), await installationPhrase());

export const decryptValue = async (encrypted: string): Promise<unknown> =>
  unpackValue(await decryptText(encrypted, await installationPhrase()));
