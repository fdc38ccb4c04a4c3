import { Injectable, inject } from '@angular/core';
import type { OutsidePhoto, PhotoSearchAnswer } from '@contract/outside';
import type { PagedResult } from '@core/data/broker-options';
import { RequestService } from '@core/data/request.service';
import { type Observable, firstValueFrom, map } from 'rxjs';
import { ConfigService } from '../config.service';

export interface StockPhoto {
  _id: string;
  title: string;
  /** The address of the photo. */
  value: string;
  thumb: string;
}

/** Free photos of an outside service. */
@Injectable({ providedIn: 'root' })
export class UnsplashService {
  private readonly rq = inject(RequestService);
  private readonly config = inject(ConfigService);

  get unsplashUrl(): string {
    return `${this.config.externalUrl}api/unsplash`;
  }

  getAll(search: string | null | undefined, skip: number, limit: number): Observable<PagedResult<StockPhoto>> {
    return this.getUnsplashPhotosExternal(search, skip, limit).pipe(
      map((answer) => {
        const found = answer as Partial<PhotoSearchAnswer>;
        // The service does not tell how many photos of the day there are.
        const count = search ? (found.total ?? 0) : 100;
        const photos = (search ? found.results : (answer as OutsidePhoto[])) ?? [];
        return { count, data: photos.map(toStockPhoto) };
      }),
    );
  }

  /**
   * The photo in full size; undefined when there is none. The request carries the session's token only to the client's own
   * servers.
   */
  async download(id: string): Promise<Blob | undefined> {
    const { urls } = await firstValueFrom(this.getUnsplashPhotoExternal(id));
    return urls?.full ? new Blob([await firstValueFrom(this.rq.getBinaryContent(urls.full))], { type: 'image/jpeg' }) : undefined;
  }

  getUnsplashPhotosExternal(
    search: string | null | undefined,
    skip: number,
    limit: number,
  ): Observable<PhotoSearchAnswer | OutsidePhoto[]> {
    const list = search ? `search/photos?query=${encodeURIComponent(search)}&` : 'photos?';
    return this.rq.get({ url: `${this.unsplashUrl}/${list}per_page=${limit}&page=${skip / limit + 1}` });
  }

  getUnsplashPhotoExternal(id: string): Observable<Partial<OutsidePhoto>> {
    return this.rq.get({ url: `${this.unsplashUrl}/photos/${encodeURIComponent(id)}` });
  }
}

const toStockPhoto = ({ id, description, alt_description, urls }: OutsidePhoto): StockPhoto => ({
  _id: id,
  title: description || alt_description || 'photo',
  value: `${urls.raw}&id=${id}`,
  thumb: urls.thumb,
});
