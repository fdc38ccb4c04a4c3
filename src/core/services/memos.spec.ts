/*
 * Checks how tasks are grouped into lists and who may see them. The service is created with plain
 * new and works on memos passed in as an array; its first call takes paging and search, the
 * function it returns takes the memos. The last test feeds records straight to
 * fixEntityRefAndGroup, which derives references and readers from the embedded users and the
 * saving user.
 */
import '@models/memo.model';
import type { SessionUser } from '../session/session-state';
import { fixEntityRefAndGroup } from './entity-audience';
import { MemosService } from './memos.service';

const memo = (tags: string[], done: boolean, ...people: string[]) => ({
  _id: '',
  tags,
  done,
  usersRef: people,
  users: people.map((_id) => ({ _id })),
});

describe('tasks', () => {
  it('stand on the list that all their tags name', () => {
    const service = new MemosService();
    const lists = service.getMemoAggregateOptionsOffline()()([
      memo(['Shop'], false, 'ana'),
      memo(['Shop'], true, 'ana', 'ben'),
      memo(['Shop', 'Window'], false),
    ]);
    expect(lists.map(({ _id, done, total, usersRef, users }) => [_id, done, total, usersRef, users.length])).toEqual([
      [['Shop'], 1, 2, ['ana', 'ben'], 2],
      [['Shop', 'Window'], 0, 1, [], 0],
    ]);
    // One of three tasks is done, which gives 33.3. The mean of the two lists, 50 and 0, would be
    // 25.
    expect(service.getMemoProgress(lists)).toBeCloseTo(33.3, 1);
  });

  it('are found by their words, the latest change first', () => {
    // The index serves as milliseconds, so Butter, with 2, is the latest change.
    const memos = ['Bulb', 'Bread', 'Butter'].map((title, at) => ({ ...memo([title], false), title, _lmt: new Date(at) }));
    const lists = (search?: string) =>
      new MemosService()
        .getMemoAggregateOptionsOffline()(
          0,
          20,
          null,
          search,
        )(memos)
        .map(({ _id }) => _id[0]);
    expect([lists(), lists('bre')]).toEqual([['Butter', 'Bread', 'Bulb'], ['Bread']]);
  });

  it('are seen by those who do them and by their author, whoever saves them', () => {
    const user = { _id: 'ben' } as SessionUser;
    const created = fixEntityRefAndGroup({ users: [{ _id: 'ana' }], location: { _id: 'lyon' } }, user);
    expect(created).toMatchObject({ usersRef: ['ana'], group: ['ana', 'ben'], creatorRef: 'ben', locationRef: 'lyon' });
    // Ben saves a task that Ana created: she stays its author and keeps her place in the group.
    const ticked = fixEntityRefAndGroup({ _id: '1', creatorRef: 'ana', users: [{ _id: 'ben' }] }, user);
    expect(ticked).toMatchObject({ creatorRef: 'ana', group: ['ben', 'ana'] });
    expect(fixEntityRefAndGroup({ _id: '2', group: ['all'] }, user, true)).toMatchObject({ group: ['all'] });
  });
});
