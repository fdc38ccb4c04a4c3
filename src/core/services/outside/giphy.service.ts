/*
 * Asks for animated pictures through the client's external address and turns each answer into a
 * page of records with a total count. Paging is left to the caller, whose `skip` and `limit` go
 * out as offset and limit.
 */
import { Injectable, inject } from '@angular/core';
import type { GifAnswer } from '@contract/outside';
import type { PagedResult } from '@core/data/broker-options';
import { RequestService } from '@core/data/request.service';
import { type Observable, map } from 'rxjs';
import { ConfigService } from '../config.service';

export interface Gif {
  _id: string;
  title: string;
  embed_url: string;
  preview_url: string;
  type: string;
}

/** Animated pictures; `type` is "gifs" or "stickers". Without a search, those that many people send. */
@Injectable({ providedIn: 'root' })
export class GiphyService {
  private readonly rq = inject(RequestService);
  private readonly config = inject(ConfigService);

  /**
   * An answer without data becomes an empty page with count 0. `embed_url` holds the downsized
   * picture where there is one, so both addresses fall back to the embedding address only when
   * their own size is missing.
   */
  getAll(search: string | null | undefined, skip: number, limit: number, type = 'gifs'): Observable<PagedResult<Gif>> {
    return this.getExternalGiphyAll(search, skip, limit, type).pipe(
      map(({ data, pagination }) => ({
        count: (data && pagination?.total_count) ?? 0,
        data: (data ?? []).map(({ id, title, embed_url, images, type: kind }) => ({
          _id: id,
          title: title || 'gif',
          embed_url: images?.downsized?.url || embed_url,
          preview_url: images?.fixed_width_small?.url || embed_url,
          type: kind,
        })),
      })),
    );
  }

  getExternalGiphyAll(search: string | null | undefined, skip: number, limit: number, type = 'gifs'): Observable<GifAnswer> {
    // An empty search counts as none, too.
    const list = search ? 'search' : 'trending';
    // Encoding keeps the text in one parameter: "cats & dogs" is sent as cats%20%26%20dogs.
    const wanted = search ? `&q=${encodeURIComponent(search)}` : '';
    return this.rq.get({ url: `${this.config.externalUrl}api/giphy/${type}/${list}?&limit=${limit}&offset=${skip}${wanted}` });
  }
}
