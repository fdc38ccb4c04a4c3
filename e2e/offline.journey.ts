/** Work without a network: whatever goes wrong, the backend has each record exactly once in the end. */
import { rmSync, writeFileSync } from 'node:fs';
import { expect, journey as base } from './journey';
import { Phone, onThisMachine } from './offline';

const journey = base.extend<{ phone: Phone }>({
  phone: async ({ browser, backend }, use) => {
    const context = await browser.newContext({ baseURL: backend.addressOf('tolvarin') });
    const phone = new Phone(context, backend);
    await phone.start('store@marigold.example');
    await phone.run(({ broker }) => broker.syncDatabase(null));
    await use(phone);
  },
});

const upload = (phone: Phone) => phone.run(({ broker }) => broker.uploadDatabase());
const waiting = (phone: Phone) => phone.run(({ broker }) => broker.uploadDatabaseOrGetCount(true));
const WORK = 3;

/** Without a network, creates a contact and a note about it with three photos, and changes a contact that the backend knows. */
async function workOffline(phone: Phone, name: string): Promise<void> {
  await phone.cut();
  await phone.run(async ({ broker, firstValueFrom }, lastName) => {
    const contact = await firstValueFrom(broker.upsert('contacts', { firstName: 'New', lastName }));
    const canvas = document.createElement('canvas');
    const photo = new File([await new Promise<Blob>((done) => canvas.toBlob((blob) => done(blob!)))], 'shelf.png');
    const photos = [photo, canvas.toDataURL(), URL.createObjectURL(photo)];
    await firstValueFrom(broker.upsert('notes', { text: lastName, notableRef: contact._id, photos }));
    const filters = [[{ field: 'lastName', operator: { _id: 'eq' }, value: 'Arnoux' }]];
    const [known] = await firstValueFrom(broker.getAll({ collectionName: 'contacts', filters, limit: 1, noCount: true }));
    await firstValueFrom(broker.patch('contacts', { _id: known!._id, note: lastName }));
  }, name);
}

async function expectAllOnce(phone: Phone, name: string): Promise<void> {
  const [notes, contacts, changed] = await Promise.all([
    phone.onBackend('notes', { text: name }),
    phone.onBackend('contacts', { lastName: name }),
    phone.onBackend('contacts', { note: name }),
  ]);
  expect([notes.length, contacts.length, changed.length]).toEqual([1, 1, 1]);
  expect(notes[0]).toMatchObject({ notableRef: contacts[0]!._id, photos: [0, 1, 2].map(() => expect.stringMatching(/^http/)) });
  expect(changed[0]).toMatchObject({ firstName: 'Jeanne', company: 'Boulangerie Arnoux' });
}

const NOTE = /POST \/api\/notes\/replaceOrCreate/;
const CONTACT = /POST \/api\/contacts\/replaceOrCreate/;
const PHOTO = /POST \/upload/;

const troubles: Record<string, (phone: Phone, name: string) => Promise<void>> = {
  nothing: async () => undefined,
  'the answer to a new record is lost': async (phone, name) => {
    phone.fail(CONTACT, 'lost');
    await expect(upload(phone)).rejects.toThrow();
    expect(await waiting(phone)).toBe(WORK);
    // The backend has stored the record, though its answer was lost. After a download the client must not show it twice.
    await phone.run(({ broker }) => broker.syncDatabase(null));
    const filters = [[{ field: 'lastName', operator: { _id: 'eq' }, value: name }]];
    const { data } = await phone.run(({ broker, firstValueFrom }, asked) => firstValueFrom(broker.getAll(asked)), {
      collectionName: 'contacts',
      filters,
      limit: 20,
    });
    expect(data).toHaveLength(1);
  },
  'two uploads start at once': async (phone) => {
    const results = await phone.run(({ broker }) => Promise.all([broker.uploadDatabase(), broker.uploadDatabase()]));
    expect(results).toEqual([WORK, null]);
  },
  'the second of three photos fails': async (phone) => {
    phone.fail(PHOTO, 500, 1);
    await expect(upload(phone)).rejects.toThrow();
    expect(await waiting(phone)).toBe(1);
    phone.requests.length = 0;
    await upload(phone);
    expect(phone.requests.filter((request) => PHOTO.test(request))).toHaveLength(2);
  },
  'the connection breaks while photos are sent': async (phone) => {
    phone.fail(PHOTO, 'cut', 1);
    await expect(upload(phone)).rejects.toThrow();
    expect(phone.requests.some((request) => NOTE.test(request))).toBe(false);
  },
  'the phone stops in the middle': async (phone) => {
    phone.fail(NOTE, 'lost');
    const stopped = upload(phone).catch(() => undefined);
    await expect.poll(() => phone.requests.some((request) => NOTE.test(request))).toBe(true);
    await phone.restart();
    await stopped;
  },
  'a record is refused': async (phone) => {
    phone.fail(CONTACT, 422);
    await expect(upload(phone)).rejects.toThrow();
    expect(await waiting(phone)).toBe(1);
  },
  'the session ends by force, and another user comes in between': async (phone) => {
    phone.fail(NOTE, 401);
    await expect(upload(phone)).rejects.toThrow();
    await phone.signOut();
    await phone.signIn('seller@marigold.example');
    expect([await waiting(phone), await upload(phone)]).toEqual([0, 0]);
    const seen = await phone.run(
      async ({ broker, firstValueFrom }) => (await firstValueFrom(broker.getAllOffline({ collectionName: 'notes' }))).count,
    );
    expect(seen).toBe(0);
    await phone.signOut();
    await phone.signIn('store@marigold.example');
    expect(await waiting(phone)).toBeGreaterThan(0);
  },
  'the user changes while the upload runs': async (phone) => {
    phone.fail(PHOTO, 'held');
    const stopped = upload(phone).catch(() => undefined);
    await expect.poll(() => phone.requests.some((request) => PHOTO.test(request))).toBe(true);
    await phone.signOut();
    await phone.signIn('seller@marigold.example');
    phone.release();
    await stopped;
    expect(phone.requests.some((request) => NOTE.test(request))).toBe(false);
    await phone.signOut();
    await phone.signIn('store@marigold.example');
  },
  'a list that was asked for before comes after it': async (phone, name) => {
    phone.fail(/GET \/api\/contacts/, 'late');
    const list = phone.run(({ broker, firstValueFrom }) =>
      firstValueFrom(broker.getAll({ collectionName: 'contacts', limit: 20 })),
    );
    await expect.poll(() => phone.isHolding).toBe(true);
    await upload(phone);
    phone.release();
    const { data } = await list;
    expect(data.filter(({ lastName, note }) => lastName === name || note === name)).toHaveLength(2);
  },
  'the photos are replaced while they are sent': async (phone) => {
    phone.fail(PHOTO, 'held', 1);
    const first = upload(phone);
    await expect.poll(() => phone.requests.filter((request) => PHOTO.test(request)).length).toBe(2);
    await phone.run(async ({ broker, firstValueFrom }) => {
      const [note] = await firstValueFrom(broker.getAllOffline({ collectionName: 'notes', offlineOnly: true, noCount: true }));
      const photos = ['one', 'two', 'three'].map((text) => new File([text], 'late.txt', { type: 'text/plain' }));
      await firstValueFrom(broker.patch('notes', { _id: note!._id, photos, isLate: true }));
    });
    phone.release();
    await first;
    expect(await waiting(phone)).toBe(1);
    await upload(phone);
    const [note] = await phone.onBackend('notes', { isLate: true });
    const contents = (note!['photos'] as string[]).map(async (url) => (await fetch(onThisMachine(url))).text());
    expect(await Promise.all(contents)).toEqual(['one', 'two', 'three']);
  },
};

for (const [trouble, happen] of Object.entries(troubles)) {
  journey(`What was written offline arrives once: ${trouble} goes wrong`, async ({ phone }) => {
    const name = trouble.replaceAll(' ', '-');
    await workOffline(phone, name);
    await phone.restart();
    expect(await waiting(phone)).toBe(WORK);
    await phone.connect();
    await happen(phone, name);
    await upload(phone);
    expect(await waiting(phone)).toBe(0);
    await expectAllOnce(phone, name);
  });
}

journey('A first download that breaks off goes on where it was', async ({ phone }) => {
  await phone.signOut();
  await phone.signIn('store@marigold.example');
  phone.fail(/products\/aggregate/, 'cut');
  await expect(phone.run(({ broker }) => broker.syncDatabase(null))).rejects.toThrow();
  phone.requests.length = 0;
  await phone.run(({ broker }) => broker.syncDatabase(null));
  const asked = (collection: string) => phone.requests.find((request) => request.includes(`/${collection}/aggregate`));
  // Collections that were downloaded before only load their changes.
  const changes = /"where":{[^}]*"_lmt"/;
  expect(asked('locations')).toMatch(changes);
  expect(asked('products')).not.toMatch(changes);
});

journey('A photo arrives though it left the gallery after it was added', async ({ playwright, backend }, info) => {
  // The browser needs a profile on the disk to keep files as a device does.
  const options = { baseURL: backend.addressOf('tolvarin') };
  const context = await playwright.chromium.launchPersistentContext(info.outputPath('profile'), options);
  const phone = new Phone(context, backend);
  await phone.start('store@marigold.example');
  await phone.cut();
  const photo = info.outputPath('shelf.png');
  writeFileSync(photo, 'picture');
  await phone.pick(photo);
  await phone.run(({ broker, firstValueFrom }) => {
    const photos = [...document.querySelector('input')!.files!];
    return firstValueFrom(broker.upsert('notes', { text: 'gallery', photos }));
  });
  rmSync(photo);
  await phone.connect();
  expect(await upload(phone)).toBe(1);
  expect(await phone.onBackend('notes', { text: 'gallery' })).toHaveLength(1);
  await context.close();
});
