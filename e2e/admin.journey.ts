/** Administrators manage users, groups and roles, and look into the database. */
import type { EntityBase } from '@contract/wire';
import type { Page } from 'playwright/test';
import type { RunningBackend } from './backend';
import { ADMIN, act, agree, choose, dialog, list, openAccountMenu, openList, rowOf, search } from './console';
import { expect, journey, typeKeys, writeIn } from './journey';

/**
 * Signs in once and returns a function that posts JSON to the API with that token. Journeys use it
 * to prepare records and to check what was stored, without going through the pages. The type of
 * the answer is the caller's claim; nothing checks it here.
 */
async function callerOf(backend: RunningBackend, user = ADMIN) {
  const token = await backend.signIn(user);
  // Of the backend's address just the port is used: the requests go to `localhost`, whatever host
  // name the address has.
  const { port } = new URL(backend.addressOf('tolvarin'));
  return async <Answer>(path: string, body: object): Promise<Answer> => {
    const headers = { 'content-type': 'application/json', authorization: `Bearer ${token}` };
    const answer = await fetch(`http://localhost:${port}/api/${path}`, {
      method: 'POST',
      headers,
      body: JSON.stringify(body),
    });
    return (await answer.json()) as Answer;
  };
}

/** Creates a folder that only the members of one group can read. */
async function shareFolder(backend: RunningBackend, title: string, name: string): Promise<void> {
  const call = await callerOf(backend);
  // Takes the first group with this title. The title has to exist, or reading `_id` from nothing
  // throws.
  const [{ _id }] = await call<EntityBase[]>('groups/query', { where: { title } });
  // The group is named twice: in `group`, and in the list of those who may read. The list of those
  // who may write stays empty.
  await call('folders', { name, group: [_id], _acl: { groups: { r: [_id], w: [] }, creator: null } });
}

journey(
  'An administrator makes a role and a colleague with it, and sees the client with his eyes',
  async ({ openClient, backend }) => {
    // The folder exists before the colleague does. Whether she sees it later depends on her groups
    // alone, which is what the phone checks at the end.
    await shareFolder(backend, 'Atlantic', 'Atlantic prices');
    const page = await openClient({ user: ADMIN });
    await openList(page, 'Roles');
    await page.getByRole('button', { name: 'New role' }).click();
    await choose(page, /^Type/, 'Store');
    await writeIn(dialog(page).getByRole('textbox', { name: 'Name' }), 'Window designer');
    await choose(page, /^Permissions/, 'Basics', 'In a store');
    await dialog(page).getByRole('button', { name: 'Save' }).click();
    await expect(rowOf(page, 'Window designer')).toContainText('Basics');

    await openList(page, 'Users');
    await page.getByRole('button', { name: 'New user' }).click();
    // The keys are the labels of the fields, so the loop below can find each text box by its key
    // and write the value into it.
    const entries = { 'First name': 'Zoe', 'Last name': 'Zimmer', 'User name': 'zoe.zimmer' };
    for (const [name, value] of Object.entries(entries)) await writeIn(dialog(page).getByRole('textbox', { name }), value);
    await choose(page, /^Access role/, 'Window designer');
    // Two groups, so that one can be taken away later while the other remains.
    await choose(page, /^Groups/, 'Atlantic', 'Head office');
    await dialog(page).getByRole('button', { name: 'Save' }).click();
    await expect(rowOf(page, 'Zimmer')).toContainText('Window designer');
    await page.getByRole('button', { name: 'Close' }).first().click();

    // Takes the client as a parameter, because the same dialog is gone through on the web and on
    // the phone.
    const lookAsZoe = async (client: Page): Promise<void> => {
      await writeIn(dialog(client).getByRole('textbox', { name: 'Search' }), 'zimmer');
      await dialog(client).getByText('Zoe Zimmer').click();
      await client.getByRole('button', { name: 'Continue' }).click();
    };
    await openAccountMenu(page, 'Act as a user');
    await lookAsZoe(page);
    await expect(page.locator('button.account')).toContainText('Zoe');
    await expect(page.getByText('Boards', { exact: true })).toBeVisible();
    // The check for "Boards" comes first: a page that has not been drawn yet would show no
    // "Insights" either. The entry comes back once the administrator is himself again.
    await expect(page.getByText('Insights', { exact: true })).toHaveCount(0);
    await page.getByRole('button', { name: 'Back to my own account' }).click();
    await expect(page.getByText('Insights', { exact: true })).toBeVisible();

    // This second client goes on acting as the colleague while the administrator changes her
    // groups in the first one.
    const phone = await openClient({ device: 'phone', user: ADMIN, path: 'menu/profile' });
    await phone.getByRole('button', { name: 'Act as a user' }).click();
    await lookAsZoe(phone);
    await expect(phone.getByText('acting as Zoe Zimmer')).toBeVisible();
    // Changing the hash moves within the loaded client, so it is still the colleague who looks at
    // the documents.
    await phone.evaluate(() => (location.hash = '#/menu/documents'));
    await expect(phone.getByText('Atlantic prices')).toBeVisible();

    await openList(page, 'Users');
    await search(page, 'zimmer');
    await rowOf(page, 'Zimmer').getByText('Zoe Zimmer').click();
    await dialog(page).getByRole('button', { name: 'Edit' }).click();
    // The group is chosen already, so choosing it again takes it away. The check after it makes
    // sure that the other group is still there.
    await choose(page, /^Groups/, 'Atlantic');
    await page.keyboard.press('Escape');
    await expect(dialog(page).getByRole('combobox', { name: /^Groups/ })).toContainText('Head office');
    await dialog(page).getByRole('button', { name: 'Save' }).click();
    // Saving closes the form, and the dialog with the person's details stays below it. One dialog
    // left therefore means that the form is done; with an error it would still be open, and there
    // would be two.
    await expect(page.getByRole('dialog')).toHaveCount(1);
    await phone.reload();
    // Waits for a folder that she may still read. Without it, the next check would pass on a list
    // that has not loaded.
    await expect(phone.getByText('Store operations')).toBeVisible();
    await expect(phone.getByText('Atlantic prices')).toHaveCount(0);
  },
);

journey('Another list shows none of the former rows while its own are on their way', async ({ openClient }) => {
  const page = await openClient({ user: ADMIN });
  await openList(page, 'Users');
  // A fourth row shows that the first list is really filled, so that there are former rows which
  // could be left over.
  await expect(list(page).locator('.ag-row').nth(3)).toBeVisible();
  // A placeholder for the compiler, which can't see that the promise below replaces it at once:
  // the function given to a promise runs before the constructor returns.
  let answer = (): void => undefined;
  const held = new Promise<void>((resolve) => (answer = resolve));
  // Holds back the answer for the stores until `answer` is called. That keeps the moment between
  // the two lists open for as long as the check needs.
  await page.route('**/api/locations**', (route) => held.then(() => route.fallback()));
  await openList(page, 'Stores');
  await expect(list(page).locator('.ag-row')).toHaveCount(0);
  answer();
  await expect(list(page).locator('.ag-row').nth(3)).toBeVisible();
});

journey('Who is archived is signed out and stays out, until he is brought back', async ({ openClient, backend }) => {
  const phone = await openClient({ device: 'phone', user: 'seller@marigold.example' });
  // The seller has to be signed in before he is archived; otherwise the login page after the
  // reload would prove nothing.
  await phone.waitForURL(/menu/);
  const page = await openClient({ user: ADMIN });
  await openList(page, 'Users');
  await search(page, 'seller@');
  await act(page, 'seller@', 'Archive');
  await agree(page);
  await expect(rowOf(page, 'seller@')).toHaveCount(0);
  await phone.reload();
  await expect(phone.getByRole('button', { name: 'Log in' })).toBeVisible();
  // Asks the backend as well, since a login page on the phone doesn't show yet that a new login is
  // refused.
  await expect(backend.signIn('seller@marigold.example')).rejects.toThrow('cannot sign in');

  const leader = await openClient({ user: 'region@marigold.example', path: 'menu/users' });
  await leader.getByRole('button', { name: 'Invite somebody' }).click();
  // Written with a capital letter on purpose: the address must be recognised as that of the
  // archived seller all the same.
  await writeIn(dialog(leader).getByRole('textbox', { name: 'E-mail' }), 'Seller@marigold.example');
  await choose(leader, /^Groups/, '0202 LBC');
  await leader.keyboard.press('Escape');
  await choose(leader, /^Access role/, 'Seller');
  await dialog(leader).getByRole('button', { name: 'Invite' }).click();
  await leader.getByText('Somebody with this address has left').waitFor();
  await leader.getByRole('button', { name: 'No', exact: true }).click();
  // "No" declines to bring him back and returns to the form, which must still have what was
  // entered.
  await expect(dialog(leader).getByRole('textbox', { name: 'E-mail' })).toHaveValue('Seller@marigold.example');

  await list(page).getByText('Archive', { exact: true }).click();
  await act(page, 'seller@', 'Bring back');
  await agree(page);
  // The page shows the archive now, so the missing row means that he has left it. The login after
  // this shows that he may come in again.
  await expect(rowOf(page, 'seller@')).toHaveCount(0);
  expect(await backend.signIn('seller@marigold.example')).toBeTruthy();
});

journey('A to-do that a colleague has open is for all once its owner has left', async ({ openClient, backend }) => {
  const call = await callerOf(backend);
  const people = await call<(EntityBase & { username: string; locationRef: string })[]>('user/query', {
    where: { username: { inq: ['store@marigold.example', 'seller@marigold.example'] } },
  });
  // The query may answer in any order. Looking each one up by the beginning of the user name makes
  // sure that the owner is the first and the colleague the second.
  const [owner, colleague] = ['store', 'seller'].map((name) => people.find(({ username }) => username.startsWith(name))!);
  // The first task is assigned to the colleague, the second to nobody. So at first he sees his
  // own, and the other has to appear when the owner leaves.
  const values = [
    { text: { value: 'Draw a plan' }, user: { value: { _id: colleague._id } } },
    { text: { value: 'Wash the glass' } },
  ];
  // The to-do belongs to the owner and to the owner's store; the colleague is named nowhere but in
  // his task.
  const owned = { ownerRef: owner._id, status: 'booked', locationRef: owner.locationRef };
  await call('missions', { type: 'todo', title: 'Spring window', todo: { values }, ...owned });

  const phone = await openClient({ device: 'phone', user: 'seller@marigold.example', path: 'menu/home' });
  await phone.getByRole('button', { name: 'To-do lists', exact: true }).click();
  await dialog(phone).getByText('Spring window').click();
  const task = phone.getByRole('checkbox', { name: 'Done: Wash the glass' });
  await expect(phone.getByRole('checkbox', { name: 'Done: Draw a plan' })).toBeVisible();
  // The task without a person is hidden from him as long as the owner is there. His own task is
  // awaited first, so the list is known to be drawn.
  await expect(task).toHaveCount(0);
  await call('user/archive', { ids: [owner._id] });
  // The client opens the to-do again.
  await phone.reload();
  await task.click();
  // It is not enough that the task appears: the colleague must also be able to tick it off.
  await expect(task).toBeChecked();
});

journey('The meetings of a manager who leaves are handed over', async ({ openClient, backend }) => {
  // Signs in as the manager and not as the administrator, so that the meeting is created by the
  // person who is to leave.
  const call = await callerOf(backend, 'region@marigold.example');
  const [{ _id: creatorRef }] = await call<EntityBase[]>('user/query', { where: { username: 'region@marigold.example' } });
  // The meeting begins now and lasts one minute, 60,000 milliseconds, so it belongs to the present
  // day in the calendar that is opened at the end.
  const [startDate, endDate] = [new Date(), new Date(Date.now() + 60_000)];
  await call('calendarEvents', { title: 'Talk about the summer', startDate, endDate, eventType: 'private', creatorRef });
  const page = await openClient({ user: ADMIN });
  await openList(page, 'Users');
  await search(page, 'region@');
  await act(page, 'region@', 'Archive');
  await expect(page.getByText('filter “Database”, “Events” by “Created by” first')).toBeVisible();
  // The warning says what to do before archiving, so the administrator declines here and follows
  // that advice in the rest of the journey.
  await page.getByRole('button', { name: 'No', exact: true }).click();

  await openList(page, 'Database');
  await list(page).locator('app-database-view').getByRole('combobox').first().click();
  await writeIn(page.getByRole('combobox', { name: 'Search' }).last(), 'Events');
  await page.getByRole('option', { name: 'Events', exact: true }).click();
  await list(page).getByRole('button', { name: 'Filters' }).click();
  await page.getByText('Add a filter').click();
  await page.getByRole('menuitem', { name: 'Created by' }).click();
  // Chooses a person in a field that opens a search. It is used for the filter and then for the
  // guests. `last` takes the field that comes last on the page when several have the same name,
  // and Escape closes the search, which would otherwise cover what follows.
  const pick = async (field: string, person: string): Promise<void> => {
    await page.getByRole('combobox', { name: field }).last().click();
    const people = page.locator('zux-form-autocomplete-dialog');
    await writeIn(people.getByRole('textbox', { name: 'Search' }), person);
    await people.getByText(person).click();
    await page.keyboard.press('Escape');
  };
  await pick('Created by', 'region@marigold.example');
  await rowOf(page, 'Talk about the summer').click();
  await page.getByRole('button', { name: 'Edit', exact: true }).click();
  await pick('Guests', 'store@marigold.example');
  await dialog(page).getByRole('button', { name: 'Save' }).click();
  await expect(rowOf(page, 'Samir Barbier')).toBeVisible();
  // The new guest looks with a client of his own, which shows that the meeting is in his calendar
  // and not just in the administrator's table.
  const successor = await openClient({ user: 'store@marigold.example', path: 'menu/calendar' });
  await expect(successor.locator('app-live-list').getByText('Talk about the summer')).toBeVisible();
});

journey(
  'A group is carried into another region, and its people find what that region shares',
  async ({ openClient, backend }) => {
    // Shared with the region that the group is carried into, so its people can read the folder
    // only after the move.
    await shareFolder(backend, 'Brittany and Loire', 'Brittany and Loire prices');
    const call = await callerOf(backend);
    const [seller] = await call<EntityBase[]>('user/query', { where: { username: 'seller@marigold.example' } });
    // Finds the seller's group by its members, and the query below finds the region above it
    // through the first entry in `groups`. So the journey needs no fixed titles for these two.
    const [store] = await call<(EntityBase & { title: string; groups: string[] })[]>('groups/query', {
      where: { 'users.list': seller._id },
    });
    const [region] = await call<{ title: string }[]>('groups/query', { where: { _id: store.groups[0] } });

    const page = await openClient({ user: ADMIN });
    await openList(page, 'Groups');
    // The groups form a tree whose branches are closed at first. The top has to be opened before
    // the region's row exists, and the region before that of the store.
    await rowOf(page, 'Marigold Stores').locator('.arrow').click();
    await rowOf(page, region.title).locator('.arrow').click();
    // Drags one row onto another with the mouse. Both rows are measured after the scrolling, since
    // it moves them on the screen and older positions would miss.
    const carry = async (from: string, onto: string): Promise<void> => {
      await rowOf(page, onto).scrollIntoViewIfNeeded();
      const [start, end] = [await rowOf(page, from).boundingBox(), await rowOf(page, onto).boundingBox()];
      await page.mouse.move(start!.x + 200, start!.y + 20);
      await page.mouse.down();
      // A short first move of ten pixels each way, in small steps, lets the page notice that a
      // drag has begun before the way to the target starts.
      await page.mouse.move(start!.x + 210, start!.y + 30, { steps: 4 });
      await page.mouse.move(end!.x + 200, end!.y + 20, { steps: 8 });
      await page.mouse.up();
    };
    await expect(rowOf(page, store.title)).toBeVisible();
    // Tried the wrong way round first: the region is dropped on a group that lies below it, which
    // would close a circle.
    await carry(region.title, store.title);
    await expect(page.getByText('A group cannot lie below itself.')).toBeVisible();
    await page.getByRole('button', { name: 'OK', exact: true }).click();
    // While the message is on the screen, it takes the first press of the mouse.
    await expect(page.getByText('A group cannot lie below itself.')).toHaveCount(0);
    await carry(store.title, 'Brittany and Loire');
    await agree(page);
    // The row disappears because its new parent is still closed. Opening that one shows where the
    // group has gone.
    await expect(rowOf(page, store.title)).toHaveCount(0);
    await rowOf(page, 'Brittany and Loire').locator('.arrow').click();
    await expect(rowOf(page, store.title)).toBeVisible();

    const reader = { device: 'phone', user: 'seller@marigold.example', path: 'menu/documents', language: 'fr' } as const;
    const phone = await openClient(reader);
    // Nobody has changed the seller himself: he can read the folder because his group now lies
    // below this region.
    await expect(phone.getByText('Brittany and Loire prices')).toBeVisible();
  },
);

journey('Many people get another role at once, and all stores other hours on Mondays', async ({ openClient, backend }) => {
  const call = await callerOf(backend);
  const page = await openClient({ user: ADMIN });
  const editAll = async (): Promise<void> => {
    await list(page).getByRole('button', { name: 'Select all' }).click();
    await page.getByRole('button', { name: 'Edit', exact: true }).last().click();
    await agree(page);
  };
  await openList(page, 'Users');
  // This person is in the full list but doesn't match the search. Seen first and gone afterwards,
  // the row proves that the filter has worked before everything is selected; otherwise people
  // outside the search would get the role, too.
  await expect(rowOf(page, 'Agathe')).toBeVisible();
  await search(page, 'er');
  await expect(rowOf(page, 'Agathe')).toHaveCount(0);
  await editAll();
  await choose(page, /^Access role/, 'Regional manager');
  await dialog(page).getByRole('button', { name: 'Save' }).click();
  // The message has to be seen before it is awaited to vanish. A check for its absence alone would
  // pass before the saving has begun.
  await expect(page.getByText('Saving…').first()).toBeVisible();
  await expect(page.getByText('Saving…')).toHaveCount(0);
  const people = await call<{ username: string; role: string }[]>('user/query', { where: { username: { like: 'er' } } });
  // The number makes sure that many records were changed, more than a screen shows at once.
  expect(people.length).toBeGreaterThan(50);
  // The set reduces the roles to the different ones, so a single person left with another role
  // would add a second entry.
  expect([...new Set(people.map(({ role }) => role))]).toEqual(['MANAGER']);

  // Stores without opening hours give an empty object, so that both days can be read from every
  // entry.
  const hoursOf = async (): Promise<{ mon?: unknown; tue?: unknown }[]> =>
    (await call<{ openingHours?: { mon: unknown; tue: unknown } }[]>('locations/query', {})).map(
      ({ openingHours }) => openingHours ?? {},
    );
  // Kept from before the change, to show at the end that Tuesdays were left alone.
  const before = await hoursOf();
  await openList(page, 'Stores');
  await editAll();
  await dialog(page).getByRole('tab', { name: 'Customer queue' }).click();
  await dialog(page)
    .getByRole('combobox', { name: /Monday/ })
    .click();
  await page.getByRole('option', { name: 'Closed' }).click();
  await dialog(page).getByRole('button', { name: 'Save' }).click();
  // Counts how many different hours the stores have on a day, compared as JSON. If two stores were
  // closed and a third open, the answer would be 2; it is 1 when all are the same. A store without
  // hours would count as a kind of its own.
  const kindsOf = async (day: 'mon' | 'tue'): Promise<number> =>
    new Set((await hoursOf()).map((hours) => JSON.stringify(hours[day]))).size;
  // Asks again until the change has reached every store, since the dialog may close before that.
  await expect.poll(() => kindsOf('mon')).toBe(1);
  // Compares the lists entry by entry, so both queries have to give the stores in the same order.
  expect((await hoursOf()).map(({ tue }) => tue)).toEqual(before.map(({ tue }) => tue));
});

journey(
  'Who has changed a store by mistake is found, and the store is brought back as it was',
  async ({ openClient, backend }) => {
    const call = await callerOf(backend);
    const store = await call<EntityBase>('locations', { title: 'Kiosk at the lake' });
    // Two separate changes make two entries in the history: first the contact, then the title.
    await call('locations/updateAll', { where: { _id: store._id }, update: { $set: { contactname: 'Nobody' } } });
    await call('locations/updateAll', { where: { _id: store._id }, update: { $set: { title: 'Oops' } } });

    const page = await openClient({ user: ADMIN });
    await openList(page, 'Stores');
    await search(page, 'Oops');
    await act(page, 'Oops', 'History of changes');
    const versions = dialog(page).getByText(/Changed with many others/);
    await expect(versions).toHaveCount(2);
    // The newest entry comes first, so this is the change of the title, and the last one is that
    // of the contact.
    await expect(versions.first()).toContainText('Title');
    // The button for more is reached by moving the mouse over the older entry.
    await versions.last().hover();
    await dialog(page).getByRole('button', { name: 'More' }).last().click();
    await page.getByText('Restore', { exact: true }).last().click();
    await page.getByRole('button', { name: 'OK', exact: true }).click();
    await dialog(page).getByRole('button', { name: 'Close' }).first().click();
    await search(page, 'Kiosk at');
    // Restoring the older entry brings back the store as it was after that change: the title is
    // the first one again, while the contact is still "Nobody". A return to the very beginning
    // would have lost the contact.
    await expect(rowOf(page, 'Kiosk at the lake')).toContainText('Nobody');
  },
);

journey('The history of a region has all its stores, and rows of datasets have one, too', async ({ openClient, backend }) => {
  const call = await callerOf(backend);
  await call('locations/updateAll', { where: { title: '0231 GRE' }, update: { $set: { contactname: 'Nobody' } } });
  // Any row with more than 0 pieces will do, and `limit` stops at the first. It must exist, since
  // its `_id` is used right after.
  const [row] = await call<EntityBase[]>('custommodelinstances/query', { where: { pieces: { gt: 0 } }, limit: 1 });
  // The new name is written through the API and serves as a mark, by which the row is found in the
  // table further down.
  await call('custommodelinstances/updateAll', {
    where: { _id: row._id },
    update: { $set: { product: 'Sent to us by mistake' } },
  });

  const page = await openClient({ user: ADMIN });
  await openList(page, 'Stores');
  await list(page).locator('app-console-header').getByRole('button', { name: 'More' }).click();
  await page.getByText('History of changes', { exact: true }).click();
  await page.getByText('Add a filter').click();
  await page.getByRole('menuitem', { name: 'Groups' }).click();
  // The filter names the region and not the store. That the store turns up below shows that the
  // history covers what belongs to the region.
  await choose(page, /^Groups/, 'Lyon and Alps');
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'View', exact: true }).click();
  await expect(
    dialog(page)
      .getByText(/0231 GRE · /)
      .first(),
  ).toBeVisible();
  await dialog(page).getByRole('button', { name: 'Close' }).first().click();

  // Choose another collection while the first one is still loading: the page must show the chosen one.
  let sendFirst = (): void => undefined;
  const isChosen = new Promise<void>((resolve) => (sendFirst = resolve));
  // Requests for the first collection are held until `sendFirst` is called, so that its answer
  // surely comes after the choice of the other one.
  await page.route('**/api/missiondescriptions?*', (route) => isChosen.then(() => route.continue()));
  await openList(page, 'Database');
  await list(page).locator('app-database-view').getByRole('combobox').first().click();
  // The list shows only the first of so many collections, so search.
  await writeIn(page.getByRole('combobox', { name: 'Search' }).last(), 'Deliveries');
  await page.getByRole('option', { name: 'Deliveries' }).click();
  // Let go only now: the late answer arrives when "Deliveries" is already chosen, and must not
  // replace its rows.
  sendFirst();
  // The list begins with the record that was changed last.
  await act(page, 'Sent to us by mistake', 'History of changes');
  await expect(dialog(page).getByText(/Changed with many others · Product/)).toBeVisible();
});

journey('Stores of a sheet are placed, one is corrected, and all are taken in', async ({ openClient, backend }) => {
  const page = await openClient({ user: ADMIN });
  await openList(page, 'Stores in a sheet');
  // Hides the imported `choose` within this journey: here it picks a file and not an option.
  // `open` brings up the form, since the two imports are reached in different ways.
  const choose = async (open: () => Promise<void>, file: string): Promise<void> => {
    await open();
    // The wait for the file chooser starts together with the click, because the event could
    // otherwise pass before anybody listens.
    const [chooser] = await Promise.all([
      page.waitForEvent('filechooser'),
      page.getByText('Choose a file or drop it here').click(),
    ]);
    await chooser.setFiles(file);
    await dialog(page).getByRole('button', { name: 'Import' }).click();
  };
  await choose(() => page.getByRole('button', { name: 'Choose a sheet' }).click(), 'backend/seed/files/demo-new-stores.xlsx');
  await expect(page.getByText('5 stores are on no map yet')).toBeVisible();
  await rowOf(page, 'On no map').click();
  const address = dialog(page).getByRole('combobox', { name: /^Address/ });
  await address.click();
  // Once the options are shown, the search field has the focus.
  await expect(page.getByText(/United Kingdom/).first()).toBeVisible();
  await typeKeys(page, '12 Quai des Hollandais, Dunkerque');
  await page
    .getByText(/12 Quai des Hollandais, Dunkerque/)
    .last()
    .click();
  await dialog(page).getByRole('button', { name: 'Save' }).click();
  // One store less than before: the corrected address has been placed on the map, and the other
  // four stay as they are.
  await expect(page.getByText('4 stores are on no map yet')).toBeVisible();

  await page.getByRole('button', { name: 'Export' }).click();
  // The corrected sheet is taken from the page as a download and goes back in through the import
  // of stores, so the export has to be readable by the import.
  const [sheet] = await Promise.all([page.waitForEvent('download'), page.getByText('Export as Excel').click()]);
  await openList(page, 'Stores');
  const openImport = async (): Promise<void> => {
    await list(page).locator('app-console-header').getByRole('button', { name: 'More' }).click();
    await page.getByText('Import', { exact: true }).click();
  };
  // The form recognises a spreadsheet by the ending of its name.
  const file = journey.info().outputPath('stores.xlsx');
  await sheet.saveAs(file);
  await choose(openImport, file);
  // The import names the stores whose address nobody has corrected.
  await expect(page.getByText(/Hall 3/).last()).toBeVisible();
  const call = await callerOf(backend);
  const taken = await call<EntityBase[]>('locations/query', {
    where: { title: { inq: ['Agen Centre', 'Pop-up Nord', 'Kiosque 7'] } },
  });
  // Three titles are asked for and two stores are expected, so the import has to leave one of them
  // out.
  expect(taken).toHaveLength(2);
});

journey('Two administrators edit the same person at once, and each finds what he did', async ({ openClient, backend }) => {
  const [one, other] = [await openClient({ user: ADMIN }), await openClient({ user: ADMIN })];
  // Both forms are opened before either is saved. This order makes the conflict: the second form
  // was filled before the first change was stored.
  for (const page of [one, other]) {
    await openList(page, 'Users');
    await search(page, 'store@');
    // Waits until the search has narrowed the list to one row, so that the click can't open
    // somebody else.
    await expect(list(page).locator('.ag-row .ag-cell[col-id="firstName"]')).toHaveCount(1);
    await rowOf(page, 'store@').locator('[col-id="firstName"]').click();
    await dialog(page).getByRole('button', { name: 'Edit' }).click();
  }
  // After saving, the form is gone and the dialog with the details remains, so one dialog means
  // that the change went through. Awaiting it keeps the two saves one after the other.
  const save = async (page: Page): Promise<void> => {
    await dialog(page).getByRole('button', { name: 'Save' }).click();
    await expect(page.getByRole('dialog')).toHaveCount(1);
  };
  await choose(one, /^Access role/, 'Seller');
  await save(one);
  // This client changes the first name alone. What its form still shows of the role must not
  // overwrite what the other one has saved.
  await writeIn(dialog(other).getByRole('textbox', { name: 'First name' }), 'Samira');
  await save(other);
  const call = await callerOf(backend);
  const find = () => call<EntityBase[]>('user/query', { where: { username: 'store@marigold.example' } });
  // The query is repeated until the record has both values. The array also has to match in length,
  // so exactly one person may be found.
  await expect.poll(find).toMatchObject([{ firstName: 'Samira', role: 'STORE' }]);
});
