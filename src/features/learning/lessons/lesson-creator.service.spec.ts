/*
 * Tests LessonCreatorService with a cache in memory, a mocked backend call and a switch for the
 * network. Each test plays lessons and then looks at what is stored, what `syncPending` returns
 * and which calls went out. The mocked status decides the path: 0 and 507 leave a played lesson
 * waiting, 403 and 404 count as refusals.
 */
import { TestBed } from '@angular/core/testing';
import { CacheService } from '@core/data/offline/cache.service';
import { writtenLate$ } from '@core/data/offline/unsent-changes';
import { ProceduresService } from '@core/data/procedures.service';
import { NetworkService } from '@core/services/network.service';
import { SessionService } from '@core/session/session.service';
import { firstValueFrom, of, throwError } from 'rxjs';
import { LessonCreatorService } from './lesson-creator.service';

type Row = { _id: string } & Record<string, unknown>;

describe('attempts at lessons', () => {
  // The fake cache reads this one object by list name, so tests replace single lists in it and not
  // the object.
  const lists: Record<string, Row[]> = {};
  const cache = {
    getDatabaseCollection: async (name: string) => lists[name] ?? [],
    getByIdFromDatabaseCollection: async (name: string, id: string) => lists[name]?.find(({ _id }) => _id === id),
    upsertInDatabaseCollection: async (name: string, row: Row) => {
      lists[name] = [...(lists[name] ?? []).filter(({ _id }) => _id !== row._id), row];
    },
    removeFromDatabaseCollection: async (name: string, id: string) => {
      lists[name] = (lists[name] ?? []).filter(({ _id }) => _id !== id);
    },
  };
  const call = vi.fn();
  const isOffline = vi.fn(() => false);
  let creator: LessonCreatorService;
  // The number becomes the start of the id: 1 gives 'offline_11111111-…'. Tests recognise an
  // attempt by it.
  const play = (number: number, descriptionRef = 'lesson') =>
    firstValueFrom(
      creator.finish({
        _id: `offline_${String(number).repeat(8)}-0000-4000-8000-000000000000`,
        lessonData: {},
        actualDuration: 1,
        lessonDescription: { _id: descriptionRef, lessonType: 'document', points: 10 } as never,
        course: { _id: 'course' },
      }),
    );

  beforeEach(() => {
    // Both names share one empty array at first. The fake cache assigns new arrays when it writes,
    // so the lists part at the first change.
    lists['lessondatas'] = lists['lessons'] = [];
    lists['courses'] = [{ _id: 'course', missiondescriptionsRef: { ongoing: ['lesson', 'other'], finished: [] } }];
    call.mockReset();
    isOffline.mockReturnValue(false);
    TestBed.configureTestingModule({
      providers: [
        { provide: CacheService, useValue: cache },
        { provide: ProceduresService, useValue: { call } },
        { provide: NetworkService, useValue: { isOffline } },
        { provide: SessionService, useValue: { userId: 'me' } },
      ],
    });
    creator = TestBed.inject(LessonCreatorService);
  });

  it('wait without an answer, count at once, and go out once as the same attempt', async () => {
    call.mockReturnValue(throwError(() => ({ status: 0 })));
    expect(await play(1)).toMatchObject({ points: 10, validated: true });
    // The first attempt was made with a network and lost its answer. The second does not reach the
    // backend at all. Both must wait.
    isOffline.mockReturnValue(true);
    await play(2);
    // Two attempts at the same lesson, worth 10 points each, give 10 and not 20, because one
    // result is kept for each lesson.
    expect(lists['courses']).toMatchObject([
      { earnedPoints: 10, missiondescriptionsRef: { ongoing: ['other'], finished: ['lesson'] } },
    ]);
    expect(await creator.syncPending()).toMatchObject({ courseIds: [], refused: [], failure: { status: 0 } });
    expect(await creator.waiting()).toHaveLength(2);
    // The attempt as `finish` sent it at once. It is read before the mock is reset, to compare its
    // id with the one sent later.
    const [[, first]] = call.mock.calls;
    call
      .mockReset()
      .mockReturnValueOnce(throwError(() => ({ status: 404 })))
      .mockReturnValue(of({}));
    expect(await creator.syncPending()).toMatchObject({ courseIds: ['course'], refused: [{ courseRef: 'course' }] });
    // The reset cleared the earlier calls, so these are the two of this sending. The ids go out
    // without the 'offline_' prefix.
    expect(call.mock.calls.map(([, { _id }]) => _id)).toEqual([first._id, expect.stringMatching(/^2{8}/)]);
    expect(await creator.waiting()).toEqual([]);
  });

  it('stay on the device when the backend fails at them, and those that it refused are told all the same', async () => {
    isOffline.mockReturnValue(true);
    for (const number of [1, 2, 3]) await play(number);
    // One status for each attempt in turn: 500 leaves the first waiting and goes on, 404 refuses
    // the second, and 0 ends the sending at the third. The last failure is the one returned, so 0
    // replaces 500.
    for (const status of [500, 404, 0]) call.mockReturnValueOnce(throwError(() => ({ status })));
    expect(await creator.syncPending()).toMatchObject({
      refused: [{ _id: expect.stringMatching(/^offline_2/) }],
      failure: { status: 0 },
    });
    expect(await creator.waiting()).toHaveLength(2);
  });

  it.each([
    [0, 'whose answer was lost'],
    [507, 'for which the backend has no room'],
  ])('%i: %s are to be sent again, also while there is a network', async (status) => {
    const late = vi.fn();
    const following = writtenLate$.subscribe(late);
    call.mockReturnValue(throwError(() => ({ status })));
    await play(1);
    following.unsubscribe();
    expect(late).toHaveBeenCalledOnce();
  });

  it('that the backend refuses are told to the learner, and do not wait', async () => {
    call.mockReturnValue(throwError(() => ({ status: 403 })));
    // The error of the backend reaches the caller unchanged, and nothing is stored.
    await expect(play(3)).rejects.toMatchObject({ status: 403 });
    expect(await creator.waiting()).toEqual([]);
  });
});
