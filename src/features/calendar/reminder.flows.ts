/** Reminds people of something. The user chooses the people in a list, and writes the message. */
import { Injectable, inject } from '@angular/core';
import type { NotifiedType } from '@contract/notifications';
import type { AnyRecord } from '@contract/wire';
import { FeedsService } from '@core/services/feeds/feeds.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { newObjectId } from '@helpers/ids';
import type { EntityGridDialogOptions, GridFooterAction } from '@shell/dialogs/grid-dialog.options';
import { UtilsService } from '@shell/utils/utils.service';
import { oneOf } from '@models/filters';

interface ReminderRequest {
  allUserIds: readonly string[];
  entity: AnyRecord;
  entityType: NotifiedType;
  /**
   * Replaces the default footer and text area together. A caller that sets it must bring its own
   * button for sending, for which getReminderBaseFooterAction can be used.
   */
  gridDialogExtraOptions?: EntityGridDialogOptions['gridDialogExtraOptions'];
  title?: string;
}

@Injectable({ providedIn: 'root' })
export class ReminderFlows {
  private readonly utils = inject(UtilsService);
  private readonly feeds = inject(FeedsService);
  private readonly session = inject(SessionService);
  private readonly translate = inject(TranslateService);
  private readonly dialog = inject(DialogService);

  /** At first, everybody except the user is selected. */
  async showReminderNotification(request: ReminderRequest): Promise<void> {
    const { allUserIds, entity, entityType, title = 'NOTIFY', gridDialogExtraOptions } = request;
    // The user may be among the given ids and is taken out here. If nobody else remains, as when
    // the only id is the user's own, an alert appears and the list does not open.
    const allIds = allUserIds.filter((id) => id !== this.session.userId);
    if (!allIds.length) return void (await this.dialog.alert('REMINDER', 'REMINDERNOUSERFOUND', 'check', 'app-color'));
    // The same ids filter the list and preselect its rows, so nobody is selected who is not
    // listed. Both must stay in step.
    await this.utils.showEntityGrid({
      title,
      collectionName: 'user',
      filters: [[oneOf('_id', allIds)]],
      multiple: true,
      keepSelection: true,
      dynamicOrdering: false,
      hideSave: true,
      forceSelect: true,
      hideTotal: true,
      extraClass: 'notify',
      gridExtraOptions: { forceSelectEvent: true, forceSelectAllOptions: { selectAll: true, allIds } },
      gridDialogExtraOptions: gridDialogExtraOptions ?? {
        footerActions: [this.getReminderBaseFooterAction(entity, entityType)],
        extraTextAreaConfig: { label: this.translate.get('REMINDERTEXT'), text: this.translate.get('FEEDREADREMINDER') },
      },
    });
  }

  /**
   * Makes the button that sends the reminder. Call it once for each dialog, because the id made
   * inside belongs to all presses of this one button.
   */
  getReminderBaseFooterAction(entity: AnyRecord, entityType: NotifiedType): GridFooterAction {
    // Brings any selection into an array: nothing becomes [], a single 'a' becomes ['a'], and
    // ['a', 'b'] stays as it is, because flat() removes the extra level.
    const chosenOf = (selection: unknown): unknown[] => [selection ?? []].flat();
    // Made outside the handler so that a second try has the same sendingId. Made inside, each
    // press would count as a new sending. Another text, other people or even another order of the
    // same people also gives another id.
    const dialogId = newObjectId();
    return {
      text: () => this.translate.get('SENDNOTIFICATION'),
      color: () => 'app-color',
      isDisabled: (_, { getSelection }) => !chosenOf(getSelection()).length,
      handler: async (_, page) => {
        const about = { entity, entityType, additionalTypes: ['reminder'], notificationTitle: 'EVENTMANAGERNOTIF' };
        // The sending runs inside the closing of the dialog, which hands over the selection and
        // the text. Its result decides whether the toast below appears.
        const isSent = await page.closeCurrentModal((selection, content) => {
          const people = chosenOf(selection) as (string | AnyRecord)[];
          // The selection may hold plain ids or whole records; both end up as ids.
          const userIds = people.map((person) => (typeof person === 'string' ? person : person._id));
          // After a lost answer, the same words to the same people are sent again.
          const sendingId = [dialogId, content, ...userIds].join(' ');
          // Each reads it in his own language, unless the user has written something else.
          const isOurs = content === this.translate.get('FEEDREADREMINDER');
          return this.feeds.sendFeedReadReminder({
            userIds,
            content: isOurs ? '%FEEDREADREMINDER%' : content,
            sendingId,
            ...about,
          });
        });
        if (!isSent) return;
        const closeButtonText = this.translate.get('ZUVEXAOK');
        void this.dialog.toast({ message: 'NOTIFICATIONSEND', position: 'top', duration: 3000, closable: true, closeButtonText });
      },
    };
  }
}
