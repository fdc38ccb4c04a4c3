/** Talks to the service that plays course packages. It stores the packages, and how far each learner is. */
import { Injectable, inject } from '@angular/core';
import type { ScormInteraction, ScormRegistration } from '@contract/learning.procedures';
import { BrokerService } from '@core/data/broker.service';
import { ProceduresService } from '@core/data/procedures.service';
import { RequestService } from '@core/data/request.service';
import { ConfigService } from '@core/services/config.service';
import { SessionService } from '@core/session/session.service';
import type { Scorm } from '@models/scorm.model';
import { type Observable, firstValueFrom } from 'rxjs';
import { CoursesService } from './courses.service';

type Package = Pick<Scorm, 'scormCloudId'>;
/** What opens the package, or a `status` that says why it can't be opened. */
export interface ScormLaunch {
  /**
   * All three members are optional, so a caller has to look for `launchLink` before it opens
   * anything.
   */
  registrationId?: string;
  launchLink?: string;
  status?: number;
}

/**
 * Shared by the reading of one registration and of the list, so that both ask for the same depth
 * of detail. It has no leading "?" or "&"; the callers put that in front.
 */
const WHOLE = 'includeChildResults=true&includeInteractionsAndObjectives=true&includeRuntime=true';

@Injectable({ providedIn: 'root' })
export class ScormCloudService {
  private readonly rq = inject(RequestService);
  private readonly procedures = inject(ProceduresService);
  private readonly config = inject(ConfigService);
  private readonly broker = inject(BrokerService);
  private readonly session = inject(SessionService);
  private readonly courses = inject(CoursesService);

  /** Starts a new attempt of the user. */
  registerScorm({ scormCloudId }: Package): Observable<ScormLaunch> {
    // The learner is taken from the session, so an attempt can't be started here for somebody
    // else. An attempt that exists already is opened through `getScormLaunchLink` with its
    // registration id instead.
    const body = { courseId: scormCloudId, user: this.session.userId, launch: true, ...leadingBack() };
    return this.rq.post<ScormLaunch>({ url: `${this.base}/registrations`, body });
  }

  getScormRegistration(id: string): Observable<ScormRegistration> {
    return this.rq.get<ScormRegistration>({ url: `${this.registration(id)}?${WHOLE}` });
  }

  deleteScormRegistration(id: string): Observable<unknown> {
    return this.rq.delete({ url: this.registration(id) });
  }

  updateScormConfiguration(scorm: Package, settings: object[]): Promise<unknown> {
    return firstValueFrom(this.rq.post({ url: `${this.course(scorm)}/configuration`, body: { settings } }));
  }

  getScormPreviewLink(scorm: Package): Observable<ScormLaunch> {
    return this.rq.post<ScormLaunch>({ url: `${this.course(scorm)}/preview`, body: leadingBack() });
  }

  getScormLaunchLink(registrationId: string): Observable<ScormLaunch> {
    return this.rq.post<ScormLaunch>({ url: `${this.registration(registrationId)}/launchlink`, body: leadingBack() });
  }

  deleteScormCourse(scorm: Package): Promise<unknown> {
    return firstValueFrom(this.rq.delete({ url: this.course(scorm) }));
  }

  deleteScormCourses(scorms: readonly Package[] = []): Promise<unknown[]> {
    // The requests run side by side, and the first failure rejects the whole promise. Deletions
    // that have gone through by then are not undone. An empty list gives an empty result without a
    // request.
    return Promise.all(scorms.map((scorm) => this.deleteScormCourse(scorm)));
  }

  getAllScormRegistrations(courseId?: string, learnerId?: string): Observable<{ registrations?: ScormRegistration[] }> {
    // An id that is undefined or empty adds nothing to the query. Each part ends with "&" so that
    // `WHOLE` can follow directly: a `courseId` of "a b" alone becomes "courseId=a%20b&", and no
    // ids at all leave just `WHOLE`.
    const given = Object.entries({ courseId, learnerId }).flatMap(([name, id]) =>
      id ? `${name}=${encodeURIComponent(id)}&` : [],
    );
    return this.rq.get({ url: `${this.base}/registrations?${given.join('')}${WHOLE}` });
  }

  extractAndTransformScormRuntimeInteractions(
    registration: ScormRegistration,
    since: string,
    until: string,
  ): Observable<ScormInteraction[]> {
    return this.procedures.call('extractAndTransformScormRuntimeInteractions', { registration, since, until });
  }

  /** Saves a copy of an attempt in the learner's course. */
  async saveScormRegistration(registration: ScormRegistration, courseId: string): Promise<unknown> {
    const course = await firstValueFrom(this.courses.getById(courseId));
    if (!course) throw new Error('course not found');
    // Wrapping and flattening accepts a single stored record as well as a list, and a missing
    // value becomes an empty list. An earlier copy with the same id is dropped, so saving an
    // attempt again replaces it and moves it to the end: with a and b stored, saving a gives b, a.
    const others = [course.scormRegistrations ?? []].flat().filter(({ id }) => id !== registration.id);
    return firstValueFrom(this.broker.update('courses', { _id: courseId, scormRegistrations: [...others, registration] }));
  }

  async deleteScormRegistrations(courseId?: string, learnerId?: string): Promise<unknown[]> {
    try {
      const { registrations = [] } = await firstValueFrom(this.getAllScormRegistrations(courseId, learnerId));
      return await Promise.all(registrations.map(({ id }) => firstValueFrom(this.deleteScormRegistration(id))));
    } catch (failure) {
      // Callers get the inner `error` of a failed request when it has one, otherwise the failure
      // itself. The `await` in the return above is needed for this: without it, a failed deletion
      // would reject after the `try` was left and skip this step.
      throw (failure as { error?: unknown }).error ?? failure;
    }
  }

  private get base(): string {
    return this.config.scormUrl;
  }

  /**
   * Ids are encoded so that a slash or question mark in one stays within its path segment. The
   * base address is read at each call, not when the service is created.
   */
  private registration = (id: string): string => `${this.base}/registrations/${encodeURIComponent(id)}`;
  private course = ({ scormCloudId = '' }: Package): string => `${this.base}/courses/${encodeURIComponent(scormCloudId)}`;
}

/** Leaving the package returns to the page from which it was opened. */
const leadingBack = () => ({ redirectOnExitUrl: location.href });
