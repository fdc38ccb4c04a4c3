/** Finds people by what they sign in with. Whoever guesses names asks often, and must not have all people gone through each time. */
import type { EntityBase } from '@contract/wire';
import type { Database } from '../backend';

type Field = 'username' | 'email';

const plain = (name: unknown): string => (typeof name === 'string' ? name.trim().toLowerCase() : '');
const keysOf = (user: EntityBase): string[] =>
  (['username', 'email'] satisfies Field[]).flatMap((field) => (plain(user[field]) ? `${field} ${plain(user[field])}` : []));

export class UserNames {
  /** The ids of those who have a name, once somebody has asked. */
  private known?: Map<string, Set<string>>;

  constructor(private readonly database: Database) {
    database.onChange('user', ({ before, after }) => {
      if (before) for (const key of keysOf(before)) this.known?.get(key)?.delete(before._id);
      if (after) this.add(after);
    });
  }

  having(field: Field, name: string): EntityBase[] {
    const users = this.database.collection('user');
    if (!this.known) {
      this.known = new Map();
      for (const user of users.all()) this.add(user);
    }
    return [...(this.known.get(`${field} ${plain(name)}`) ?? [])].flatMap((id) => users.get(id) ?? []);
  }

  private add(user: EntityBase): void {
    for (const key of keysOf(user)) {
      const ids = this.known?.get(key);
      if (ids) ids.add(user._id);
      else this.known?.set(key, new Set([user._id]));
    }
  }
}
