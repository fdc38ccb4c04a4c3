/** Pages for frames. A frame sends no token, so whoever has the address opens the page, for some minutes. */
import { randomBytes } from 'node:crypto';
import { notFound } from './errors';

/** These pages run no scripts and load nothing. */
export const PAGE_HEADERS = {
  'cache-control': 'no-store',
  'content-security-policy': "default-src 'none'; style-src 'unsafe-inline'",
};

export class PassingPages<Page> {
  private readonly pages = new Map<string, { page: Page; expires: number }>();

  constructor(private readonly minutes = 5) {}

  /** Keeps the page and answers the secret part of its address. */
  open(page: Page): string {
    for (const [secret, { expires }] of this.pages) {
      // The others were opened later.
      if (expires >= Date.now()) break;
      this.pages.delete(secret);
    }
    const secret = randomBytes(24).toString('base64url');
    this.pages.set(secret, { page, expires: Date.now() + this.minutes * 60_000 });
    return secret;
  }

  of(secret = ''): Page {
    const found = this.pages.get(secret);
    if (!found || found.expires < Date.now()) throw notFound('This page has expired');
    return found.page;
  }
}
