/** Invites new colleagues and gives them groups, a role and courses. */
import { Injectable, inject } from '@angular/core';
import { mayGiveRoles } from '@contract/permissions';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { isCutOff } from '@core/data/failures';
import { CoreConfigService } from '@core/services/core-config.service';
import { GroupsService } from '@core/services/groups.service';
import { CoursesService } from '@core/services/learning/courses.service';
import { activeFilter, notBattleFilter } from '@core/services/learning/plan-filters';
import { LogService } from '@core/services/log.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { FormFieldType } from '@helpers/field-types';
import { translateStoredText } from '@helpers/text';
import type { AclPermissionList } from '@models/acl-permission-list.model';
import type { AclRole } from '@models/acl-role.model';
import { is, oneOf } from '@models/filters';
import type { FormField } from '@models/form-field';
import type { Plan } from '@models/plan.model';
import { type Pages, type RenderedForm, fieldOfFirstPage } from '@models/shared/form-hooks';
import { groupPicker } from '@models/shared/pickers';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import { serverErrorOf } from '@shell/utils/outcome.flows';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { tagsOfKind } from './tags-of-kind';

/**
 * The answers of the form. `aclRole` is null until one of several roles is chosen, and `courses`
 * is set to null whenever the groups change. Only `email` and `groups` go into the request that
 * creates the account; `complete` uses the rest.
 */
interface Invitation {
  email: string;
  groups: { _id: string }[];
  aclRole?: string | null;
  tags?: string[];
  courses?: Pick<Plan, '_id' | 'title'>[] | null;
  firstName?: string;
  lastName?: string;
}

/**
 * An invitation has two stages. While the form is open, only the account is created, and an error
 * there goes back to the form's save. Names, tags, role and courses need the id of the new user,
 * so they follow once the form has succeeded, and their failures are collected instead of thrown.
 */
@Injectable({ providedIn: 'root' })
export class InvitationFlows {
  private readonly formThenSave = inject(FormThenSave);
  private readonly accounts = inject(AuthenticationService);
  private readonly broker = inject(BrokerService);
  private readonly courses = inject(CoursesService);
  private readonly groups = inject(GroupsService);
  private readonly config = inject(CoreConfigService);
  private readonly session = inject(SessionService);
  private readonly translate = inject(TranslateService);
  private readonly dialog = inject(DialogService);
  private readonly utils = inject(UtilsService);
  private readonly log = inject(LogService);

  /** True if somebody was invited. If the account exists but other steps have failed, the last message says which. */
  async inviteUsers(): Promise<boolean> {
    // Asked before the form opens, since the role field is required and could not be filled
    // without a choice.
    const roles = await this.rolesToGive();
    if (!roles.length) {
      await this.dialog.alert('INVITEUSER', 'NOROLETOGIVE', 'badge', 'energized');
      return false;
    }
    // A single role is filled in here, and `fieldsFor` makes its field read-only. With several
    // roles null leaves the required field empty, so the user has to choose.
    const aclRole = roles.length === 1 ? roles[0]._id : null;
    // The form returns only the invited users, but the later steps need the answers too. Each try
    // overwrites them, so those of the last one count.
    let given: Invitation | undefined;
    /** An earlier try got no answer, but may have arrived. */
    let isUnsure = false;
    const invited = await this.formThenSave.open<EntityBase[] | null, Invitation>(
      { data: { aclRole, tags: this.ownTags() }, options: { title: 'INVITEUSER', saveText: 'INVITE', height: 'medium', noTenant: true, formDefinition: this.fieldsFor(roles) } }, // prettier-ignore
      async (answers) => {
        given = answers;
        try {
          return await this.inviteOrAsk(answers);
        } catch (error) {
          // Looks only if an earlier try was cut off, so this line must stay before the next one.
          // Example: the first try loses its answer, `known` is empty, the flag is set and the
          // error is thrown. The second try is refused because the account exists by now; the
          // search finds it, and the invitation counts as done.
          const known = isUnsure ? await this.findInvited(answers) : [];
          // Once set, the flag stays set for all further tries in this form.
          isUnsure ||= isCutOff(error);
          if (known.length) return known;
          throw error;
        }
      },
    );
    // Ends here if the form was cancelled, if the user wants no second account for a former
    // colleague, or if the answer lists nobody.
    if (!invited?.length || !given) return false;
    const answers = given;
    const missing = await this.utils.whileLoading(() => this.complete(invited, answers));
    await this.tellInvited(answers, missing);
    return true;
  }

  /** Null if the user does not want another account for somebody who has left. */
  private async inviteOrAsk(answers: Invitation): Promise<EntityBase[] | null> {
    // The first request has the backend refuse people who have left. Only that refusal leads to
    // the question, and a yes repeats the request without the check. Other errors, also those of
    // the second request, go on to the caller.
    try {
      return await this.invite(answers, true);
    } catch (error) {
      if (serverErrorOf(error).message !== 'USERHASLEFT') throw error;
      const isNew = await this.dialog.confirm({ header: 'INVITEUSER', message: 'USERHASLEFT', icon: 'user' });
      return isNew ? this.invite(answers, false) : null;
    }
  }

  /**
   * The account is created without roles; `complete` assigns the chosen one afterwards. Returns
   * just the users from the entries of the answer.
   */
  private async invite({ email, groups }: Invitation, refuseFormer: boolean): Promise<EntityBase[]> {
    const { tenant } = this.session;
    const answer = await firstValueFrom(
      this.accounts.inviteUsers({
        users: [{ email, roles: [] }],
        groups: groups.map(({ _id }) => _id),
        appName: this.config.getAppDisplayName(),
        appleStoreUrl: this.config.getAppleStoreUrl(),
        playStoreUrl: this.config.getPlayStoreUrl(),
        _tenantRef: tenant?._id,
        refuseFormer,
      }),
    );
    return answer.map((entry) => entry.user);
  }

  /** The account that the user has made with this address, if nobody has signed in with it yet. */
  private async findInvited({ email }: Invitation): Promise<EntityBase[]> {
    // An account with this address may have existed before. These conditions accept it only if it
    // is marked as invited and was created by the signed-in user, so another person's account is
    // not taken for the result of this try.
    const own = [is('invited', 'eq', true), is('_acl.creator', 'eq', this.session.userId)];
    // The address is compared without outer spaces and in lower case, however it was typed.
    const filters = [[is('email', 'eq', email.trim().toLowerCase()), ...own]];
    const found = this.broker.getAll<EntityBase>({ collectionName: 'user', filters, limit: 1, noCount: true });
    // A failed search counts as nothing found, so the user sees the error of the invitation and
    // not that of the search.
    return firstValueFrom(found).catch(() => []);
  }

  /** Gives the new users their names, role and courses. Returns a text for each step that has failed, with the reason. */
  private async complete(invited: EntityBase[], given: Invitation): Promise<string[]> {
    const { aclRole, courses, firstName, lastName } = given;
    // If no tags were asked for or chosen, the new users get all tags of the person who invites
    // them.
    const tags = given.tags?.length ? given.tags : this.session.user?.['tags'];
    const ids = invited.map(({ _id }) => _id);
    const missing: string[] = [];
    // Runs one step and never throws, so the steps after it run all the same. The text for a
    // failed step is `key`, with the reason in brackets: the translation of the error's name if
    // there is one, otherwise its message. Without either, the brackets are left out.
    const attempt = async (key: string, work: () => Promise<unknown>): Promise<void> => {
      try {
        await work();
      } catch (error) {
        this.log.error('An invitation is not complete.', error);
        const { name = '', message } = serverErrorOf(error);
        const reason = this.translate.hasKey(name) ? this.translate.get(name) : message;
        missing.push(this.translate.get(key) + (reason ? ` (${this.translate.polyglot(reason)})` : ''));
      }
    };
    // Empty names are left out, so that the patch does not write them.
    const names = { ...(firstName && { firstName }), ...(lastName && { lastName }) };
    // Names belong to one person, so only the first user gets them. Tags go to all.
    const profiles = invited.map(({ _id }, at) => ({ _id, ...(at ? {} : names), tags }));
    await attempt('INVITEDWITHOUTNAME', () => firstValueFrom(this.broker.patchAll('user', profiles)));
    if (aclRole) await attempt('INVITEDWITHOUTROLE', () => firstValueFrom(this.accounts.assignRole(aclRole, invited)));
    // Runs for each invitation, whether or not courses were chosen in the form. Those follow as a
    // separate step with its own text.
    await attempt('INVITEDWITHOUTTEAMCOURSES', () => firstValueFrom(this.courses.autoCreateCourse(ids)));
    if (courses?.length) await attempt('INVITEDWITHOUTCOURSES', () => this.courses.create(courses, ids));
    return missing;
  }

  private async tellInvited({ email, courses }: Invitation, missing: string[]): Promise<void> {
    const count = courses?.length ?? 0;
    // One course is called by its title, otherwise the number stands in its place. No course leads
    // to INVITATIONUSER, one to INVITATIONUSERCOURSE with its title, and three to
    // INVITATIONUSERCOURSES with "3".
    const title = count === 1 ? translateStoredText(courses?.[0].title ?? '') : String(count);
    const kind = count > 1 ? 'INVITATIONUSERCOURSES' : count ? 'INVITATIONUSERCOURSE' : 'INVITATIONUSER';
    if (!missing.length) {
      const message = [this.translate.get(kind, { email, count_courses: count, title })];
      await this.dialog.alert('PERFECT', message, 'check', 'app-color');
      return;
    }
    // The first line tells that the invitation is incomplete, and one line follows for each failed
    // step.
    const lines = [this.translate.get('INVITEDINCOMPLETE', { email }), ...missing.map((line) => `– ${line}`)];
    await this.dialog.alert('CAUTION', lines, 'warning', 'energized');
  }

  /** Nobody can sign in without a role. If no role is marked for invitations, administrators choose among all roles. */
  private async rolesToGive(): Promise<AclRole[]> {
    const all = { limit: -1, noCount: true as const, include: [] };
    const [known, lists] = await Promise.all([
      firstValueFrom(this.broker.getAll<AclRole>({ ...all, collectionName: 'aclRole' })),
      firstValueFrom(this.broker.getAll<AclPermissionList>({ ...all, collectionName: 'aclPermissionList' })),
    ]);
    // Roles refer to permission lists by id, so this map leads from a list to its permissions.
    // `given` joins those of all lists of a role; an id that is not in the map adds nothing.
    const permissionsOf = new Map(lists.map(({ _id, aclPermissionsRef = [] }) => [_id, aclPermissionsRef]));
    const offered = known.filter(({ isInInvite }) => isInInvite);
    const given = ({ aclPermissionListsRef = [] }: AclRole) => aclPermissionListsRef.flatMap((id) => permissionsOf.get(id) ?? []);
    // Users who do not run the company only get roles that are marked for invitations, and of
    // these only the ones that `mayGiveRoles` allows. For them there is no fallback to all roles.
    if (!this.runsCompany) return offered.filter((role) => mayGiveRoles(this.session.roles, given(role)));
    // A client administrator who is not an administrator cannot hand out a role that contains
    // 'admin'.
    const mayGive = (role: AclRole) => this.accounts.isAdmin() || !given(role).includes('admin');
    // The fallback is chosen before the filter. If one role is marked but may not be given, the
    // result is empty and does not widen to all roles.
    return (offered.length ? offered : known).filter(mayGive);
  }

  /**
   * Decides both which roles are offered and whether the group field is limited to the user's own
   * groups.
   */
  private get runsCompany(): boolean {
    return this.accounts.hasRoles(['admin', 'clientadmin']);
  }

  /**
   * The user's tags in the order store, region, country. They prefill the form and are also the
   * only values that its tag field offers.
   */
  private ownTags(): string[] {
    return (['store', 'region', 'country'] as const).flatMap((kind) => tagsOfKind(this.session.user?.['tags'], kind));
  }

  private fieldsFor(roles: readonly AclRole[]): FormField[] {
    const { accounts, session } = this;
    const { autocomplete, email, text } = FormFieldType;
    const hasCourses = accounts.hasAccessToQuelm();
    const ownTags = this.ownTags();
    // Gives a list with one field or none, to be spread into the form. `wanted` need not be a
    // boolean: a tag count of 0 also drops the field.
    const isAsked = (wanted: unknown, field: FormField): FormField[] => (wanted ? [field] : []);
    return [
      { name: 'email', title: 'EMAIL', type: email, required: true },
      {
        name: 'groups',
        title: 'GROUPS',
        type: autocomplete,
        collectionName: 'groups',
        required: true,
        multiple: true,
        helpBeneath: 'USERGROUPSHELP',
        filters: this.runsCompany ? groupPicker.filters : [[oneOf('_id', [...session.groups, null])]],
        onChange: this.onGroupsChanged as FormField['onChange'],
      },
      {
        name: 'aclRole',
        title: 'ACLROLE',
        type: autocomplete,
        icon: 'badge',
        idOnly: true,
        required: true,
        values: roles.map(({ _id, title, roleType = '' }) => ({ _id, title: title || this.translate.get(roleType) })),
        isLocal: true,
        readonly: roles.length === 1,
      },
      ...isAsked(hasCourses && accounts.hasRole('quelm_manager') && ownTags.length, {
        name: 'tags',
        title: 'ZUVEXATAGS',
        type: autocomplete,
        values: ownTags,
        tag: true,
        forceDisableCustomTags: true,
        multiple: true,
        clearable: true,
        icon: 'tag',
        required: !accounts.hasRole('quelm_admin'),
      }),
      // Users who may not assign courses are not asked for any: the backend would refuse them.
      ...isAsked(hasCourses && this.utils.getPermissions().canAssignCourse, {
        name: 'courses',
        title: 'COURSES',
        type: autocomplete,
        collectionName: 'plans',
        icon: 'courses',
        multiple: true,
        disabled: true,
      }),
      { name: 'firstName', title: 'FIRSTNAME', type: text },
      { name: 'lastName', title: 'LASTNAME', type: text },
    ];
  }

  /** Only courses that the chosen groups can see are offered. */
  private readonly onGroupsChanged = async (
    chosen: Invitation['groups'] | null,
    data: Invitation,
    _: FormField,
    pages: Pages,
    form: RenderedForm,
  ): Promise<void> => {
    // The courses field is missing for users who may not assign any, and then there is nothing to
    // update.
    const item = fieldOfFirstPage(pages, 'courses');
    if (!item) return;
    // Courses picked for the earlier groups may not be visible to the new ones, so they are
    // dropped before the request starts. The field stays disabled until its new filter is known,
    // or as long as no group is chosen.
    data.courses = null;
    form.forceFieldUpdate(Object.assign(item, { disabled: true }));
    if (!chosen?.length) return;
    const ids = chosen.map(({ _id }) => _id);
    // A course may belong to a group above the chosen one, so the ancestors are searched too. If
    // they cannot be loaded, the chosen groups alone are used, and the field still becomes usable.
    const groups = await firstValueFrom(this.groups.getAncestry(ids, 'ancestors')).catch(() => ids);
    // The groups may have changed during the request. If A was chosen and then B, a late answer
    // for A ends here, and the call for B sets the filter.
    if (data.groups !== chosen) return;
    // All three conditions stand in one inner list, so a course must meet them all.
    const filters = [[oneOf('group', groups), notBattleFilter(), activeFilter()]];
    form.forceFieldUpdate(Object.assign(item, { disabled: false, filters }));
  };
}
