/** To-dos that managers write for stores: one for each store. Their tasks can be copied from earlier to-dos. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { orWithoutNetwork } from '@core/data/failures';
import { MissionCreatorService } from '@core/services/missions/creation/mission-creator.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { formatDate } from '@helpers/dates';
import { compactList, deepCopy } from '@helpers/objects';
import { userDisplayName } from '@helpers/text';
import type { DismissDetail } from '@design-system/foundation/overlays/overlay';
import type { TodoTaskEntry } from '@forms/todos/todo-tasks';
import { is, oneOf } from '@models/filters';
import type { Location } from '@models/location.model';
import type { Mission } from '@models/mission.model';
import type { FormDialogAction } from '@shell/dialogs/form-dialog-options';
import { FormThenSave, type NewId, PartlySaved } from '@shell/dialogs/form-then-save';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';

interface TodoForm {
  title?: string;
  locations?: Location[];
  todo?: { values?: TodoTaskEntry[]; description?: string; duedate?: Date | string };
  group?: string[];
}

@Injectable({ providedIn: 'root' })
export class TodoFlows {
  private readonly utils = inject(UtilsService);
  private readonly broker = inject(BrokerService);
  private readonly session = inject(SessionService);
  private readonly translate = inject(TranslateService);
  private readonly missionCreator = inject(MissionCreatorService);
  private readonly formThenSave = inject(FormThenSave);

  async showTodoMobileCreate(location?: Location): Promise<void> {
    // A store that is passed in goes before the user's own. With neither, the form starts without
    // a store.
    const own = location ?? (this.session.user?.['location'] as Location | undefined);
    const title = [this.translate.get('TODO'), formatDate(new Date(), 'L'), userDisplayName(this.session.user)].join(' - ');
    const data: TodoForm = { title, locations: compactList([own]), todo: { values: [] } };
    const importTasks: FormDialogAction = {
      text: () => this.translate.get('IMPORTFROMEXISTINGTODO'),
      handler: (answers) => this.importTasks(answers as TodoForm),
    };
    const options = {
      title: 'TODO',
      collectionName: 'MissionDescriptionTodo',
      showSaveAsFooter: true,
      saveText: this.translate.get('SUBMIT'),
      secondaryActions: [importTasks],
    };
    // Passing `newId` on lets each record take its id from the form's flow instead of making one
    // up while saving.
    await this.formThenSave.open({ data, options }, async (form: TodoForm, _, newId) => {
      await this.createEach(form, newId);
      return true;
    });
  }

  /** Returns the to-dos that the user has chosen. */
  showTodoImportTasks(): Promise<DismissDetail<EntityBase | EntityBase[]> | null> {
    return this.utils.showEntityGrid({
      collectionName: 'missions',
      title: 'TODO',
      multiple: true,
      readonly: true,
      keepSelection: true,
      filters: [[{ field: 'type', operator: { _id: 'eq' }, value: 'todo' }]],
      secondaryActions: [
        {
          icon: () => 'eye',
          text: () => 'VIEW',
          handler: (mission) => this.utils.showMissionDetail({ mission: mission as Mission }),
        },
      ],
    }) as Promise<DismissDetail<EntityBase | EntityBase[]> | null>;
  }

  /** Copies tasks without their results and old dates, for a to-do in this store. Only people who work there keep theirs. */
  async cleanUpTask(tasks: readonly TodoTaskEntry[], locationRef?: string): Promise<TodoTaskEntry[]> {
    // Gives the ids of the people who were assigned by name. Self-assigned tasks yield false and
    // tasks without a person undefined, and both are removed.
    const given = compactList(tasks.map(({ user }) => !user?.selfAssigned && user?.value?._id));
    const filters = [[oneOf('_id', given), is('locationRef', 'eq', locationRef)]];
    const options = { collectionName: 'user', filters, fields: ['_id'], limit: 0, orNone: true };
    // Without a store, or when nobody is assigned, no request is made. The list of people is then
    // empty, so no task keeps its person.
    const people = locationRef && given.length ? (await firstValueFrom(this.broker.getAll(options))).data : [];
    const isThere = (id?: string): boolean => people.some(({ _id }) => _id === id);
    // Only the fields named here are carried over, and `finished` starts empty. If one task is for
    // somebody in this store and the next for somebody elsewhere, the first keeps its `user` and
    // the second is copied without one. The deep copy keeps the new tasks from sharing objects
    // with the earlier to-do.
    return tasks.map(({ text, description, comments, isphotorequired, hasphoto, allowLibrary, user }) =>
      deepCopy({
        text,
        description,
        comments,
        isphotorequired,
        hasphoto,
        allowLibrary,
        finished: { value: null },
        ...(isThere(user?.value?._id) && !user?.selfAssigned && { user }),
      }),
    );
  }

  /** Adds tasks from other to-dos. The form only draws the list again if it is a new object, so it is copied. */
  private async importTasks(form: TodoForm): Promise<true> {
    // A cancelled dialog becomes an empty array, and a single choice becomes an array of one.
    const chosen = [(await this.showTodoImportTasks())?.data ?? []].flat() as Mission[];
    const earlier = chosen.flatMap(({ todo }) => (todo?.['values'] as TodoTaskEntry[] | undefined) ?? []);
    const [store, ...others] = form.locations ?? [];
    // People are only kept when exactly one store is chosen. With two stores, `others` has one
    // entry, so undefined is passed and every task comes without its person, as the same tasks go
    // to both.
    const tasks = await this.cleanUpTask(earlier, others.length ? undefined : store?._id);
    // The new tasks go behind those already in the form. If there are none, the form stays as it
    // is.
    if (tasks.length) form.todo = deepCopy({ ...form.todo, values: [...(form.todo?.values ?? []), ...tasks] });
    return true;
  }

  /**
   * Saves one record for each store, one after the other, or a single record when no store is
   * chosen. The order matters when something fails, because the stores before the failed one are
   * then known to be done.
   */
  private async createEach(form: TodoForm, newId: NewId): Promise<void> {
    const { title, todo, locations = [], group } = form;
    const creator = { creatorRef: this.session.userId, creatorDisplayName: userDisplayName(this.session.user) };
    const base = {
      type: 'todo',
      title,
      todo,
      ...creator,
      progress: { value: 0 },
      ...(todo?.duedate && { duedate: todo.duedate }),
    };
    // The chosen groups and everybody who has a task must be able to read the to-do, whichever
    // store it goes to.
    const given = [...(group ?? []), ...compactList((todo?.values ?? []).map(({ user }) => user?.value?._id))];
    // Without a store there are no store readers to add, so the user's own groups stand in unless
    // the form names some. The loop below then has nothing to do.
    if (!locations.length) await this.create({ ...base, _id: newId() }, [...(group ? [] : this.session.groups), ...given]);
    for (const [index, location] of locations.entries()) {
      try {
        // Each store gets a to-do of its own. The backend opens it to the people of that store.
        const record = { ...deepCopy(base), _id: newId(location._id) };
        // The page that was used to choose the store may not have loaded all of it, but lists need its place.
        const store =
          (await firstValueFrom(this.broker.getById<Location>('locations', location._id).pipe(orWithoutNetwork(null)))) ??
          location;
        // Works on the record itself, so it has to run before the record is taken apart and sent.
        this.missionCreator.setLocation(record as Partial<Mission>, store);
        // The store object is not sent with the record. Listeners get it back below, with the full
        // store that was loaded.
        const { location: _, ...sent } = record as Partial<Mission>;
        // Readers are the people and groups from above, together with those who may read the store
        // itself.
        const saved = await this.create(sent, [...given, ...(store._acl?.groups.r ?? [])]);
        this.utils.todoUpdated$.emit({ ...saved, location: store });
      } catch (error) {
        // The failed store and those after it are handed back. If the third of four fails, `index`
        // is 2 and the last two remain, so another try does not create the first two again.
        throw new PartlySaved({ ...form, locations: locations.slice(index) }, error);
      }
    }
  }

  /**
   * The readers must be set before the record is sent, as `setAcl` writes them into it. The set
   * removes repeats: somebody with three tasks is listed once.
   */
  private create(record: object, readers: string[]): Promise<EntityBase> {
    this.broker.setAcl(record, [...new Set(readers)]);
    return firstValueFrom(this.broker.upsert('missions', record, null, true, true));
  }
}
