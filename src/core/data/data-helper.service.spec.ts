/*
 * Checks how the helper merges chosen filters and sorts into those of a list, and which users it
 * proposes. The session service is the real one, filled by the last test and cleared after each,
 * while sign-in, configuration and users are stubs with fixed answers. That makes the expected
 * groups and the order of users traceable by hand.
 */
import { TestBed } from '@angular/core/testing';
import { ConfigService } from '@core/services/config.service';
import { UsersService } from '@core/services/users.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { is } from '@models/filters';
import type { FieldFilter } from '@models/sorts-and-filters';
import { of } from 'rxjs';
import { DataHelperService } from './data-helper.service';

const chosen = (fieldfiltername: string, values: unknown[]): FieldFilter => ({
  fieldname: fieldfiltername,
  fieldfiltername,
  type: 'autocomplete',
  values,
});

describe('DataHelperService', () => {
  // The first name equals the id and the last name is the same for everyone, so sorting by display
  // name should follow the ids.
  const people = (...ids: string[]) => of(ids.map((_id) => ({ _id, firstName: _id, lastName: 'x' })));
  const getGeofilterUsers = vi.fn(() => people('f', 'a', 'g'));
  let helper: DataHelperService;
  let session: SessionService;

  beforeEach(() => {
    const users = { getUsersByLocation: () => people('b', 'a', 'me', 'c'), getGeofilterUsers };
    // An administrator outside the demo is what lets the missions test reach the branch that
    // removes null owners.
    TestBed.configureTestingModule({
      providers: [
        { provide: AuthenticationService, useValue: { isAdmin: () => true } },
        { provide: ConfigService, useValue: { isDemo: false } },
        { provide: UsersService, useValue: users },
      ],
    });
    helper = TestBed.inject(DataHelperService);
    session = TestBed.inject(SessionService);
  });
  afterEach(() => session.clear());

  it('adds what people chose to every group', () => {
    const filters = [[is('a', 'eq', 1)], [is('b', 'eq', 2)]];
    const tags = is('tags', 'inq', ['new']);
    expect(helper.mergeAdvancedFilters(filters, [chosen('tags', ['new'])], 'contacts')).toEqual([
      [is('a', 'eq', 1), tags],
      [is('b', 'eq', 2), tags],
    ]);
    // Without groups of its own, a list still gets one group for the chosen condition.
    expect(helper.mergeAdvancedFilters(null, [chosen('tags', ['new'])], 'contacts')).toEqual([[tags]]);
    expect(helper.mergeAdvancedFilters(filters, [], 'contacts')).toEqual(filters);
  });

  it('counts plans that say nothing as active, and shows administrators the missions of people', () => {
    expect(helper.mergeAdvancedFilters([], [chosen('isActive', [true])], 'plans')).toEqual([[is('isActive', 'neq', false)]]);
    const owned = [[is('ownerRef', 'inq', ['me', null])]];
    expect(helper.mergeAdvancedFilters(owned, [], 'missions')).toEqual([[is('ownerRef', 'inq', ['me'])]]);
    // With a chosen `descriptionRef`, the null among the owners stays.
    expect(helper.mergeAdvancedFilters(owned, [chosen('descriptionRef', ['c'])], 'missions')[0][0]).toEqual(owned[0][0]);
  });

  it('puts the chosen order first', () => {
    const base = [
      { colId: 'title', sort: 'desc' },
      { colId: '_lmt', sort: 'desc' },
    ];
    expect(helper.mergeAdvancedSorts(base, [{ colId: 'title', sort: 'asc' }])).toEqual([
      { colId: 'title', sort: 'asc' },
      base[1],
    ]);
  });

  it('proposes the user, then some colleagues of the selected location', async () => {
    session.user = { _id: 'me', username: 'me', secret: 'x' };
    // A user alone is not enough: without a selected location the answer is empty.
    expect(await helper.getAdditionalUsers()).toEqual([]);
    session.selectedLocation = { _id: 'store' };
    const users = await helper.getAdditionalUsers({ userTags: ['night'] });
    // The merged ids are b, a, me, c, f, g. The cut to five drops g, then the user is taken out,
    // the rest is sorted backwards to f, c, b, a, and the user is put in front.
    expect(users.map(({ _id }) => _id)).toEqual(['me', 'f', 'c', 'b', 'a']);
    expect(users[0]).not.toHaveProperty('secret');
    expect(getGeofilterUsers).toHaveBeenCalledWith('store', ['night']);
  });
});
