/** Lets the user share some pages of a mission with colleagues, who fill them in. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { MissionsService } from '@core/services/missions/missions.service';
import { NetworkService } from '@core/services/network.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { FormFieldType } from '@helpers/field-types';
import { compactList } from '@helpers/objects';
import type { Mission } from '@models/mission.model';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import { NoConnection } from '@core/data/failures';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';

/** A colleague, and the titles of his pages. */
type Share = [EntityBase | null, unknown[]];

/**
 * `showMissionShare` loads the current sharing, lets the user edit it in a form built by
 * `pageFor`, and passes the answer to `share`, which stores it and announces the result. The rows
 * of the form and the `Share` tuples have the same order: first the user, then the pages.
 */
@Injectable({ providedIn: 'root' })
export class MissionSharingFlows {
  private readonly forms = inject(FormThenSave);
  private readonly utils = inject(UtilsService);
  private readonly broker = inject(BrokerService);
  private readonly missions = inject(MissionsService);
  private readonly network = inject(NetworkService);
  private readonly session = inject(SessionService);
  private readonly translate = inject(TranslateService);

  /** Returns the stored mission, or nothing if the user cancels or is offline. */
  async showMissionShare(opened: Mission): Promise<Mission | undefined> {
    // Loads the mission again: a colleague who has finished his part meanwhile must not be asked again.
    const fields = ['sharedWith', 'sharedWithUsersRef', '_acl'];
    const stored = await firstValueFrom(this.broker.getById<Mission>('missions', opened._id, fields)).catch(() => null);
    // Loaded fields win over the opened ones. If loading failed, `stored` is null, spreading it
    // adds nothing, and the form starts with the sharing as it was opened.
    const mission = { ...opened, ...stored };
    const form = {
      data: { sharedWith: mission.sharedWith ?? [] },
      options: {
        slides: [this.pageFor(mission)],
        title: 'SHARE',
        saveText: 'ZUVEXASEND',
        showSaveAsFooter: true,
        noTenant: true,
      },
    };
    const result = await this.forms.open(form, (answer: { sharedWith?: Share[] }) =>
      this.share(mission, answer.sharedWith ?? []),
    );
    return result ?? undefined;
  }

  /**
   * Replaces the whole list of shares with `rows`, so a row that the user removed is gone
   * afterwards.
   */
  private async share(mission: Mission, rows: Share[]): Promise<Mission> {
    // Offline the change would stay on this device, where no colleague can see it.
    if (this.network.isOffline()) throw new NoConnection('missions');
    // A cell may hold one value or a list. `[[{ _id: 'u1' }], 'Photos']` becomes `[{ _id: 'u1' },
    // ['Photos']]`; of several users only the first is kept, and missing pages become an empty
    // list.
    const sharedWith = rows.map(([user, pages]) => [[user].flat()[0] as EntityBase | null, [pages ?? []].flat()] as Share);
    const sharedWithUsersRef = compactList(sharedWith.map(([user]) => user?._id));
    const { _id, _acl, description, location, owner } = mission;
    // Stores only these fields, so that changes by others are kept.
    const shared = { _id, _acl, hasBeenShared: true, sharedWith, sharedWithUsersRef } as Mission;
    // Has to come before the update, which sends `shared`.
    this.broker.setAcl(shared, undefined, undefined, undefined, sharedWithUsersRef, true);
    const saved = await firstValueFrom(this.missions.update(shared));
    // Later spreads win: the reply over what was sent, and that over what was loaded. The
    // description, location and owner come last, so the reply cannot replace those that the caller
    // had opened.
    const result = { ...mission, ...shared, ...saved, description, location, owner } as Mission;
    // Reached only after the update has succeeded; if it fails, nobody is told of a change.
    this.utils.todoUpdated$.emit(result);
    return result;
  }

  private pageFor({ description }: Mission) {
    // A page without an id is known by its title: `{ title: 'Photos' }` gets the `_id` 'Photos'. A
    // mission without slides offers no pages.
    const pages = (description?.slides ?? []).map(({ _id, title }) => ({ title, name: title, _id: _id ?? title }));
    // Leaves the current user out of the list, so he cannot share with himself.
    const others = [[{ field: '_id', operator: { _id: 'neq' }, value: this.session.userId }]];
    const picker = { inputComponentTag: 'zux-form-autocomplete', required: true };
    // The order of the columns matters, because `share` reads each row by position as user and
    // pages.
    const columns = [
      {
        ...picker,
        label: 'USER',
        inputComponentProps: { collectionName: 'user', entityType: 'users', iconPrefix: 'user', required: true, filters: others },
      },
      {
        ...picker,
        label: 'PAGE',
        linkedRow: true,
        inputComponentProps: { values: pages, isLocal: true, multiple: true, iconPrefix: 'pages', required: true },
      },
    ];
    const field = {
      name: 'sharedWith',
      type: FormFieldType.multiinput,
      icon: 'scan',
      hideLabel: true,
      preventAdditionalUsers: true,
    };
    return { title: this.translate.get('SHARE'), items: [{ ...field, columns }] };
  }
}
