/** The fields that queries load for related records. */

export const personFields = ['_id', 'firstName', 'lastName', 'username', 'imageData', 'email', 'telephone'];

// prettier-ignore
export const storeFields = [
  '_id', 'clientid', 'title', 'address', 'tags', 'contactname', 'contactemail', 'contactphone', 'info', 'imageData', 'isPlacedByTown',
];

interface Relation {
  relation: string;
  scope: { fields: string[] };
}

const relation = (name: string, fields: string[]): Relation => ({ relation: name, scope: { fields } });
export const person = (name: string): Relation => relation(name, personFields);
export const store = (name = 'location'): Relation => relation(name, storeFields);
/** A store with its rules for dates on the shelf, which new aisles start with. */
export const storeWithShelves = (): Relation =>
  relation('location', [
    ...[...storeFields, 'withdrawalDelay', 'markdownDelay', 'stockDelay', 'disableMarkdownDragging', 'quickInventory'],
  ]);
export const part = relation;

/** The query for a model: all of its own fields, and the given fields of related records. */
export function query(...include: Relation[]): { fields: string[]; include: Relation[] } {
  const related = include.flatMap(({ relation: name, scope }) => scope.fields.map((field) => `${name}.${field}`));
  return { fields: ['*', ...related], include };
}
