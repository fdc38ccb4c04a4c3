import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import type { Location } from './location.model';
import { ofNextMissions } from './shared/pickers';
import { RoleCondition } from './shared/role-conditions';

const { text, textarea, datetime, autocomplete, todolist } = FormFieldType;
/**
 * Spread into the fields that people fill in, so that a value stays in the record while its field
 * is hidden, such as the title when its role condition fails.
 */
const kept = { deleteOnHidden: false } as const;

/** Gives the same list of tasks to several stores. */
@Model({ className: 'MissionDescriptionTodo' })
export class MissionDescriptionTodo {
  @Field({ ...kept, type: text, required: true, condition: RoleCondition.isMobile })
  title?: string;

  @Field({
    ...kept,
    type: autocomplete,
    collectionName: 'locations',
    multiple: true,
    required: true,
    icon: 'store',
    help: 'MISSIONDESCRIPTIONTODOLOCATIONSHELP',
  })
  locations?: Location[];

  @Field({
    title: 'DESCRIPTION',
    ...kept,
    name: 'todo.description',
    type: textarea,
    required: false,
    language: 'html',
    icon: 'text-predefined',
  })
  todoDescription?: never;

  @Field({
    title: 'DUEDATE',
    ...kept,
    name: 'todo.duedate',
    type: datetime,
    required: false,
    icon: 'calendar',
  })
  todoDuedate?: never;

  @Field({ ...kept, type: todolist, hideLabel: true, required: true })
  todo?: Record<string, unknown>;

  @Field(ofNextMissions('TASKSOFNEXTMISSIONS'))
  info?: never;
}
