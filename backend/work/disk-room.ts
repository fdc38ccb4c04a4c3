/**
 * Bounds what people store: in files, and in the database. The last gigabyte of the disk is kept for the database. Files count as they arrive, and
 * those that are still being written count as if they were on the disk.
 */
import { statfs } from 'node:fs/promises';
import type { Caller } from '../backend';
import { Refusal } from '../http/errors';
import type { Settings } from '../settings';
import { type Allowance, currentLink, currentUsage, type Usage, usageOf } from './usage';

const [MEGABYTE, GIGABYTE] = [1024 ** 2, 1024 ** 3];
const DAY_MS = 24 * 60 * 60 * 1000;
/** Anything smaller is accepted from people even when the disk is full: ticks, answers, messages. */
export const SMALL = 16 * 1024;
/** This room is kept for the database, and for the small copies of pictures that people see. */
const KEPT_FREE = 1.3 * GIGABYTE;
/** The bytes that may be stored in a day: by the bearers of links in one network, and by a signed-in user. */
const FILES_OF_LINKS: Allowance = { name: 'files', most: 2 * GIGABYTE, every: DAY_MS };
const FILES: Allowance = { name: 'files', most: 20 * GIGABYTE, every: DAY_MS };
/** The same for the database, where the history keeps each record as well. A whole office shares a network. */
const DATABASE = { ofLinks: 50 * MEGABYTE, ofPeople: 5 * GIGABYTE, ofMany: 50 * GIGABYTE };
/**
 * What changes in other records because of his changes: thousands may repeat what stands in one. On the disk it may be as much as is left for all
 * others; in memory, such records become longer by at most so much.
 */
const FOLLOWING: Allowance = { name: 'following', most: Infinity, every: DAY_MS };
const FOLLOWING_IN_MEMORY: Allowance = { name: 'following in memory', most: 100 * MEGABYTE, every: DAY_MS };
/** Small collections are kept in memory, too. A byte more there counts as much as so many bytes on the disk. */
const IN_MEMORY = 50;
/** What somebody may still write in small pieces when the disk is full. */
const WHEN_FULL: Allowance = { name: 'database on a full disk', most: 10 * MEGABYTE, every: DAY_MS };
/** The first half gigabyte of a day is always accepted while there is room. */
const ALWAYS = GIGABYTE / 2;
/** Files take room in such steps while they arrive. */
const STEP = MEGABYTE;
/** In milliseconds: the free room is read again after so long. Between two looks, small writes are subtracted. */
const LOOK_AFTER = 250;

type Sender = Pick<Caller, 'userId' | 'link'>;
type Place = Pick<Settings, 'dataDir'>;

/** The room on the whole disk when it was last looked at, without what was written at once since. */
let free = Infinity;
/** What others are writing now: nobody sees it on the disk yet. */
let underWay = 0;
let lookedAt = -Infinity;

async function look({ dataDir }: Place): Promise<void> {
  lookedAt = performance.now();
  const { bavail, bsize } = await statfs(dataDir);
  free = bavail * bsize;
}

/** Who counts for it: without a login, all in one network. Many use the link in a store's window, and one of them must not stop all. */
const sharedBy = (sender: Sender): Usage => (sender.userId && !sender.link ? usageOf(sender) : currentUsage());

/** The bytes that may still be written beside the room that the database needs. */
export async function roomLeft(dataDir: string): Promise<number> {
  await look({ dataDir });
  return free - underWay - KEPT_FREE;
}

const filesOf = ({ link }: Sender): Allowance => (link ? FILES_OF_LINKS : FILES);

/** Refuses a request before its body is sent, if there will be no room for it. Clients keep what they have to send, and try again later. */
export async function checkRoom(place: Place, sender: Sender, bytes: number, isFile: boolean): Promise<void> {
  if (bytes < SMALL) return;
  if (isFile) sharedBy(sender).take(filesOf(sender), bytes)();
  if ((await roomLeft(place.dataDir)) < bytes) throw full();
}

/** The room for a file until all of it is written. */
class Taken {
  private bytes = 0;
  private readonly givingBack: (() => void)[] = [];

  constructor(
    private readonly place: Place,
    private readonly sender: Sender | undefined,
  ) {}

  /** Takes room for the next part. What was taken for the one before is written by now. */
  async take(bytes: number): Promise<void> {
    const { sender } = this;
    if (sender) this.givingBack.push(sharedBy(sender).take(filesOf(sender), bytes));
    await look(this.place);
    const left = free - underWay + this.bytes - bytes - KEPT_FREE;
    // What he has stored today must not be more than what is left for all others.
    const own = sender ? sharedBy(sender).usedOf(FILES) : 0;
    if (left < Math.max(0, own - ALWAYS)) throw full();
    underWay += bytes - this.bytes;
    this.bytes = bytes;
  }

  /** `isKept`: it has arrived, and stays on the disk. */
  end(isKept: boolean): void {
    underWay -= this.bytes;
    this.bytes = 0;
    if (!isKept) for (const giveBack of this.givingBack.splice(0)) giveBack();
  }
}

/** Takes room for so many bytes while they are written. */
export async function inRoom<Result>(place: Place, sender: Sender, bytes: number, write: () => Promise<Result>): Promise<Result> {
  const taken = new Taken(place, sender);
  let isKept = false;
  try {
    await taken.take(bytes);
    const result = await write();
    isKept = true;
    return result;
  } finally {
    taken.end(isKept);
  }
}

/** Takes room for a file while it arrives: before its end nobody knows how long it is. What the backend makes by itself has no sender. */
export async function* inRoomAsItArrives(
  place: Place,
  sender: Sender | undefined,
  content: AsyncIterable<Buffer>,
): AsyncGenerator<Buffer> {
  const taken = new Taken(place, sender);
  let left = 0;
  let isWhole = false;
  try {
    for await (const chunk of content) {
      if (chunk.length > left) {
        left = Math.max(STEP, chunk.length);
        await taken.take(left);
      }
      left -= chunk.length;
      yield chunk;
    }
    isWhole = true;
  } finally {
    taken.end(isWhole);
  }
}

/**
 * Counts what somebody writes into the database, or refuses it. `kept`: by how many bytes this changes what is kept in memory. `longest`: the
 * size of the longest record, by which a full disk refuses. The backend's own work counts for nobody.
 */
export function takeDatabase(place: Place, bytes: number, kept = 0, link = currentLink(), longest = bytes): void {
  const usage = currentUsage();
  if (usage.isOwn) return;
  usage.take(FOLLOWING_IN_MEMORY, 1)();
  // Also before a refusal: otherwise nobody would notice that there is room again.
  lookAgain(place);
  if (crowdsOut(usage)) throw full();
  if (free - underWay - bytes < KEPT_FREE) {
    if (longest >= SMALL || usage.usedOf(WHEN_FULL) + bytes > WHEN_FULL.most) throw full();
    usage.take(WHEN_FULL, bytes);
  }
  const amount = bytes + IN_MEMORY * kept;
  // Small changes are accepted for longer: ticks, answers, settings.
  const takeFrom = (owner: Usage, most: number) =>
    owner.take({ name: 'database', most: amount < IN_MEMORY * SMALL ? 1.1 * most : most, every: DAY_MS }, amount);
  if (link) takeFrom(link, DATABASE.ofLinks);
  takeFrom(usage, usage.isAdmin || usage.isOfStranger ? DATABASE.ofMany : DATABASE.ofPeople);
  free -= bytes;
}

/** Counts what stays in memory of a record that somebody has written already: at most his next write is refused. */
export function countKept(bytes: number): void {
  for (const owner of [currentUsage(), currentLink()])
    if (owner?.isOwn === false) owner.take({ name: 'database', most: Infinity, every: DAY_MS }, IN_MEMORY * bytes);
}

/**
 * Counts a record that follows what somebody has changed elsewhere, and answers whether it may be written. One that grows only a little always may:
 * whoever is taken out of its readers must not stay because there is no room. If this is too much, his own next write is refused.
 */
export function mayFollow(userId: string | undefined, bytes: number, growth: number, isKept: boolean): boolean {
  const usage = userId ? usageOf({ userId }) : currentUsage();
  if (usage.isOwn) return true;
  const kept = isKept ? Math.max(0, growth) : 0;
  const isInMemory = usage.usedOf(FOLLOWING_IN_MEMORY) + kept <= FOLLOWING_IN_MEMORY.most;
  const hasRoom = isInMemory && free - underWay - bytes >= KEPT_FREE && !crowdsOut(usage, bytes);
  if (growth >= SMALL && !hasRoom) return false;
  usage.take(FOLLOWING, bytes);
  usage.take({ ...FOLLOWING_IN_MEMORY, most: Infinity }, kept);
  free -= bytes;
  return true;
}

/** Whether more has followed from his changes today than is left for all others. */
function crowdsOut(usage: Usage, bytes = 0): boolean {
  const own = usage.usedOf(FOLLOWING) + bytes - ALWAYS;
  return own > 0 && free - underWay - bytes - KEPT_FREE < own;
}

function lookAgain(place: Place): void {
  if (performance.now() - lookedAt > LOOK_AFTER) look(place).catch(() => undefined);
}

const full = (): Refusal => new Refusal(507, 'InsufficientStorage', 'There is no room for this at the moment');
