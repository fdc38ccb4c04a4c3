import { expect, journey } from './journey';
import { startServices } from './services';

journey('Records are created with pictures, found, counted, grouped, archived and brought back', async ({ backend, browser }) => {
  const context = await browser.newContext({ baseURL: backend.addressOf('tolvarin') });
  const page = await context.newPage();
  await startServices(page, await backend.signIn('admin@marigold.example'));

  const contact = await page.evaluate(async () => {
    const { broker, firstValueFrom } = await window.services;
    const canvas = new OffscreenCanvas(40, 30);
    canvas.getContext('2d')?.fillRect(0, 0, 40, 30);
    const imageData = new File([await canvas.convertToBlob()], 'card.png', { type: 'image/png' });
    const tags = ['supplier', 'supplier', 'journey'];
    return firstValueFrom(broker.upsert('contacts', { title: 'Ida Journey', imageData, tags, group: broker.getCurrentGroups() }));
  });
  expect(contact).toMatchObject({ title: 'Ida Journey', tags: ['supplier', 'journey'] });
  const size = await page.evaluate(async (url) => {
    const { imageUrlOptions } = await window.services;
    const answer = await fetch(imageUrlOptions(url, { width: 20, height: 10, noRatio: true, jpg: true }));
    const { width, height } = await createImageBitmap(await answer.blob());
    return [answer.headers.get('content-type'), width, height];
  }, String(contact.imageData));
  expect(size).toEqual(['image/jpeg', 20, 10]);

  const found = await page.evaluate(async (_id) => {
    const { broker, firstValueFrom: first } = await window.services;
    const collectionName = 'contacts';
    const filters = [[{ field: 'tags', operator: { _id: 'inq' }, value: ['journey'] }]];
    await first(broker.patch(collectionName, { _id, title: 'Ida Changed' }));
    const list = await first(broker.getAll({ collectionName, filters, limit: 1 }));
    const count = () => first(broker.getCount({ collectionName, filters })).then((answer) => answer.count);
    const tags = await first(broker.getAllTags({ collectionName, search: 'JOUR' }));
    const groups = await first(
      broker.aggregateQuery<{ _id: string; total: number }>({
        collectionName,
        filters,
        aggregateOptions: [{ $group: { _id: '$title', total: { $sum: 1 } } }],
      }),
    );
    const counts = [await count()];
    await first(broker.archive(collectionName, _id));
    counts.push(await count());
    await first(broker.unarchive('contacts_archive', _id));
    counts.push(await count());
    await first(broker.delete(collectionName, _id));
    counts.push(await count());
    const [deleted] = (await first(broker.getAll({ collectionName: 'contacts_store', limit: 1 }))).data;
    await first(broker.restoreDocument(collectionName, deleted._id));
    const restored = await first(broker.getById(collectionName, _id));
    return { titles: list.data.map(({ title }) => title), tags: tags.data, groups, counts, restored };
  }, contact._id);
  expect(found).toMatchObject({
    titles: ['Ida Changed'],
    tags: [{ tag: 'journey', count: 1 }],
    groups: [{ _id: 'Ida Changed', total: 1 }],
    counts: [1, 0, 1, 0],
    restored: { title: 'Ida Changed' },
  });
});

journey('What a seller has earned is paid to the address that they have verified', async ({ backend, browser }) => {
  const context = await browser.newContext({ baseURL: backend.addressOf('tolvarin') });
  const page = await context.newPage();
  const tokens = await Promise.all(['seller', 'admin'].map((name) => backend.signIn(`${name}@marigold.example`)));
  await startServices(page);
  const found = await page.evaluate(async ([seller, admin]) => {
    const { broker, payments, products, session, signIn, firstValueFrom: first } = await window.services;
    await signIn(seller!);
    const userId = session.userId!;
    const isVerified = payments.isValid(await first(payments.verifyPaypalEmail(userId, 'ann@else.example')));
    await signIn(admin!);
    const is = (field: string, value: unknown) => ({ field, operator: { _id: 'eq' }, value });
    const filters = [[is('ownerRef', userId), is('status', 'finished'), is('validated', true)]];
    const [mission] = (await first(broker.getAll({ collectionName: 'missions', filters, limit: 1 }))).data;
    await first(broker.patch('missions', { _id: mission!._id, price: 100 }));
    const balances = [await first(payments.getBalance(userId))];
    const isPaid = payments.isValid(await first(payments.massPay(userId)));
    balances.push(await first(payments.getBalance(userId)), await first(payments.getBalanceMedavrel(userId)));
    const ids = (await first(broker.getAll({ collectionName: 'products', limit: 3 }))).data.map(({ _id }) => _id);
    const map = await first(products.getProductsByIdsMap([...ids, 'nobody'], 0, 2));
    return { isVerified, isPaid, balances, products: [...map.keys()].filter((id) => ids.includes(id)).length };
  }, tokens);
  expect(found).toEqual({ isVerified: true, isPaid: true, balances: [100, 0, 0], products: 2 });
});

journey('Missions are counted by campaign, by state and by store', async ({ backend, browser }) => {
  const context = await browser.newContext({ baseURL: backend.addressOf('tolvarin') });
  const page = await context.newPage();
  await startServices(page, await backend.signIn('admin@marigold.example'));
  const found = await page.evaluate(async () => {
    const { broker, missionStatistics: ask, firstValueFrom: first } = await window.services;
    const groups = broker.getCurrentGroups();
    const campaign = await first(broker.upsert('missiondescriptions', { title: 'Counted', type: 'mission', group: groups }));
    const [store] = (await first(broker.getAll({ collectionName: 'locations', limit: 1 }))).data;
    const finishedDate = new Date().toISOString();
    const states = [
      ...[{ status: 'finished', validated: true }, { status: 'finished', validated: false }, { status: 'finished' }],
      ...[{ status: 'archived', validated: true }, { status: 'booked' }],
    ];
    const about = { title: 'Counted', type: 'mission', descriptionRef: campaign._id, locationRef: store!._id };
    for (const state of states)
      await first(
        broker.create('missions', { ...about, ...state, ...(state.status === 'finished' && { finishedDate }), group: groups }),
      );
    const is = (field: string, _id: string, value: unknown) => ({ field, operator: { _id }, value });
    const ofCampaign = is('descriptionRef', 'eq', campaign._id);
    const filters = [[ofCampaign, is('status', 'eq', 'booked')]];
    const named = [[ofCampaign]];
    ask.addStatesToFilter(named, ['tobevalidated', 'finished']);
    const followUp = ask.getFollowUpOptions('all', 'location', 'desc', [[ofCampaign, is('finishedDate', 'gte', '2999-01-01')]]);
    const data = await first(
      broker.aggregateQuery({ collectionName: 'missions', filters: followUp.filters, aggregateOptions: followUp.options(0, 5) }),
    );
    const [byStore] = followUp.transform({ data }).data;
    return {
      progress: (await first(ask.getCampaignsProgress(broker, 'mission'))).find(({ _id }) => _id === campaign._id),
      inbox: await first(ask.getInboxMissionStats(broker, filters)),
      lastWeek: await first(ask.getInboxMissionTimeStats(broker, filters)),
      none: await first(ask.getInboxMissionStats(broker, [[is('descriptionRef', 'eq', 'nothing')]])),
      named: (await first(broker.getCount({ collectionName: 'missions', filters: named }))).count,
      byStore: { isStore: byStore?._id === store!._id, ...byStore },
      most: followUp.getMax(3, [{ count: 5 }, { count: 2 }]),
    };
  });
  expect(found).toMatchObject({
    progress: { count: 5, finished: 3, title: 'Counted' },
    inbox: { booked: 1, finished: 3, archived: 1, scheduled: 0, validated: 1, rejected: 1, count: 5 },
    lastWeek: { finished: 3, validated: 1, rejected: 1 },
    named: 1,
    byStore: { isStore: true, count: 5, stats: [{ value: 2 }, { value: 1 }, { value: 0 }] },
    most: 5,
  });
  expect(found.none).toEqual({});
});
