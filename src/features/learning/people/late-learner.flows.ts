/** Reminds learners of overdue courses, with a message that the user writes, or with a standard one in each learner's language. */
import { Injectable, inject } from '@angular/core';
import type { NotificationAnswer } from '@contract/notifications';
import { CourseStatistics, type LateLearner } from '@core/services/learning/course-statistics';
import { LogService } from '@core/services/log.service';
import { type Notice, PushService } from '@core/services/push.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { FormFieldType } from '@helpers/field-types';
import { newObjectId } from '@helpers/ids';
import { userDisplayName } from '@helpers/text';
import type { FormField } from '@models/form-field';
import type { Plan } from '@models/plan.model';
import type { User } from '@models/user.model';
import type { FormDynamicDialogOptions } from '@shell/dialogs/form-dialog-options';
import { FormThenSave, type NewId } from '@shell/dialogs/form-then-save';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { tagsOfKind } from './tags-of-kind';

interface Message {
  template?: string;
  recipients?: Partial<User>[];
}

/** `lateUsers` is 0 if nobody is late. Null means that the user has cancelled, anything else is the result of sending. */
type Outcome = { lateUsers: 0 } | null | unknown;

const AT_ONCE = 8;
const IN_BADGE = {
  pendingBadgePath: 'pendingBadges.courses.ongoing',
  notificationOptions: { ios_badgeType: 'Increase', ios_badgeCount: 1 },
};

@Injectable({ providedIn: 'root' })
export class LateLearnerFlows {
  private readonly statistics = inject(CourseStatistics);
  private readonly session = inject(SessionService);
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  private readonly push = inject(PushService);
  private readonly log = inject(LogService);
  private readonly forms = inject(FormThenSave);
  /** The ids of reminders whose answer got lost, by day and courses: sent again, they reach nobody twice. */
  private readonly unanswered = new Map<string, string>();

  /** Lets the user write a message to the late learners, and leave some of them out. Errors are shown and returned, not thrown. */
  async showSendNotificationLateUsers(
    userIds: readonly string[] = [],
    planIds: readonly string[] = [],
    title = 'NOTIFYLATEUSERS',
  ): Promise<Outcome> {
    return this.attempt(async () => {
      const late = await this.findLate(userIds, planIds);
      if (!late.length) return { lateUsers: 0 };
      const answers = await this.forms.open(this.messageForm(late, title), ({ template, recipients = [] }: Message, _, newId) => {
        const ids = new Set(recipients.map(({ _id }) => _id));
        return this.sendToSome(
          late.filter(({ _id }) => ids.has(_id)),
          newId,
          template,
        );
      });
      return answers?.length ? this.tellSent(answers.filter((answer) => (answer as NotificationAnswer).pushRecipients > 0).length) : null; // prettier-ignore
    });
  }

  /**
   * Users who may not remind everybody reach the learners of their own stores, and those of courses that are marked for these. Of people and
   * courses that they have chosen, they reach all.
   */
  private async findLate(userIds: readonly string[], planIds: readonly string[]): Promise<LateLearner[]> {
    const isForAll = this.utils.getPermissions().canSendRemindersToAll || userIds.length + planIds.length > 0;
    const own = (['store', 'region'] as const).map((kind) => tagsOfKind(this.session.user?.['tags'], kind));
    const tags = isForAll ? undefined : (own.find(({ length }) => length) ?? []);
    const look = { message: 'LOADINGLATECOURSES', position: 'top', duration: 0, showBackdrop: false, closable: true };
    const toast = await this.dialog.createToast({ ...look, closeButtonText: this.translate.get('CLOSE') });
    try {
      return await firstValueFrom(this.statistics.getUsersLateCourses(userIds, planIds, tags));
    } finally {
      await toast.dismiss();
    }
  }

  /** Fails if no message arrives at all: then the form opens again, with the message still in it. */
  private async sendToSome(late: readonly LateLearner[], newId: NewId, template = ''): Promise<unknown[]> {
    const answers = await this.notifyLateUsers(late, template, newId);
    const isSent = (answer: unknown): boolean => (answer as Partial<NotificationAnswer>).pushRecipients !== undefined;
    if (answers.length && !answers.some(isSent)) throw answers[0];
    return answers;
  }

  private messageForm(late: readonly LateLearner[], title: string): FormDynamicDialogOptions {
    const recipients = late.flatMap(({ user }) => user ?? []);
    const people: FormField = {
      name: 'recipients',
      title: 'RECIPIENTS',
      type: FormFieldType.autocomplete,
      icon: 'user',
      entityType: 'user',
      required: true,
      multiple: true,
      isLocal: true,
      values: recipients as FormField['values'],
    };
    const text: FormField = {
      name: 'template',
      title: 'MESSAGE',
      type: FormFieldType.textarea,
      required: true,
      help: 'REMINDERHELP',
    };
    return {
      data: { recipients, template: this.translate.get('REMINDERTEMPLATE') },
      options: { title, saveText: 'ZUVEXASEND', height: 'medium', noTenant: true, formDefinition: [text, people] },
      formExtraOptions: {
        saveValidateFn: async (save, { recipients: chosen }) =>
          (await this.isSure((chosen as Message['recipients'])?.length ?? 0)) ? save() : undefined,
      },
    };
  }

  /** If a message cannot be sent, the others are sent all the same. The result contains the error in its place. */
  async notifyLateUsers(late: readonly LateLearner[], template: string, newId: NewId): Promise<unknown[]> {
    const title = userDisplayName(this.session.user);
    const waiting = late.filter(({ _id, user }) => _id && user).values();
    const answers: unknown[] = [];
    const work = async (): Promise<void> => {
      for (const { _id, user, latePlans, lastCourseId } of waiting) {
        const notice: Notice = {
          mode: 'notification',
          title,
          important: true,
          ...IN_BADGE,
          body: reminderFor(template, user.firstName || userDisplayName(user), latePlans),
          sendingId: newId(`${_id} ${template}`),
          data: { entityType: 'courses', ...(latePlans === 1 && { entityId: lastCourseId }) },
        };
        answers.push(await firstValueFrom(this.push.notifyUserById(_id, notice)).catch((error: unknown) => error));
      }
    };
    await Promise.all(Array.from({ length: AT_ONCE }, work));
    return answers;
  }

  /** Sends a standard message, which each learner reads in his own language. */
  async notifyLateUsersUseServerTranslation(
    userIds: readonly string[] = [],
    plans: readonly Pick<Plan, '_id' | 'title'>[] = [],
  ): Promise<Outcome> {
    return this.attempt(async () => {
      const [only] = plans.length === 1 ? plans : [];
      const planIds = plans.map(({ _id }) => _id);
      const late = await firstValueFrom(this.statistics.getUsersLateCourses(userIds, planIds));
      if (!late.length) return { lateUsers: 0 };
      if (!(await this.isSure(late.length)) || !plans.length) return null;
      const deed = [new Date().toDateString(), ...planIds].join();
      const sendingId = this.unanswered.get(deed) ?? newObjectId();
      this.unanswered.set(deed, sendingId);
      const answer = await firstValueFrom(
        this.push.notifyUsersById(
          late.map(({ _id }) => _id),
          {
            mode: 'notification',
            title: only?.title ?? '%ONGOINGQUELMCOURSESTITLE%',
            body: '%COURSE7DAYS%',
            useServerTranslations: true,
            ...IN_BADGE,
            data: { entityType: 'plans', ...(only && { entityId: only._id }) },
            sendingId,
          },
        ),
      );
      this.unanswered.delete(deed);
      return this.tellSent(answer.pushRecipients);
    });
  }

  async onNotifyUsers(plan: Pick<Plan, '_id' | 'title'>): Promise<void> {
    await this.tellNobodyLate(await this.notifyLateUsersUseServerTranslation([], [plan]));
  }

  /** The menu of what managers can do for learners. */
  async onUsersActions(hasBattle = false): Promise<void> {
    const can = this.utils.getPermissions();
    const entry = (text: string, icon: string, description: string, isShown: boolean, handler: () => unknown) => ({
      text: this.translate.get(text),
      icon,
      iconColor: 'app-color',
      description: this.translate.get(description),
      isVisible: () => isShown,
      handler,
    });
    await this.dialog.actionsheet({
      buttons: [
        entry('OFFLINEBATTLE', 'group', 'OFFLINEBATTLECREATEDESCRIPTION', hasBattle && can.canCreateBattles, () => this.utils.showCreateBattleForm()), // prettier-ignore
        entry('INVITEUSER', 'email', 'INVITEUSERDESCRIPTION', can.canInviteNewLearners, () => this.utils.inviteUsers()),
        entry('NOTIFYLATEUSERS', 'activity', 'SENDNOTIFICATIONDESCRIPTION', can.canSendCourseReminders, () =>
          this.remindLateLearners(),
        ),
        entry('ASSIGNCOURSES', 'assign', 'ASSIGNCOURSEDESCRIPTION', can.canAssignCourse, () => this.utils.assignCourses()),
      ],
    });
  }

  /** Reminds the late learners of these courses, or of all courses. */
  async remindLateLearners(planIds: readonly string[] = []): Promise<void> {
    await this.tellNobodyLate(await this.showSendNotificationLateUsers([], planIds));
  }

  private async tellNobodyLate(outcome: Outcome): Promise<void> {
    if ((outcome as { lateUsers?: number } | null)?.lateUsers === 0) await this.dialog.alert('PERFECT', 'NOBODYTONOTIFY', 'check', 'app-color'); // prettier-ignore
  }

  private async isSure(total: number): Promise<boolean> {
    const message = this.translate.get('NOTIFYCONFIRM', { total, smart_count: total });
    return (await this.dialog.confirm({ header: 'REMINDER', message })) === true;
  }

  private tellSent(count: number): Promise<unknown> {
    const message = this.translate.get('REMINDERSSENT', { smart_count: count });
    return this.dialog.alert('PERFECT', message, 'check', 'app-color');
  }

  private async attempt(work: () => Promise<Outcome>): Promise<Outcome> {
    try {
      return await work();
    } catch (error) {
      this.log.error('Late learners are not reminded.', error);
      await this.utils.showGenericError(error);
      return error;
    }
  }
}

/** A space after the name is removed with the placeholder: "{{name}} , …" becomes "Ann, …", as "{{name}}, …" does. */
export const reminderFor = (template: string, name = '', latePlans?: number): string =>
  template.replace(/\{\{name\}\} ?/, () => name).replace('{{number}}', () => String(latePlans ?? ''));
