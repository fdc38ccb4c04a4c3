/**
 * Room on the disk: nobody uses up what the database needs to write, or all that is left for his colleagues. Only what arrives counts, not what
 * somebody says of it, and what is on its way to the disk counts as if it were there.
 */
import { statfs } from 'node:fs/promises';
import type { Caller } from '../backend';
import { Refusal } from '../http/errors';
import type { Settings } from '../settings';
import { type Allowance, currentLink, currentShare, type Share, shareOf } from './shares';

const [MEGABYTE, GIGABYTE] = [1024 ** 2, 1024 ** 3];
const DAY_MS = 24 * 60 * 60 * 1000;
/** Anything smaller is accepted from people even when the disk is full: ticks, answers, messages. */
const SMALL = 16 * 1024;
/** What the database needs, and pictures in other sizes: without a few of those nobody sees any. */
const KEPT_FREE = 1.3 * GIGABYTE;
/** The bytes that somebody may store in a day: the bearer of a link, who fills in one mission, and a signed-in user. */
const FILES_OF_LINKS: Allowance = { name: 'files', most: 2 * GIGABYTE, every: DAY_MS };
const FILES: Allowance = { name: 'files', most: 20 * GIGABYTE, every: DAY_MS };
/** The same for his own words, as often as they are kept: a customer talks to a store for minutes. */
const WORDS_OF_LINKS: Allowance = { name: 'words', most: 2 * MEGABYTE, every: DAY_MS };
const WORDS: Allowance = { name: 'words', most: GIGABYTE / 2, every: DAY_MS };
/** And for records with all that follows from them: head office changes those of thousands of stores, and a whole office shares a network. */
const RECORDS_OF_LINKS: Allowance = { name: 'records', most: 50 * MEGABYTE, every: DAY_MS };
const RECORDS: Allowance = { name: 'records', most: 5 * GIGABYTE, every: DAY_MS };
const RECORDS_OF_MANY: Allowance = { name: 'records', most: 100 * GIGABYTE, every: DAY_MS };
/** What somebody may still write in small pieces when the disk is full. */
const WHEN_FULL: Allowance = { name: 'records on a full disk', most: 10 * MEGABYTE, every: DAY_MS };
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
const sharedBy = (sender: Sender): Share => (sender.userId || sender.link ? shareOf(sender) : currentShare());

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

/** The same without waiting, for records and messages. `isSaid`: they are somebody’s own words. */
export function takeRoomAtOnce(place: Place, sender: Sender, bytes: number, isSaid = false): void {
  const share = sharedBy(sender);
  if (free - underWay - bytes < KEPT_FREE) {
    if (bytes >= SMALL || share.usedOf(WHEN_FULL) + bytes > WHEN_FULL.most) throw full();
    share.take(WHEN_FULL, bytes);
  }
  if (isSaid) share.take(sender.link ? WORDS_OF_LINKS : WORDS, bytes);
  free -= bytes;
  lookAgain(place);
}

/** Counts all that is written in records for whoever has caused it, by whichever way it comes: many small ones fill a disk, too. */
export function countRecords(place: Place, bytes: number): void {
  const share = currentShare();
  if (share.isOwn) return;
  const used = share.usedOf(RECORDS);
  if (used > ALWAYS && free - underWay - KEPT_FREE < used) throw full();
  currentLink()?.take(RECORDS_OF_LINKS, bytes);
  share.take(share.isAdmin || share.isOfStranger ? RECORDS_OF_MANY : RECORDS, bytes);
  lookAgain(place);
}

function lookAgain(place: Place): void {
  if (performance.now() - lookedAt > LOOK_AFTER) look(place).catch(() => undefined);
}

const full = (): Refusal => new Refusal(507, 'InsufficientStorage', 'There is no room for this at the moment');
