import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import type { User } from '@models/user.model';
import { type Observable, switchMap } from 'rxjs';

/** Finds the people of the tenant. */
@Injectable({ providedIn: 'root' })
export class UsersService {
  private readonly broker = inject(BrokerService);

  /** Who works in a store. */
  getUsersByLocation(locationId: string): Observable<User[]> {
    return this.broker.getAll<User>({
      collectionName: 'user',
      customFilter: { locationRef: locationId },
      limit: -1,
      noCount: true,
    });
  }

  /** Who looks after a store, by its name or by its type; with `userTags` only those who bear one of them. */
  getGeofilterUsers(locationId: string, userTags?: string[] | null): Observable<User[]> {
    return this.broker.getById('locations', locationId, ['typeRef']).pipe(
      switchMap((location) => {
        const ofType = location?.['typeRef'] ? [{ locationtypesRef: location['typeRef'] }] : [];
        const where = { or: [{ locationsRef: locationId }, ...ofType] };
        return this.broker.getAll<User>({
          collectionName: 'user',
          customFilter: userTags?.length ? { tags: { inq: userTags } } : null,
          subQuery: { collectionName: 'geofilters', where, field: '_id', values: 'userRef' },
          limit: -1,
          noCount: true,
        });
      }),
    );
  }
}
