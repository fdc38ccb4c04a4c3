import { Injectable, inject } from '@angular/core';
import type { ShortLink } from '@contract/stores';
import { RequestService, succeeded } from '@core/data/request.service';
import { type Observable, map, of, switchMap } from 'rxjs';
import { ConfigService } from '../config.service';

const PHONES = { and: [{ property: 'agent.platform', operator: 'in', values: ['smartphone', 'tablet'] }] };

/** Short links to long addresses, for messages and posters. */
@Injectable({ providedIn: 'root' })
export class UrlShortnerService {
  private readonly rq = inject(RequestService);
  private readonly config = inject(ConfigService);

  private get address(): string {
    return `${this.config.externalUrl}api/rebrandly`;
  }

  /**
   * Creates a short link; with `linkId` it changes the destination of that link. Answers the long address when there is no
   * short one.
   */
  get(destination: string, title = '', linkId?: string | null): Observable<string> {
    const url = linkId ? `${this.address}/${encodeURIComponent(linkId)}` : this.address;
    return this.rq.post<Partial<ShortLink>>({ url, body: { title, destination } }).pipe(
      map((link) => succeeded(link)),
      switchMap(({ id, shortUrl }) => this.leadPhones(destination, id).pipe(map(() => shortUrl ?? destination))),
    );
  }

  /** Leads phones that open the link to the mobile client, where there is one. */
  private leadPhones(address: string, linkId?: string): Observable<unknown> {
    const destination = this.config.getMobileUrl(address);
    if (!destination || !linkId) return of(null);
    const url = `${this.address}/${encodeURIComponent(linkId)}/rules`;
    return this.rq.post({ url, body: { destination, condition: PHONES } }).pipe(map((rule) => succeeded(rule)));
  }

  /** Changes the destination of a short link, or creates a link when there is none yet. */
  update(shortUrl: string | null | undefined, destination: string, title = ''): Observable<string> {
    const known = shortUrl ? this.getDetailRaw(shortUrl) : of(null);
    return known.pipe(switchMap((link) => this.get(destination, title, link?.id)));
  }

  delete(shortUrl: string): Observable<unknown> {
    return this.getDetailRaw(shortUrl).pipe(
      switchMap((link) => (link ? this.rq.delete({ url: `${this.address}/${encodeURIComponent(link.id)}` }) : of(null))),
    );
  }

  /** The destination of a short link; the link itself when the service does not know it. */
  getDetail(shortUrl: string): Observable<string> {
    return this.getDetailRaw(shortUrl).pipe(map((link) => link?.destination ?? shortUrl));
  }

  getDetailRaw(shortUrl: string): Observable<ShortLink | null> {
    const end = shortUrl.lastIndexOf('/');
    const slashtag = shortUrl.slice(end + 1);
    const params = Object.entries({ 'domain.fullName': shortUrl.slice(0, end), slashtag, limit: 10 });
    return this.rq
      .get<ShortLink[]>({ url: this.address, params: params.map(([name, value]) => ({ name, value })) })
      .pipe(map((links) => (Array.isArray(links) && links.find((link) => link.slashtag === slashtag)) || null));
  }
}
