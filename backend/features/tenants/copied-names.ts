/**
 * Ids and names for the copies of a tenant's records. The copy of a record always has the same id, so that copying again renews the copies
 * instead of adding others. References to a record become references to its copy.
 */
import type { EntityBase } from '@contract/wire';
import { stableId } from '../../database/ids';

const IDS = /[0-9a-f]{24}/g;
/**
 * Whether a field refers to records whose ids are words, such as lists of permissions. Permissions themselves are shared by all tenants.
 */
const namesTexts = (field: string) => /Refs?$/.test(field) && field !== 'aclPermissionsRef';

export class CopiedNames {
  private readonly ids = new Map<string, string>();
  private readonly texts = new Map<string, string>();
  /** Models of the camera: their files are asked for by the model's name, as in "shelf-goods/1/classes.json". */
  private readonly models = new Map<string, string>();
  private readonly usernames = new Map<string, string>();

  constructor(
    source: EntityBase,
    private readonly target: EntityBase,
  ) {
    this.ids.set(source._id, target._id);
  }

  add({ _id }: EntityBase): void {
    if (_id.length === 24 && _id.replace(IDS, '') === '') {
      this.ids.set(_id, stableId(this.target._id, _id));
      return;
    }
    const [name = '', ...file] = _id.split('/');
    const copy = `${name} (${String(this.target['name'])})`;
    this.texts.set(_id, [copy, ...file].join('/'));
    if (file.length) this.models.set(name, copy);
  }

  /** Gives a user another name: "ada@example.org" becomes "ada+<tenant>@example.org", where mails for Ada still arrive. */
  addUsername(username: string, isTaken: (name: string) => boolean): void {
    const [, box = username, host = ''] = /^([^@]+)(@.+)$/.exec(username) ?? [];
    const suffix = String(this.target['name']).replace(/[^\w-]+/g, '-');
    let name = `${box}+${suffix}${host}`;
    for (let count = 2; isTaken(name); count++) name = `${box}+${suffix}${count}${host}`;
    this.usernames.set(username, name);
  }

  idOf(id: string): string {
    return this.ids.get(id) ?? this.texts.get(id) ?? id;
  }

  usernameOf(username: unknown): unknown {
    return this.usernames.get(String(username)) ?? username;
  }

  /** A value with the copies' ids, also where an id is a part of a text, such as an address, or the name of a field. */
  translate(value: unknown, field = ''): unknown {
    if (typeof value === 'string') return this.translateText(value, field);
    if (Array.isArray(value)) return value.map((entry) => this.translate(entry, field));
    if (value === null || typeof value !== 'object' || value instanceof Date) return value;
    return Object.fromEntries(Object.entries(value).map(([key, member]) => [this.withIds(key), this.translate(member, key)]));
  }

  private translateText(text: string, field: string): unknown {
    if (field === 'username') return this.usernameOf(text);
    if (field === 'model_name') return this.models.get(text) ?? text;
    return (namesTexts(field) ? this.texts.get(text) : undefined) ?? this.withIds(text);
  }

  private withIds(text: string): string {
    return text.length < 24 ? text : text.replace(IDS, (id) => this.ids.get(id) ?? id);
  }
}
