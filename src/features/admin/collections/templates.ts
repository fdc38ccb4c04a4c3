/** Templates for courses, campaigns and messages. */
import { inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { SessionService } from '@core/session/session.service';
import { LESSON_KINDS, lessonTypeName } from '@helpers/lessons';
import type { FormPage, FormQuestion } from '@forms/engine/form-options';
import { campaignTypesOf } from '@models/form-definition/campaign-types';
import type { MissionDescription } from '@models/mission-description.model';
import type { AdminList, AdminSettings } from '@shell/lists/admin-entry';
import type { AppGridComponent } from '@shell/lists/app-grid.component';
import { firstValueFrom } from 'rxjs';
import { UtilsService } from '@shell/utils/utils.service';
import { AskCallTell } from '../ask-call-tell';

type Template = EntityBase & { title?: string };

const byTitle = [{ colId: 'title', sort: 'asc' }];

/** A template belongs to the company of its author; only administrators can choose another one. */
function startOfTemplate(): (template: object) => object {
  // These calls need an injection context, so this function must itself be called while the
  // settings are built. The function it returns can run at any later time.
  const isAdmin = inject(AuthenticationService).isAdmin();
  const { tenant } = inject(SessionService);
  // Spreading `false` adds nothing, so an administrator's template keeps the `_tenant` it came
  // with. For others the session's company replaces whatever was there.
  return (template) => ({ ...template, ...(!isAdmin && { _tenant: tenant }) });
}

export const courseCategories: AdminList = {
  value: 'coursecategories',
  title: 'COURSECATEGORIES',
  icon: 'categories',
  position: 200,
  createText: 'NEWCATEGORY',
  settings: () => ({
    sorts: [{ colId: 'order', sort: 'asc' }],
    editsInFormOnly: true,
    // `||` also replaces an empty text, which `??` would keep.
    beforeCreateFn: (category: { icon?: string }) => ({ ...category, icon: category.icon || 'folder' }),
  }),
};

export const formTemplates: AdminList = {
  value: 'missiondescriptiontemplates',
  title: 'FORMTEMPLATES',
  icon: 'form',
  position: 210,
  createText: 'NEWTEMPLATE',
  settings: (grid: () => AppGridComponent): AdminSettings => {
    const broker = inject(BrokerService);
    const act = inject(AskCallTell);
    const utils = inject(UtilsService);
    const session = inject(SessionService);
    // Lessons are added by hand to the campaign types of this app. The field for the kind of
    // lesson depends on exactly this word.
    const kinds = [...campaignTypesOf(inject(CoreConfigService).getAppType()), 'lesson'];
    const start = startOfTemplate();
    /** Whether the template has its kind already: it keeps that, since its questions are made for it. */
    let hasKind = false;
    // `hasKind` is read when the pages are built, so one of the two hooks below must have set it
    // by then. The field 'type' becomes two fields, and the others stay where they are.
    const withKind = (pages: FormPage[]): FormPage[] =>
      pages.map((page) => ({
        ...page,
        items: page.items.flatMap((field) => (field.name === 'type' ? kindFields(field, kinds, hasKind) : field)),
      }));
    // `copy` and `design` read the template again by its id and don't rely on the row. The answer
    // may be null, and both then do nothing.
    const read = (id: string): Promise<Template | null> =>
      firstValueFrom(broker.getById<Template>('missiondescriptiontemplates', id, ['*']));

    const copy = async ({ _id: id }: Template): Promise<void> => {
      const saved = await act.call(async () => {
        const template = await read(id);
        // Null passes through the `&&` and makes `saved` falsy, so no row is added to the grid.
        // Otherwise the duplicate is inserted without reading the list again.
        return template && utils.duplicateTemplate(template as MissionDescription);
      });
      if (saved) grid().insert(saved);
    };
    const design = async ({ _id }: Template): Promise<void> => {
      const template = await read(_id);
      if (template) await utils.showFormCreatorTemplate(template as MissionDescription);
    };

    return {
      sorts: byTitle,
      editsInFormOnly: true,
      slidesTransform: withKind,
      // For the author's groups, too: otherwise only he would see the template.
      beforeCreateFn: (template: { group?: string[] }) => {
        // The flag is shared by all templates opened from this list. Without the reset, a new
        // template would open with a locked kind after an existing one.
        hasKind = false;
        // Only a missing group is filled in; an empty list that was passed on purpose stays empty.
        return start({ ...template, group: template.group ?? session.getCreationGroups() });
      },
      beforeUpsertFn: (template: Template) => {
        // A stored template without a type can still be given one, and its field stays open for
        // that.
        hasKind = !!template['type'];
        return template;
      },
      secondaryActions: [
        { text: 'DESIGNFORM', icon: 'form', handler: design },
        { text: 'DUPLICATE', icon: 'copy', handler: copy },
      ],
    };
  },
};

/** The fields for the kind of a template: each list of campaigns or lessons offers those of its kind. */
function kindFields(type: FormQuestion, kinds: string[], hasKind: boolean): FormQuestion[] {
  // The second field is built from this one and takes over `required`, `clearable` and `readonly`.
  // Once a template has its kind, the kind of lesson is therefore locked along with it.
  const kind = { ...type, values: kinds, required: true, clearable: false, readonly: hasKind };
  // Packages are left out of the choice. The remaining kinds become pairs of id and title: the
  // form shows the title.
  const values = LESSON_KINDS.filter((name) => name !== 'scorm').map((_id) => ({ _id, title: lessonTypeName(_id) }));
  // The condition ties this field to the type 'lesson', so a campaign template is not asked for a
  // kind of lesson.
  const ofLesson = { ...kind, name: 'lessonType', title: 'KINDOFLESSON', values, idOnly: true, condition: 'type == "lesson"' };
  return [kind, ofLesson];
}

export const messageTemplates: AdminList = {
  value: 'htmltemplates',
  title: 'MESSAGETEMPLATES',
  icon: 'email',
  position: 220,
  createText: 'NEWTEMPLATE',
  settings: () => {
    // Both values are taken here, since `inject` would fail inside the hook, which runs later.
    const start = startOfTemplate();
    const isAdmin = inject(AuthenticationService).isAdmin();
    return {
      sorts: byTitle,
      editsInFormOnly: true,
      // Only an administrator's template gets the language 'all' when it has none, an empty text
      // included. For others the language stays as it came, and `start` sets the company.
      beforeCreateFn: (template: { language?: string }) =>
        start(isAdmin ? { ...template, language: template.language || 'all' } : template),
    };
  },
};
