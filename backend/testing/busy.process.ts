/**
 * People at work in a database, for a spec that ends them by force: they write alone and together, in long lists and in chats. Each write says
 * what it changes when it begins, and says so again once it is confirmed; its records hold its number.
 */
import { LocalDatabase } from '../database/database';

const [dataDir = '', firstNumber = '0'] = process.argv.slice(2);
const database = new LocalDatabase(dataDir, console.error);
await database.goOn();
const missions = database.collection('missions');
const STATES = ['booked', 'finished', undefined, ''];
const any = (count: number): number => Math.floor(Math.random() * count);
const by = { userId: 'seller' };

async function write(number: number): Promise<void> {
  const kind = any(12);
  const own = { 0: 600, 1: 3, 2: 3 }[kind] ?? 0;
  const ids = [...new Set([...Array.from({ length: 1 + any(5) }, () => `m${any(300)}`)])];
  const fresh = Array.from({ length: own }, (_, at) => `new-${number}-${at}`);
  const say = (event: string) => process.stdout.write(`${JSON.stringify({ event, number, kind, ids, fresh })}\n`);
  const mission = (_id: string) => ({ _id, _tenantRef: 'garden', status: STATES[any(4)], locationRef: `s${any(5)}`, number });
  say('begin');
  if (kind === 3) await missions.delete(ids, by);
  else if (kind === 4)
    await database.messages.append('garden', 'chat', { message: number, timetoken: database.messages.nextToken() });
  else if (!kind) await missions.put([...fresh, ...ids].map(mission), by);
  else await database.putTogether({ missions: [...ids, ...fresh].map(mission), memos: fresh.map((_id) => ({ _id })) }, by);
  say('done');
}

for (let number = Number(firstNumber); ; number++) {
  const writing = write(number);
  if (any(3)) await writing;
  await new Promise(setImmediate);
}
