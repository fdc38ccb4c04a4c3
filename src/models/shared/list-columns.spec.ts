/*
 * Reads the columns of the user list through their `getValue` and checks the escaping of typed
 * text, the empty cells and the optional company column.
 */
import type { User } from '../user.model';
import { userListColumns } from './list-columns';

it('shows people with what they typed as text', () => {
  const app = Object.assign(document.createElement('zux-app'), {
    getSession: () => ({ allGroups: [{ _id: 'north', title: 'North <b>' }] }),
  });
  // The group titles come from the session of this element, so it must be in the document before
  // the cells are read.
  document.body.append(app);
  // The group `gone` is not in the session and must leave no trace in the cell.
  const user = {
    _id: 'u',
    tags: ['<img src=x>'],
    _acl: { groups: { r: ['north', 'gone'], w: [] } },
    version: null,
  } as unknown as User;
  const cells = Object.fromEntries(userListColumns().map(({ title, getValue }) => [title, getValue(user)]));
  app.remove();
  expect(cells).toMatchObject({ GROUPS: 'North &lt;b&gt;', LASTSEEN: '', ACLROLE: '', VERSION: '' });
  expect(cells['USERTAGS']).toContain('>&lt;img src=x&gt;</zux-tag>');
});

it('tells the company only where there are several', () => {
  const titles = (withCompany: boolean) => userListColumns(withCompany).map(({ title }) => title);
  expect([titles(false).length, titles(true).length]).toEqual([9, 10]);
  expect(titles(true).indexOf('COMPANY')).toBe(5);
});
