/** Names photos in an archive: the store is the folder or stands first; campaign, question and day make the name. No name comes twice. */
import type { EntityBase } from '@contract/wire';
import { formatDate } from '@helpers/dates';
import type { Say } from '../../outbox/dictionary';
import { reader } from '../../query/paths';
import { clockOf } from '../stores/store-clock';

const LONGEST = 80;

export class PhotoNames {
  private readonly taken = new Map<string, number>();

  constructor(
    private readonly folderFields: string[][],
    private readonly hasFolders: boolean,
    private readonly say: Say,
  ) {}

  of(photo: EntityBase, ending: string): string {
    const safe = (text: unknown): string => (typeof text === 'string' ? asName(this.say(text)) : '');
    const firstOf = (paths: string[]): string => paths.map((path) => safe(reader(path)(photo))).find(Boolean) ?? '';
    const date = photo['date'] ?? photo._ect;
    const store = photo['location'] as EntityBase | undefined;
    const day = date ? formatDate(clockOf(store).at(new Date(date as string)), 'YYYY-MM-DD') : undefined;
    const place = this.hasFolders ? undefined : store?.['title'];
    const parts = [place, reader('missiondescription.title')(photo), photo['title'], day].map(safe).filter(Boolean);
    const folders = this.hasFolders ? this.folderFields.map(firstOf).filter(Boolean) : [];
    const name = [...folders, parts.join(' - ') || 'photo'].join('/');
    const count = (this.taken.get(name) ?? 0) + 1;
    this.taken.set(name, count);
    return `${name}${count > 1 ? ` (${count})` : ''}${ending}`;
  }
}

/** A text as a file name that every system takes, and that cannot lead out of the archive. */
const asName = (text: string): string =>
  text
    .replace(/[\p{Cc}\s\\/:*?"<>|%]+/gu, ' ')
    .replace(/^[.\s]+|(?<![.\s])[.\s]+$/g, '')
    .slice(0, LONGEST)
    .trim();
