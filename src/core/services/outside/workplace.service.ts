/*
 * Sends requests about groups to the `workplace` paths of the configured API, and copies the `id`
 * of each group to `_id`, the key that rows of collections have.
 */
import { Injectable, inject } from '@angular/core';
import type { SocialGroup } from '@contract/outside';
import { RequestService } from '@core/data/request.service';
import { type Observable, map } from 'rxjs';
import { ConfigService } from '../config.service';

/** The groups of the company's social network, to which posts can be sent as well. */
@Injectable({ providedIn: 'root' })
export class WorkplaceService {
  private readonly rq = inject(RequestService);
  private readonly config = inject(ConfigService);

  getAllGroups(): Observable<{ data: (SocialGroup & { _id: string })[] }> {
    // One request with this limit is all that is made, so the outside list searches and pages only
    // within that answer.
    const body = { query: { limit: 20, fields: 'icon, name, cover, description' } };
    // An answer without `data` becomes an empty list.
    return this.rq
      .post<{ data?: SocialGroup[] }>({ url: `${this.config.apiUrl}workplace/getGroups`, body })
      .pipe(map(({ data = [] }) => ({ data: data.map((group) => ({ ...group, _id: group.id })) })));
  }

  postOnGroup(groupIds: string[], options: Record<string, unknown>): Observable<unknown> {
    return this.rq.post({ url: `${this.config.apiUrl}workplace/post`, body: { groupIds, options } });
  }
}
