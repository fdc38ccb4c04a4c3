/*
 * Builds loaders for paged lists of users that set a small group in front of the first page. The
 * group is either given by ids or found from the user's `locationRef` and his channels. The pages
 * that follow come from the broker without the people of that group, so that nobody stands in the
 * list twice.
 */
import { Injectable, inject } from '@angular/core';
import type { Where } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { orWithoutNetwork } from '@core/data/failures';
import { UsersService } from '@core/services/users.service';
import { SessionService } from '@core/session/session.service';
import { once } from '@helpers/async';
import { User } from '@models/user.model';
import type { CustomDataLoader } from '@shell/lists/grid-inputs';
import { defer, firstValueFrom } from 'rxjs';
import { ChannelService } from './channel.service';

const MOST_COLLEAGUES = 15;
/**
 * Goes to the request for channels, not for people: one channel with many members can bring more
 * partners than this.
 */
const MOST_PARTNERS = 8;
const LAST_SEEN_FIRST = [{ colId: 'lastSeen', sort: 'desc' }];
const FIELDS = [...User.getSimpleFields(), 'location', 'locationRef'];

/** Puts the people whom the user most likely looks for first in long lists. */
@Injectable({ providedIn: 'root' })
export class NearPeopleService {
  private readonly broker = inject(BrokerService);
  private readonly users = inject(UsersService);
  private readonly channels = inject(ChannelService);
  private readonly session = inject(SessionService);

  /** When the user chooses people for a call: first those of his own store, and those with whom he wrote last. */
  nearFirst(): CustomDataLoader {
    return this.beginWith(() => this.findNear());
  }

  /** When the user changes who takes part in something: first those who take part already. */
  membersFirst(ids: readonly string[]): CustomDataLoader {
    return this.beginWith(() => this.read({ _id: { inq: ids } }, ids.length));
  }

  /** Searches are left as they are: they find all people alike. */
  private beginWith(find: () => Promise<User[]>): CustomDataLoader {
    // Made once for each loader, outside the function that runs for each page: all pages must
    // leave out the same people, or the offsets would shift between them.
    const readNear = once(find);
    return async ({ currentPage, pageSize, filters, search }) => {
      const near = search ? [] : await firstValueFrom(defer(readNear).pipe(orWithoutNetwork([])));
      // Later pages leave the near people out as well. `skip` therefore counts only the others and
      // needs no correction for those in front.
      const customFilter = { and: [this.users.getCustomFilterNoAdmin(), { _id: { nin: near.map(({ _id }) => _id) } }] };
      const page = { skip: currentPage * pageSize, limit: pageSize, sorts: LAST_SEEN_FIRST, fields: FIELDS };
      const query = { collectionName: 'user', filters, search, customFilter, ...page };
      const { data, count } = await firstValueFrom(this.broker.getAll<User>(query));
      // The first page may be longer than `pageSize`: with 20 near people and 50 rows from the
      // broker it has 70, while `read` stays 50 and `total` is `count` plus 20.
      return { data: currentPage ? data : [...near, ...data], total: count + near.length, read: data.length };
    };
  }

  private read(customFilter: Where, limit: number): Promise<User[]> {
    const query = { collectionName: 'user', customFilter, fields: FIELDS, sorts: LAST_SEEN_FIRST, limit } as const;
    return firstValueFrom(this.broker.getAll<User>({ ...query, noCount: true }));
  }

  private async findNear(): Promise<User[]> {
    const { user, userId } = this.session;
    const locationRef = user?.['locationRef'];
    const read = (where: Where, limit: number): Promise<User[]> =>
      this.read({ and: [this.users.getCustomFilterNoAdmin(), { _id: { neq: userId } }, where] }, limit);
    // Neither request needs the other, so they run together. Without a `locationRef` no colleagues
    // are requested.
    const [colleagues, chats] = await Promise.all([
      locationRef ? read({ locationRef }, MOST_COLLEAGUES) : [],
      firstValueFrom(
        this.channels.getChannelsByUser('channel', this.channels.getFilters(), MOST_PARTNERS).pipe(orWithoutNetwork([])),
      ),
    ]);
    // Someone who shares two channels with the user is in here twice.
    const ids = chats.flatMap(({ usersRef = [] }) => usersRef.filter((id) => id !== userId));
    const others = ids.filter((id) => !colleagues.some(({ _id }) => _id === id));
    const partners = others.length ? await read({ _id: { inq: others } }, others.length) : [];
    // The broker returns partners by `lastSeen`, so the order of the channels is restored here.
    // With `others` as bob, eva, bob, `indexOf` finds bob at 0 and eva at 1, whatever came first.
    return [...colleagues, ...partners.sort((one, other) => others.indexOf(one._id) - others.indexOf(other._id))];
  }
}
