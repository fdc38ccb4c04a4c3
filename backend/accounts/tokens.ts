/** Access tokens: signed, so that nobody can change who they speak for; the key is made at the first start. */
import type { TokenPayload } from '@contract/wire';
import { type JWTPayload, jwtVerify, SignJWT } from 'jose';
import { randomBytes } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { PublicLink } from '../backend';
import { Recent } from '../work/recent';

export interface Claims extends TokenPayload {
  /** The user's `generation` in `CredentialStore` when the token was made. Once that has counted up, the token is void. */
  generation?: number;
  /** The same of the administrator who acts as the user. */
  impersonatorGeneration?: number;
  /** Opens nothing: it shows that `_id` himself acts as somebody else in the page that has it, and may go back there. */
  isWayBack?: boolean;
  /** An operator who runs another tenant than the own one. */
  runsTenant?: boolean;
  /** Opens files and nothing else, since it travels in addresses and cookies. */
  isForMedia?: boolean;
  /** Opens video calls and nothing else, since it is given away to the service that connects them. */
  isForVideo?: boolean;
  link?: PublicLink;
  /** Opens nothing: it says who has signed in before on the device whose id is `_id`. */
  signedIn?: string[];
}

type Signed = Claims & JWTPayload;

const DAY = 24 * 60 * 60;
const SESSION_LIFETIME = 14 * DAY;
const RENEW_AFTER = DAY;
/** Whoever finds a session in which an administrator acts as somebody else has his rights, so it ends after an hour without use. */
const ACTING_RENEW_AFTER = 5 * 60;
const ACTING_LIFETIME = 60 * 60 + ACTING_RENEW_AFTER;
/** A start asks some 40 times with the same token, so the last ones are verified once. */
const REMEMBERED = 5000;

export class Tokens {
  private readonly key: Uint8Array;
  private readonly verified = new Recent<Signed>(REMEMBERED);

  constructor(dataDir: string) {
    const path = join(dataDir, 'token.key');
    if (!existsSync(path)) {
      mkdirSync(dataDir, { recursive: true });
      writeFileSync(path, randomBytes(32), { mode: 0o600 });
    }
    this.key = readFileSync(path);
  }

  sign(claims: Claims, lifetimeInSeconds = claims.impersonator ? ACTING_LIFETIME : SESSION_LIFETIME): Promise<string> {
    return new SignJWT({ ...claims })
      .setProtectedHeader({ alg: 'HS256' })
      .setIssuedAt()
      .setExpirationTime(`${lifetimeInSeconds}s`)
      .sign(this.key);
  }

  /** Nothing when the token is forged, damaged or expired. */
  async read(token: string): Promise<{ claims: Claims; isDueForRenewal: boolean } | undefined> {
    try {
      const { iat = 0, exp: _, ...claims } = await this.verify(token);
      const renewAfter = claims.impersonator ? ACTING_RENEW_AFTER : RENEW_AFTER;
      return { claims, isDueForRenewal: !claims.link && Date.now() / 1000 - iat > renewAfter };
    } catch {
      return undefined;
    }
  }

  private async verify(token: string): Promise<Signed> {
    const known = this.verified.get(token);
    if (known && Date.now() / 1000 < known.exp!) return known;
    const { payload } = await jwtVerify<Claims>(token, this.key, { algorithms: ['HS256'] });
    this.verified.set(token, payload);
    return payload;
  }
}
