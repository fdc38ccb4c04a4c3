/** Course packages, and how far learners are in them. */
import { inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { CoursesService } from '@core/services/learning/courses.service';
import { ScormCloudService } from '@core/services/learning/scorm-cloud.service';
import { DialogService } from '@core/ui/dialog.service';
import { MappingService } from '@forms/exchange/mapping.service';
import type { Scorm } from '@models/scorm.model';
import type { AdminList, AdminSettings } from '@shell/lists/admin-entry';
import type { AppGridComponent } from '@shell/lists/app-grid.component';
import { followDeleted } from '@shell/lists/deleted-records';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { AskCallTell } from '../ask-call-tell';

type Package = Scorm & EntityBase;

/** A package opens in a page with a way back to the client. */
const LAUNCH = [{ settingId: 'PlayerScoLaunchType', value: 'FRAMESET', explicit: false }];
const ERROR_MS = 10_000;

/**
 * A package lives in two places, as a course in the cloud and as a record here, linked by
 * `scormCloudId`. The functions below keep the two in step, so the order of their calls matters.
 */
function settings(grid: () => AppGridComponent): AdminSettings {
  const broker = inject(BrokerService);
  const cloud = inject(ScormCloudService);
  const courses = inject(CoursesService);
  const dialog = inject(DialogService);
  const mapping = inject(MappingService);
  const utils = inject(UtilsService);
  const act = inject(AskCallTell);

  /** Uploads a file. Answers the course that the service has made of it; nothing when it could not. */
  const upload = async (): Promise<EntityBase | undefined> => {
    // Closing the dialog without a file gives no document, and `create` then stops without a
    // message.
    const data = (await utils.showImportFileForm('scorms', 'SCORM', ['zip']))?.data;
    if (!data?.document) return undefined;
    try {
      const status = await act.follow('SCORMUPLOADING', (progress) => mapping.uploadScormCloud(data, progress));
      // A status without a course gives undefined too, which `create` treats like a failed upload.
      return status?.importResult?.course;
    } catch (failure) {
      // When the service explains the failure in words, the toast shows them. Otherwise
      // `tellError` gets the whole failure.
      const message = errorOf(failure);
      if (!message) await act.tellError(failure);
      else {
        await dialog.createToast({
          message,
          duration: ERROR_MS,
          icon: 'close',
          cssClass: 'danger',
          closable: true,
          closeButtonText: 'ZUVEXAOK',
        });
      }
      return undefined;
    }
  };

  // The upload comes first, because the record needs the id of the course that results from it. A
  // course without a version starts as version 1.
  const create = async (): Promise<void> => {
    const course = await upload();
    if (!course) return;
    const start = { title: course['title'], version: course['version'] ?? 1, scormCloudId: course._id };
    const saved = await grid().onCreate(undefined, start);
    // The files are deleted, as without a record nobody could find them again.
    if (!saved) await act.call(() => cloud.deleteScormCourse({ scormCloudId: course._id }));
  };

  const clearProgress = async ({ scormCloudId = '', title = '' }: Package): Promise<void> => {
    if (
      !(await act.ask({
        header: 'CLEARSCORMPROGRESS',
        message: 'CLEARSCORMPROGRESSCONFIRM',
        params: { title },
        cssClass: 'danger',
      }))
    )
      return;
    // The registrations in the cloud go first. If that fails, the function ends before our own
    // progress records are touched, and the action can be repeated.
    const gone = await act.call(
      () => cloud.deleteScormRegistrations(scormCloudId),
      (failure) => {
        const error = errorOf(failure);
        return dialog.alert('SCORMS', error ? [error] : 'UNKNOWN_ERROR', 'rejected', 'danger');
      },
    );
    // An empty list is truthy: a package that nobody has started still goes on to the second step
    // and reports a count of 0.
    if (!gone) return;
    // The explicit `true` marks success whatever the service answers, so that the final message
    // appears only after both deletions.
    const isCleared = await act.call(async () => {
      await firstValueFrom(courses.deleteScormRegistrations(scormCloudId));
      return true;
    });
    if (isCleared) await act.tellDone('CLEARSCORMCOURSEPROGRESSDONE', { count: gone.length });
  };

  // Packages without a `scormCloudId` have no course to delete in the cloud and are left out.
  // `followDeleted` receives this function along with the list's name.
  const forget = (packages: readonly Package[]) =>
    act.call(() => cloud.deleteScormCourses(packages.filter(({ scormCloudId }) => scormCloudId)));

  return {
    sorts: [{ colId: 'title', sort: 'asc' }],
    editsInFormOnly: true,
    taggable: true,
    onCreate: create,
    secondaryActions: [
      {
        text: 'CLEARSCORMPROGRESS',
        icon: 'delete',
        cssClass: 'danger',
        handler: clearProgress,
        // Without a cloud id there is no progress to look for, so the action is hidden. The empty
        // defaults in `clearProgress` therefore don't come into play from here.
        isVisible: ({ scormCloudId }: Package) => !!scormCloudId,
      },
    ],
    afterUpsertFn: async (saved: Package) => {
      if (saved.scormCloudId) await act.call(() => cloud.updateScormConfiguration(saved, LAUNCH));
    },
    ...followDeleted<Package>('scorms', broker, forget),
  };
}

/** The text of an error: the service answers either a text, or JSON with the text in it. */
export function errorOf(failure: unknown): string | undefined {
  // Null and undefined become an empty object, so any thrown value can be passed in. An `error`
  // that is no text, such as an object parsed already, goes straight to `errorTextOf`.
  const { error } = (failure ?? {}) as { error?: unknown };
  if (typeof error !== 'string') return errorTextOf(error);
  try {
    // The text '{"error":"No manifest"}' gives 'No manifest', while '{}' gives undefined, since it
    // is valid JSON without a message.
    return errorTextOf(JSON.parse(error));
  } catch {
    // Text that is not JSON is the message itself: 'Not found' comes back unchanged. An empty text
    // lands here too, and callers treat it like no message.
    return error;
  }
}

/**
 * JSON may also be the bare word null, hence the fallback to an empty object before `error` is
 * read.
 */
const errorTextOf = (answer: unknown): string | undefined => {
  const { error } = (answer ?? {}) as { error?: unknown };
  return typeof error === 'string' ? error : undefined;
};

export const packages: AdminList = {
  value: 'scorms',
  title: 'SCORMS',
  icon: 'box',
  position: 240,
  createText: 'NEWPACKAGE',
  settings,
};
