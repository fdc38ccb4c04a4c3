/** Creates and edits tasks for the user and for others. Lists of tasks can be renamed and deleted. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { fixEntityRefAndGroup } from '@core/services/entity-audience';
import { NetworkService } from '@core/services/network.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { newObjectId } from '@helpers/ids';
import type { DismissDetail } from '@design-system/foundation/overlays/overlay';
import type { Memo } from '@models/memo.model';
import { FormThenSave, type NewId, PartlySaved } from '@shell/dialogs/form-then-save';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import type { MemoListResult } from './memo-list.page';

@Injectable({ providedIn: 'root' })
export class MemoFlows {
  private readonly utils = inject(UtilsService);
  private readonly broker = inject(BrokerService);
  private readonly session = inject(SessionService);
  private readonly network = inject(NetworkService);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly formThenSave = inject(FormThenSave);

  /** `tags` is the list to which the new task belongs. */
  async showMemoCreate(tags?: string | string[]): Promise<void> {
    const { user } = this.session;
    if (!user) return;
    const data = { tags: tags ? [tags].flat() : undefined, users: [user], usersRef: [user._id] };
    const form = { data, options: { collectionName: 'Memo', title: 'ZUVEXATASK' } };
    const isSaved = await this.formThenSave.open(form, async (memo: Memo, _, newId) => {
      await this.createEach(memo, newId);
      return true;
    });
    if (isSaved) this.toast(`NEWMEMOCREATED${this.network.isOffline() ? 'OFFLINE' : ''}`);
  }

  /** Saves a new task. The backend tells the people who have to do it. */
  async afterMemoCreate(memo: Memo): Promise<void> {
    const { user } = this.session;
    if (!user) return;
    fixEntityRefAndGroup(memo, user);
    memo._id ??= newObjectId();
    const saved = await firstValueFrom(this.broker.upsert('memos', memo, null, false, true));
    this.utils.memoCreated$.emit({ ...memo, ...saved });
  }

  /** Returns the new name as an array, as lists are stored. */
  async showMemoListEdit(list: string[]): Promise<string[] | null> {
    const newList = await this.formThenSave.rename(['ZUVEXALIST', 'RENAMEYOURLIST', list[0]], async (name) => {
      await firstValueFrom(this.broker.updateAll('memos', this.ownOf(list), { tags: [name] }));
      return [name];
    });
    if (!newList) return null;
    this.utils.memoListUpdated$.emit({ newList, oldList: list });
    return newList;
  }

  async showMemoListDelete(list: string[]): Promise<true | null> {
    const message = [this.translate.get('DELETEMEMOLISTCONFIRM', { list: list[0] ?? '' })];
    if (!(await this.dialog.confirm({ header: 'DELETE', message, cssClass: 'danger' }))) return null;
    const isDone = await this.utils.loadOrTell(async () => {
      await firstValueFrom(this.broker.deleteAll('memos', this.ownOf(list)));
      return true;
    });
    if (!isDone) return null;
    this.utils.memoListDeleted$.emit(list);
    return true;
  }

  async showMemoEdit(memo: Memo, host?: Element | null): Promise<EntityBase | null> {
    const { user } = this.session;
    if (!user) return null;
    const options = { collectionName: 'Memo', title: 'EDITTASK' };
    const form = { data: memo, options, ...(host && { host, topLeftIcon: 'left' }) };
    // The form does not change whether the task is done, because somebody may tick it meanwhile.
    const saved = await this.formThenSave.open(form, (changed: Memo) =>
      this.broker.change('memos', fixEntityRefAndGroup(changed, user), memo as EntityBase & Memo),
    );
    if (!saved) return null;
    this.utils.memoEdited$.emit(saved);
    this.toast('MEMOEDITED');
    return saved;
  }

  /** Returns the tasks as they are when the user closes the list. */
  async showMemoList(
    list: string | string[],
    direction?: 'X' | 'Y' | null,
    host?: Element | null,
    cssClass?: string,
  ): Promise<DismissDetail<MemoListResult> | null> {
    const [enterAnimation, leaveAnimation] =
      direction === 'Y'
        ? ['slideYEnterAnimation', 'slideYLeaveAnimation']
        : ['slideXEnterReverseAnimation', 'slideXLeaveReverseAnimation'];
    return this.dialog.modal<MemoListResult>({
      component: (await import('./memo-list.page')).MemoListPageComponent,
      data: { list: [list].flat(), closeIcon: this.coreConfig.isWeb() ? 'close' : 'left' },
      enterAnimation,
      leaveAnimation,
      cssClass,
      host,
    });
  }

  /** Opens the list that contains the task. */
  async showMemoById(id: string, host?: Element | null): Promise<unknown> {
    const memo = await firstValueFrom(this.broker.getById<Memo>('memos', id));
    if (memo?.tags?.length) return this.showMemoList(memo.tags, 'Y', host);
    return this.dialog.alert('ZUVEXATASK', this.translate.get('TASKISGONE'), 'rejected', 'danger');
  }

  private async createEach(memo: Memo, newId: NewId): Promise<void> {
    const { users = [], individualTask } = memo;
    // Somebody who alone is left of several keeps the id of the first try.
    if (!individualTask || users.length < 2) return this.afterMemoCreate({ ...memo, _id: newId(users[0]?._id) });
    for (const [index, user] of users.entries()) {
      try {
        await this.afterMemoCreate({ ...memo, _id: newId(user._id), users: [user], usersRef: [user._id] });
      } catch (error) {
        const left = users.slice(index);
        throw new PartlySaved({ ...memo, users: left, usersRef: left.map(({ _id }) => _id) }, error);
      }
    }
  }

  /** Lists are shared, so the user can only rename and delete the tasks that he has written himself. */
  private ownOf(list: string[]) {
    const { userId } = this.session;
    return { where: { and: [{ or: [{ creatorRef: userId }, { '_acl.creator': userId }] }, { tags: { eq: list } }] } };
  }

  private toast(message: string): void {
    void this.dialog.toast({ message, icon: 'check', cssClass: 'app-color', closable: true, closeButtonText: 'ZUVEXAOK' });
  }
}
