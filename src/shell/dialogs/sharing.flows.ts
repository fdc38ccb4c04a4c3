/** Lets people share a campaign, a course or a dashboard, and choose the role that each person gets. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { NetworkService } from '@core/services/network.service';
import { TranslateService } from '@core/services/translate.service';
import { UsersService } from '@core/services/users.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { dismissTopModal, leaveModal } from '@design-system/foundation/overlays/presenters';
import type { SharedUser, Sharing, SharingRole } from '@forms/picking/sharing';
import type { ZuxFormPermissions } from '@forms/picking/zux-form-permissions';
import { is, oneOf } from '@models/filters';
import type { User } from '@models/user.model';
import { firstValueFrom } from 'rxjs';
import { UtilsService } from '../utils/utils.service';
import { FormThenSave } from './form-then-save';

interface SharedRecord extends Pick<EntityBase, '_id' | '_acl'> {
  ownerRef?: string;
  creatorRef?: string;
  editorsRef?: string[];
  viewersRef?: string[];
  publishersRef?: string[];
}

export interface SharingOptions {
  /** The role that people have when they are added. */
  defaultRole?: 'editors' | 'viewers' | 'publishers';
  /** The roles to choose from; all roles when absent. */
  availableRoles?: SharingRole[];
  /** The most people that can be added, besides the owner. */
  maxUsersCount?: number;
  /** The ids of people who can be added; everybody when absent. */
  usersRef?: readonly string[];
  /** The creator, who keeps all rights even if the record gets another owner. */
  creatorRef?: string | null;
}

// prettier-ignore
const SHARED = [
  '_id', '_acl', 'ownerRef', 'creatorRef', 'editorsRef', 'viewersRef', 'publishersRef', 'publishedUsersRef', 'isNewSharing',
];
const LISTS = ['editors', 'viewers', 'publishers'] as const;

const ownerOf = (record: SharedRecord): string | undefined =>
  record.ownerRef ?? record.creatorRef ?? (record._acl?.creator as string | undefined);

@Injectable({ providedIn: 'root' })
export class SharingFlows {
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);
  private readonly broker = inject(BrokerService);
  private readonly network = inject(NetworkService);
  private readonly users = inject(UsersService);
  private readonly session = inject(SessionService);
  private readonly rights = inject(AuthenticationService);
  private readonly translate = inject(TranslateService);
  private readonly formThenSave = inject(FormThenSave);

  getCampaignUserRole(record: SharedRecord): SharingRole | undefined {
    const userId = this.session.user?._id ?? '';
    if (ownerOf(record) === userId || this.rights.hasRoles(['admin', 'clientadmin'])) return 'owner';
    if (record.editorsRef?.includes(userId)) return 'editor';
    if (record.viewersRef?.includes(userId)) return 'viewer';
    return record.publishersRef?.includes(userId) ? 'publisher' : undefined;
  }

  canManagePermissions(record: SharedRecord): boolean {
    return this.getCampaignUserRole(record) === 'owner';
  }

  /**
   * Lets the user share a record, and saves what he changes. When that fails, the dialog opens again with the people whom he
   * has chosen. Answers the record then; undefined when he closed the dialog. The record is read anew, as colleagues may have
   * shared it since. That takes a network. `proposal` changes what the dialog begins with.
   */
  async share<T extends SharedRecord>(
    collectionName: string,
    record: T,
    options?: SharingOptions,
    proposal: (stored: T) => Partial<T> = () => ({}),
  ): Promise<T | undefined> {
    if (this.network.isOffline()) return void (await this.dialog.alert('MANAGEPERMISSIONS', 'NOTSENTOFFLINE'));
    const read = this.broker.getById<T>(collectionName, record._id, SHARED);
    const stored = (await this.utils.whileLoading(() => firstValueFrom(read))) ?? record;
    // Keeps the former order, so that only added and removed people are sent.
    const inOrder = (ids: string[], known: string[] = []): string[] => [
      ...known.filter((id) => ids.includes(id)),
      ...ids.filter((id) => !known.includes(id)),
    ];
    let chosen: SharedRecord = { ...stored, ...proposal(stored) };
    for (let isAgain = false; ; isAgain = true) {
      const sharing = await this.showManagePermissions(chosen, options, isAgain);
      if (!sharing) return undefined;
      chosen = {
        ...chosen,
        editorsRef: inOrder(sharing.editors, stored.editorsRef),
        viewersRef: inOrder(sharing.viewers, stored.viewersRef),
        publishersRef: inOrder(sharing.publishers, stored.publishersRef),
        ...(sharing.ownerRef && { ownerRef: sharing.ownerRef }),
      };
      try {
        return { ...record, ...(await firstValueFrom(this.broker.change(collectionName, chosen, stored))) };
      } catch (error) {
        await this.formThenSave.tellNotSaved(error);
      }
    }
  }

  /**
   * Opens the dialog. Answers who shares the record from now on; undefined when the user closed the dialog. With `isDirty`, it
   * has unsaved changes from the beginning.
   */
  async showManagePermissions(record: SharedRecord, options: SharingOptions = {}, isDirty = false): Promise<Sharing | undefined> {
    const { defaultRole = 'editors', availableRoles, maxUsersCount, creatorRef, usersRef } = options;
    await import('@forms/picking/zux-form-permissions');
    const element = document.createElement('zux-form-permissions') as ZuxFormPermissions;
    let sharing: Sharing = {
      editors: record.editorsRef ?? [],
      viewers: record.viewersRef ?? [],
      publishers: record.publishersRef ?? [],
      ownerRef: ownerOf(record),
    };
    const known = new Map(
      (await firstValueFrom(this.users.getUsersByIds([...idsIn(sharing), ...(creatorRef ? [creatorRef] : [])]))).map((user) => [
        user._id,
        user,
      ]),
    );
    const given = sharing;
    /** Adds people who were not found, such as archived ones: the dialog does not show them, but they keep their roles. */
    const withUnknown = (shown: Sharing): Sharing => {
      const lists = LISTS.map((list) => [list, [...new Set([...shown[list], ...given[list].filter((id) => !known.has(id))])]]);
      return { ...shown, ...(Object.fromEntries(lists) as Pick<Sharing, (typeof LISTS)[number]>) };
    };
    const show = (): void => {
      const usersOf = (ids: string[]): SharedUser[] => ids.flatMap((id) => (known.get(id) as SharedUser | undefined) ?? []);
      const lists = LISTS.map((list) => [list, usersOf(sharing[list])] as const);
      Object.assign(element, Object.fromEntries(lists), {
        owner: usersOf([sharing.ownerRef ?? ''])[0],
        creator: usersOf([creatorRef ?? ''])[0],
      });
    };
    const add = async (): Promise<void> => {
      const shared = idsIn(sharing);
      const picked = await this.utils.showUsersSelection({
        filters: [
          [
            usersRef
              ? oneOf(
                  '_id',
                  usersRef.filter((id) => !shared.includes(id)),
                )
              : is('_id', 'nin', shared),
          ],
        ],
        ...(maxUsersCount && { maxSelectionNumber: maxUsersCount + 1 - shared.length }),
      });
      const users = (picked?.data ?? []) as User[];
      for (const user of users) known.set(user._id, user);
      // New people come first, so that they are visible.
      isDirty ||= users.length > 0;
      sharing = { ...sharing, [defaultRole]: [...users.map(({ _id }) => _id), ...sharing[defaultRole]] };
      show();
    };
    show();
    const canChangeOwner = this.canManagePermissions(record);
    Object.assign(element, { availableRoles, maxUsersCount, canChangeOwner, isDirty: () => isDirty });
    element.addEventListener('userRolesUpdated', ({ detail }: CustomEventInit<Sharing>) => {
      sharing = detail ? withUnknown(detail) : sharing;
      isDirty = true;
    });
    element.addEventListener('addClicked', () => void add());
    element.addEventListener('saveClicked', ({ detail }: CustomEventInit<Sharing>) => void dismissTopModal(detail, element));
    element.addEventListener('closeClicked', () => void leaveModal(element));
    const animations = { enterAnimation: 'fadeEnterAnimation', leaveAnimation: 'fadeLeaveAnimation' };
    const closed = await this.dialog.modal<Sharing | undefined>({ component: element, ...animations });
    return closed?.data && withUnknown(closed.data);
  }

  /** Lets the user share a campaign and saves that. */
  async onManagePermissions(campaign: SharedRecord): Promise<void> {
    const saved = await this.share('missiondescriptions', campaign);
    if (!saved) return;
    const { ownerRef, editorsRef, viewersRef, publishersRef } = saved;
    Object.assign(campaign, { ownerRef, editorsRef, viewersRef, publishersRef });
    await this.dialog.toast({
      message: this.translate.get('SAVESUCCESSFUL', { type: this.translate.get('campaign') }),
      position: 'top',
      duration: 2000,
      showBackdrop: false,
      cssClass: 'form-creator',
      showCloseButton: false,
    });
  }
}

const idsIn = ({ ownerRef, ...lists }: Sharing): string[] => [
  ...new Set([...(ownerRef ? [ownerRef] : []), ...LISTS.flatMap((list) => lists[list])]),
];
