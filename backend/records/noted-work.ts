/**
 * Long work that must follow a change. `database.noteChanges` writes it down in the same moment as the change, and the note goes when the work
 * is done: so a restart only interrupts it.
 */
import type { EntityBase } from '@contract/wire';
import type { Backend } from '../backend';
import { EVERY_COMPANY } from '../database/companies';
import { every, forEach } from '../work/clocks';
import { asBackend } from '../work/usage';
import type { Clock } from '../work/timetable';

/** Does the work of all notes in the collection `name`, and goes on with it as the timetable says. */
export function workOff<Note extends EntityBase>(
  backend: Backend,
  name: string,
  clock: Clock,
  work: (note: Note) => Promise<void>,
): void {
  const { database } = backend;
  const notes = database.collection(name);
  const busy = new Set<string>();
  /** Each change builds on the one before, so a company's changes are made one after the other. */
  const workFor = async (tenantId: string): Promise<void> => {
    if (busy.has(tenantId)) return;
    busy.add(tenantId);
    const tried = new Set<string>();
    const left = async () => (await notes.read({}, tenantId)).filter(({ _id }) => !tried.has(_id));
    for (let some = await left(); some.length; some = await left())
      await forEach(backend, some, async (note) => {
        tried.add(note._id);
        await work(note as Note);
        await notes.delete([note._id]);
      });
    busy.delete(tenantId);
  };
  database.onChange(name, ({ before, after }) =>
    before || !after ? undefined : asBackend(() => workFor(String(after._tenantRef))),
  );
  every(backend, clock, async () => {
    const companies = new Set((await notes.read({}, EVERY_COMPANY)).map(({ _tenantRef }) => String(_tenantRef)));
    await Promise.all([...companies].map(workFor));
  });
}
