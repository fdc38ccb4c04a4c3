/**
 * Two people of one store work on missions, to-dos, polls and requests while the network fails, answers get lost and phones
 * are switched off. In the end the backend must have everything exactly as it was left. `npm test` plays a few rounds. After
 * changing how work is stored and sent, play many: `CUTS=1000 npm run spec -- e2e/bad-network.journey.ts`. A failure names
 * its round, which `SEED=… ` plays again.
 */
import type { EntityBase, Where } from '../src/contract/wire';
import { expect, journey } from './journey';
import { Phone, onThisMachine } from './offline';
import type { Outcome } from './store-work';

const CUTS = Number(process.env['CUTS'] ?? 20);
const SEED = Number(process.env['SEED'] ?? 1);
const PEOPLE = ['store@marigold.example', 'seller@marigold.example'] as const;
const TASKS = 4;
/** The requests that are disturbed: everything about missions, including files. */
const CALLS = /(POST|PATCH|GET) \/(api\/(businesslogic\/mission|missions|missiondatas)|upload)/;

/** Random numbers that are the same at each run with the same seed. */
function randomFrom(seed: number) {
  let state = seed * 2_654_435_761;
  const next = () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
  const below = (limit: number) => Math.floor(next() * limit);
  return { below, chance: (part: number) => next() < part, oneOf: <T>(list: readonly T[]) => list[below(list.length)]! };
}
type Random = ReturnType<typeof randomFrom>;

/**
 * The values that the backend may have for each thing. After an interruption there are two: nobody can know whether the last
 * change arrived.
 */
class Expected {
  private readonly values = new Map<string, Set<string | undefined>>();
  done(what: string, value: string): void {
    this.values.set(what, new Set([value]));
  }
  maybe(what: string, value: string): void {
    this.values.set(what, this.of(what).add(value));
  }
  of(what: string): Set<string | undefined> {
    return this.values.get(what) ?? new Set([undefined]);
  }
}

journey('On a bad network nothing that two people do is lost or doubled', async ({ browser, backend }) => {
  journey.setTimeout(120_000 + CUTS * 3000);
  const token = await backend.signIn('admin@marigold.example');
  const call = async <T>(method: string, path: string, body?: unknown): Promise<T> => {
    const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' };
    const address = `${onThisMachine(backend.addressOf('tolvarin'))}/api/${path}`;
    const answer = await fetch(address, { method, headers, body: body ? JSON.stringify(body) : undefined });
    if (!answer.ok) throw new Error(`${method} ${path}: ${await answer.text()}`);
    return (await answer.json()) as T;
  };
  const find = (collection: string, where: Where) =>
    call<EntityBase[]>('GET', `${collection}?filter=${encodeURIComponent(JSON.stringify({ where, limit: 500 }))}`);
  const users = await Promise.all(PEOPLE.map(async (username) => (await find('user', { username }))[0]!));
  const phones = await Promise.all(
    PEOPLE.map(async (user) => {
      const context = await browser.newContext({ baseURL: backend.addressOf('tolvarin') });
      const phone = new Phone(context, backend);
      await phone.start(user);
      return phone;
    }),
  );
  const [open] = await find('missions', { locationRef: users[0]!['locationRef'], type: 'mission', status: null, ownerRef: null });
  const make = (type: string, form: string, more: object = {}) => {
    const record = { ...open, _id: newId(), type, title: `${type} ${form}`, descriptionRef: form, ...more };
    return call<EntityBase>('POST', 'missions/replaceOrCreate', record);
  };
  const makeForm = (type: string) => {
    const items = ['text', 'photo', 'todo'].map((kind) => ({ name: kind, title: kind, type: kind }));
    const slides = [{ title: 'Page', service: type === 'service', items }];
    const form = { _id: newId(), type, title: `Form of a ${type}`, active: true, language: 'all', slides, skipLocation: true };
    const _acl = { groups: { r: open!._acl!.groups.r, w: [] } };
    return call<EntityBase>('POST', 'missiondescriptions/replaceOrCreate', { ...form, _acl });
  };
  const [missionForm, requestForm] = [await makeForm('mission'), await makeForm('service')];

  const cuts = () => phones.reduce((sum, phone) => sum + phone.cuts, 0);
  for (let round = SEED; round === SEED || cuts() < CUTS; round++) {
    const random = randomFrom(round);
    const expected = new Expected();
    const pollForm = await makeForm('poll');
    const own = await Promise.all(PEOPLE.map(() => make('mission', missionForm._id)));
    const contested = await make('mission', missionForm._id);
    const poll = await make('poll', pollForm._id, { locationRef: undefined, language: 'all' });
    const values = Array.from({ length: TASKS }, (_, at) => ({ text: { value: `Task ${at}` }, finished: { value: null } }));
    const todo = await make('todo', missionForm._id, { descriptionRef: undefined, todo: { title: 'To do', values } });

    await Promise.all(
      phones.map(async (phone, person) => {
        const other = users[1 - person]!;
        await phone.run(({ work }) => work.supply());
        const keptId = `offline_${crypto.randomUUID()}`;
        const requests = { form: requestForm._id, keptId };
        const [mission, contest, ofPoll, ofTodo] = [{ id: own[person]!._id }, { id: contested._id }, { form: pollForm._id }, { id: todo._id }]; // prettier-ignore
        let count = 0;
        type Try = (given: { value: string; other: EntityBase }) => Promise<Outcome>;
        const tries: [what: string, work: Try][] = [0, 1].flatMap((time) => [
          [`mission ${person}`, (given) => phone.run(({ work }, all) => work.finishMission(all), { ...given, ...mission })],
          [`contested ${person}`, (given) => phone.run(({ work }, all) => work.finishMission(all), { ...given, ...contest })],
          [`poll ${person}`, (given) => phone.run(({ work }, all) => work.answerPoll(all), { ...given, ...ofPoll })],
          [
            `request ${person}`,
            (given) => phone.run(({ work }, all) => work.ask(all), { ...given, ...requests, isFirst: !time }),
          ],
          ...[person, person + 2].map((at): [string, Try] => [
            `task ${at}`,
            ({ value }) => phone.run(({ work }, all) => work.tick(all), { value, at, ...ofTodo }),
          ]),
        ]);
        while (tries.length) {
          // Tries with the same name keep their order: a request has to be made before it can be corrected.
          const [name] = random.oneOf(tries);
          const [[what, work]] = tries.splice(tries.findIndex(([other]) => other === name), 1) as [[string, Try]]; // prettier-ignore
          await disturb(phone, random);
          const value = `${round}.${person}.${++count}`;
          const outcome = work({ value, other }).catch((): 'interrupted' => 'interrupted');
          if (random.chance(0.1)) {
            // The phone is switched off in the middle of the work.
            await new Promise((resolve) => setTimeout(resolve, random.below(60)));
            await phone.restart();
          }
          const result = await outcome;
          if (result === 'done') expected.done(what, value);
          else if (result === 'interrupted') expected.maybe(what, value);
          if (process.env['VERBOSE']) console.log(what, value, result);
          if (random.chance(0.3)) await phone.run(({ work: all }) => all.sync()).catch(() => undefined);
        }
        phone.forgive();
        await phone.connect();
        await phone.restart();
      }),
    );
    for (const phone of phones)
      await expect.poll(() => phone.run(({ work }) => work.sync()), { message: `round ${round}` }).toBe(0);

    // Compare what the backend has with what was left.
    const found: Record<string, unknown[]> = {};
    const textOf = ({ text }: EntityBase) => (text as { value?: string } | undefined)?.value;
    const answers = async (where: Where) => {
      const missions = await find('missions', where);
      const datas = await find('missiondatas', { missionRef: { inq: missions.map(({ _id }) => _id) } });
      return missions.map((mission) => ({ mission, text: textOf(datas.find(({ missionRef }) => missionRef === mission._id) ?? ({} as EntityBase)) })); // prettier-ignore
    };
    const [todoNow] = await find('missions', { _id: todo._id });
    const tasks = (todoNow!['todo'] as { values: { userComments?: string }[] }).values;
    for (const [at, { userComments }] of tasks.entries()) found[`task ${at}`] = [userComments];
    for (const [person, user] of users.entries()) {
      const ofPoll = await answers({ type: 'poll', descriptionRef: pollForm._id, ownerRef: user._id });
      const ofRequests = await answers({ type: 'service', descriptionRef: requestForm._id, creatorRef: user._id });
      found[`mission ${person}`] = (await answers({ _id: own[person]!._id })).map(({ text }) => text);
      found[`poll ${person}`] = ofPoll.map(({ text }) => text);
      found[`request ${person}`] = ofRequests.map(({ text }) => text).filter((text) => text?.startsWith(`${round}.`));
    }
    const [contest] = await answers({ _id: contested._id });
    const winner = users.findIndex(({ _id }) => _id === contest!.mission['ownerRef']);
    found[`contested ${winner}`] = [contest!.text];
    for (const [what, values] of Object.entries(found)) {
      const wanted = expected.of(what);
      const isRight = values.length <= 1 && wanted.has(values[0] as string | undefined);
      expect(isRight, `round ${round}: ${what} is ${JSON.stringify(values)}, and was left as ${[...wanted].join(' or ')}`).toBe(
        true,
      );
    }
    // Each finished mission must have exactly one photo and one to-do.
    for (const mission of [...own, contested]) {
      const [now] = await find('missions', { _id: mission._id });
      const counts = [(await find('photos', { missionRef: mission._id })).length, (await find('missions', { originalMissionId: mission._id })).length]; // prettier-ignore
      if (now!['status'] === 'finished') expect(counts, `round ${round}: photos and to-dos of ${mission._id}`).toEqual([1, 1]);
    }
    // Whoever was slower with the contested mission keeps his answers until he discards them. Nothing else may be left on the phones.
    for (const [person, phone] of phones.entries()) {
      const isOpen = [`mission ${person}`, `poll ${person}`, `contested ${person}`].some((what) =>
        expected.of(what).has(undefined),
      );
      // Load missions ahead, as the client does at each start.
      await phone.run(({ work }) => work.supply());
      const kept = await phone.run(({ work }) => work.discardOwn());
      if (isOpen) continue;
      const message = `round ${round}: kept by ${PEOPLE[person]}`;
      expect(kept, message).toEqual(person === winner ? [] : [`offline_${contested._id}`]);
    }
    await call('DELETE', `missions/${poll._id}`);
    if (CUTS > 100) console.log(`round ${round}: ${cuts()} cuts`);
  }
});

const newId = () => [...Array(24)].map(() => Math.floor(Math.random() * 16).toString(16)).join('');

async function disturb(phone: Phone, random: Random): Promise<void> {
  if (random.chance(0.25)) await phone.cut();
  else if (random.chance(0.05)) phone.fallSilent();
  else if (random.chance(0.5)) await phone.connect();
  if (random.chance(0.5)) phone.fail(CALLS, random.oneOf(['cut', 'lost', 'lost', 503]), random.below(4));
  if (random.chance(0.05)) phone.fail(/POST \/api\/missions\/replaceOrCreate/, 500);
}
