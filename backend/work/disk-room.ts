/**
 * Room on the disk: nobody uses up what the database needs to write, or all that is left for his colleagues. Only what arrives counts, not what
 * somebody says of it, and what is on its way to the disk counts as if it were there.
 */
import { statfs } from 'node:fs/promises';
import type { Caller } from '../backend';
import { Refusal } from '../http/errors';
import type { Settings } from '../settings';
import { type Allowance, currentLink, currentUsage, type Usage, usageOf } from './usage';

const [MEGABYTE, GIGABYTE] = [1024 ** 2, 1024 ** 3];
const DAY_MS = 24 * 60 * 60 * 1000;
/** Anything smaller is accepted from people even when the disk is full: ticks, answers, messages. */
const SMALL = 16 * 1024;
/** What the database needs, and pictures in other sizes: without a few of those nobody sees any. */
const KEPT_FREE = 1.3 * GIGABYTE;
/** The bytes that somebody may store in a day: the bearer of a link, who fills in one mission, and a signed-in user. */
const FILES_OF_LINKS: Allowance = { name: 'files', most: 2 * GIGABYTE, every: DAY_MS };
const FILES: Allowance = { name: 'files', most: 20 * GIGABYTE, every: DAY_MS };
/** The same for the database, where the history keeps each record as well. A whole office shares a network. */
const DATABASE = { ofLinks: 50 * MEGABYTE, ofPeople: 5 * GIGABYTE, ofMany: 50 * GIGABYTE };
/** Small collections are kept in memory, too. By a byte that it takes more, somebody uses up as much as by so many on the disk. */
const IN_MEMORY = 50;
/** What somebody may still write in small pieces when the disk is full. */
const WHEN_FULL: Allowance = { name: 'database on a full disk', most: 10 * MEGABYTE, every: DAY_MS };
/** So much of what somebody stores is taken as long as there is any room. */
const ALWAYS = GIGABYTE / 2;
/** Files take room in such steps while they arrive. */
const STEP = MEGABYTE;
/** In milliseconds: short requests are counted, and the disk is looked at again after so long. */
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

/** Bearers of links write under no name. */
const sharedBy = (sender: Sender): Usage => (sender.userId || sender.link ? usageOf(sender) : currentUsage());

/** The bytes that may still be written beside the room that the database needs. */
export async function roomLeft(dataDir: string): Promise<number> {
  await look({ dataDir });
  return free - underWay - KEPT_FREE;
}

const filesOf = ({ link }: Sender): Allowance => (link ? FILES_OF_LINKS : FILES);

/**
 * Refuses what will find no room before it is sent, with an error that clients take for a passing one: what they have to send waits with them.
 * Nothing is taken yet: it takes its room where it is kept.
 */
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
    // Nobody takes more in a day than he leaves to all others.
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
 * The same for what somebody writes into the database, without waiting. `kept`: how many bytes more stay in memory, or fewer. What follows from
 * it is the backend's own work, and counts for nobody.
 */
export function takeDatabase(place: Place, bytes: number, kept = 0, link = currentLink()): void {
  const usage = currentUsage();
  if (usage.isOwn) return;
  if (free - underWay - bytes < KEPT_FREE) {
    if (bytes >= SMALL || usage.usedOf(WHEN_FULL) + bytes > WHEN_FULL.most) throw full();
    usage.take(WHEN_FULL, bytes);
  }
  const amount = bytes + IN_MEMORY * kept;
  // Whoever has used up his part still ticks off his work, and changes his own settings.
  const takeFrom = (owner: Usage, most: number) =>
    owner.take({ name: 'database', most: amount < IN_MEMORY * SMALL ? 1.1 * most : most, every: DAY_MS }, amount);
  if (link) takeFrom(link, DATABASE.ofLinks);
  takeFrom(usage, usage.isAdmin || usage.isOfStranger ? DATABASE.ofMany : DATABASE.ofPeople);
  free -= bytes;
  lookAgain(place);
}

function lookAgain(place: Place): void {
  if (performance.now() - lookedAt > LOOK_AFTER) look(place).catch(() => undefined);
}

const full = (): Refusal => new Refusal(507, 'InsufficientStorage', 'There is no room for this at the moment');
