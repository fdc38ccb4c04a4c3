/** What courses, campaigns and messages start from. */
import { inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import type { AdminList, AdminSettings } from '@shell/grid/admin-entry';
import type { AppGridComponent } from '@shell/grid/app-grid.component';
import { firstValueFrom } from 'rxjs';
import { AskCallTell } from '../ask-call-tell';

type Template = EntityBase & { title?: string };

const byTitle = [{ colId: 'title', sort: 'asc' }];

/** Templates belong to the company of whoever makes them; administrators say for whom else they are. */
function startOfTemplate(): (template: object) => object {
  const isAdmin = inject(AuthenticationService).isAdmin();
  const { tenant } = inject(SessionService);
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
    const translate = inject(TranslateService);
    const act = inject(AskCallTell);

    const copy = async ({ _id: id }: Template): Promise<void> => {
      const saved = await act.call(async () => {
        const found = await firstValueFrom(broker.getById<Template>('missiondescriptiontemplates', id, ['*']));
        const { _id, ...template } = found ?? ({} as Template);
        const title = `${translate.get('ZUVEXACOPY')}: ${translate.polyglot(template.title ?? '')}`;
        return firstValueFrom(broker.save('missiondescriptiontemplates', { ...template, title }));
      });
      if (saved) grid().insert(saved);
    };

    return {
      sorts: byTitle,
      editsInFormOnly: true,
      beforeCreateFn: startOfTemplate(),
      secondaryActions: [{ text: 'DUPLICATE', icon: 'copy', handler: copy }],
    };
  },
};

export const messageTemplates: AdminList = {
  value: 'htmltemplates',
  title: 'MESSAGETEMPLATES',
  icon: 'email',
  position: 220,
  createText: 'NEWTEMPLATE',
  settings: () => {
    const start = startOfTemplate();
    const isAdmin = inject(AuthenticationService).isAdmin();
    return {
      sorts: byTitle,
      editsInFormOnly: true,
      beforeCreateFn: (template: { language?: string }) =>
        start(isAdmin ? { ...template, language: template.language || 'all' } : template),
    };
  },
};
