/** The backend's calls for a store's queue. Customers use them, too; their phones load no other code about stores. */
import { Injectable, Injector, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { type CustomerProp, type TenantLook, type Visit, queueChannel } from '@contract/waitlist';
import { localFilePaths } from '@core/data/entity-files';
import { RequestService, succeeded } from '@core/data/request.service';
import { ConfigService } from '@core/services/config.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import type { DateInput } from '@helpers/dates';
import type { Location } from '@models/location.model';
import { type Observable, firstValueFrom, from, map, switchMap } from 'rxjs';

/**
 * The calls are arrow functions in fields, not methods, so that `QueueCalls` can copy them into
 * its own fields and `this` still means this service. Those that answer an Observable leave
 * subscribing to the caller; those wrapped in `firstValueFrom` subscribe at once and answer a
 * promise.
 */
@Injectable({ providedIn: 'root' })
export class QueueApi {
  private readonly rq = inject(RequestService);
  private readonly injector = inject(Injector);
  private readonly config = inject(ConfigService);
  private readonly session = inject(SessionService);
  private readonly translate = inject(TranslateService);

  /**
   * Every call of this class ends up here. `external` follows the session unless the caller says
   * otherwise; when it is true, the session's token goes along, marked as temporary. `succeeded`
   * checks each answer before it is passed on.
   */
  readonly callWaitlistAPI = <T = unknown>(name: string, params: object, external = this.session.isExternal): Observable<T> => {
    const token = external ? { token: this.session.token, isTempToken: true } : {};
    const answer = this.rq
      .post<T>({ url: this.config.waitlistUrl + name, body: params, ...token })
      .pipe(map((given) => succeeded(given)));
    // With local files in `params`, the request is subscribed to only after the upload has ended,
    // and a failed upload means that it is not sent. The upload itself starts when the call is
    // made, not on subscription. Without files the request is handed out directly.
    return localFilePaths(params).length ? from(this.sendFiles(params)).pipe(switchMap(() => answer)) : answer;
  };

  /** Customers may be asked for a photo or a signature. */
  private async sendFiles(entity: object): Promise<void> {
    // Loaded on demand and fetched through the injector, because a normal import would put the
    // upload code on every customer's phone, even when there are no files.
    const { EntityUploads } = await import('@core/data/entity-uploads');
    // Gives the document back unsaved: the queue call that follows carries the record to the
    // backend.
    const saveDocument = (document: object) => Promise.resolve(document as EntityBase);
    await this.injector.get(EntityUploads).uploadEntityFiles({ entity, preventCreate: true }, saveDocument);
  }

  readonly getWaitlist = (locationRef: string) => this.callWaitlistAPI<Location>('getWaitlist', { locationRef });
  readonly getWaitlistOccupancy = (locationRef: string) =>
    this.callWaitlistAPI<{ occupancy: number; occupancy_limit: number }>('getWaitlistOccupancy', { locationRef });
  readonly getWaitlistVisitState = (visitRef: string) => this.callWaitlistAPI<Visit>('getWaitlistVisitState', { visitRef });
  /** Null when no visit has this number or mail address. */
  readonly findWaitlistVisit = (locationRef: string, phone?: string, email?: string) =>
    this.callWaitlistAPI<Visit | null>('findWaitlistVisit', { locationRef, phone, email });
  readonly updateWaitlistVisit = (visit: object) => this.callWaitlistAPI<Visit>('updateWaitlistVisit', { visit });
  /**
   * Inside this function `from` is the parameter and hides the rxjs function of the same name.
   */
  readonly updateWaitlistVisitState = (
    visitRef: string,
    state: string,
    tags?: string[],
    externalToken?: string,
    from?: string[],
  ) => this.callWaitlistAPI<Visit>('updateWaitlistVisitState', { visitRef, state, tags, externalToken, from });
  /** Both days are included. */
  readonly getAvailableSlots = (locationRef: string, startDate: DateInput, endDate: DateInput) =>
    this.callWaitlistAPI<string[]>('getAvailableSlots', { locationRef, startDate, endDate });
  /** Without `channel` customers are called in the way that the store has set. */
  readonly alertWaitlistVisits = (visitRefs: string[], channel?: string) =>
    this.callWaitlistAPI<Visit[]>('alertWaitlistVisits', { visitRefs, channel });
  readonly getTenantInfo = (tenantRef: string) => this.callWaitlistAPI<TenantLook>('getTenantInfo', { tenantRef });
  /**
   * Answers a promise, so the request goes out even if the caller ignores the result. Calling it
   * twice counts twice.
   */
  readonly incUnregisteredServingCustomer = (locationRef: string, inc: number, id?: string) =>
    firstValueFrom(this.callWaitlistAPI('incUnregisteredServingCustomer', { locationRef, inc, id }));
  /**
   * Accepts a whole store but sends its id alone, so changes made to the record on the device do
   * not travel with it.
   */
  readonly updateWaitlist = ({ _id: locationRef }: Pick<Location, '_id'>) =>
    firstValueFrom(this.callWaitlistAPI('updateWaitlist', { locationRef }));
  readonly getWaitlistChannel = queueChannel;

  /** Saves the customer's details and answers the same record with what the backend has stored. */
  readonly updateVisitCustomerProp = <T extends Pick<Visit, '_id' | 'customerRef' | 'customerProp'>>(
    visit: T,
    customerProp: CustomerProp,
  ): Observable<T> => {
    // Only the ids and the new details are sent, not the rest of the visit.
    const params = { visitRef: visit._id, customerRef: visit.customerRef, customerProp };
    return this.callWaitlistAPI<{ customerProp?: CustomerProp } | null>('updateVisitCustomerProp', params).pipe(
      map((answer) => {
        // Merges into the given record, where the backend's values win and others stay: { a: 1, b:
        // 2 } with an answer of { b: 3 } becomes { a: 1, b: 3 }. If the answer is null or has no
        // details, the record stays as it was, without the details that were sent.
        if (answer?.customerProp) visit.customerProp = { ...visit.customerProp, ...answer.customerProp };
        // The same object is returned, not a copy, so whoever else holds this visit sees the new
        // details too.
        return visit;
      }),
    );
  };

  readonly createWaitlistLocationVisit = (
    locationRef: string,
    visit: Partial<Visit>,
    externalToken?: string,
    joined?: string,
  ): Observable<Visit> => {
    // Written into the caller's object, over any language it had, as soon as the function is
    // called. A customer's own phone gives the browser's language, or English if it names none;
    // when staff add the visit, the language of the app is used.
    visit.language = this.session.isExternal ? navigator.language || 'en' : this.translate.getCurrentLanguage();
    return this.callWaitlistAPI<Visit>('createVisit', { locationRef, visit, externalToken, joined });
  };
}
