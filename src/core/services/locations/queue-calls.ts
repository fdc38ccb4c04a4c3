/** The queue of a store's customers: its calls, its public links, and what its messages cost. */
import { inject } from '@angular/core';
import { QUEUE_SWITCHES, type Visit as QueueVisit, queueChannel } from '@contract/waitlist';
import type { EntityBase } from '@contract/wire';
import { RequestService, succeeded } from '@core/data/request.service';
import { ConfigService } from '@core/services/config.service';
import { UrlShortnerService } from '@core/services/outside/url-shortner.service';
import { TranslateService } from '@core/services/translate.service';
import type { AuthenticationService } from '@core/session/authentication.service';
import type { DateInput } from '@design-system/foundation/helpers/dates';
import type { Location } from '@models/location.model';
import { type Observable, firstValueFrom, map } from 'rxjs';
import { StoreLists } from './store-lists';

type Visit = QueueVisit & { customerProp?: Record<string, unknown> };
type Customers = Record<string, unknown>;

/** What stands in for a customer while the length of a message is counted. */
const SAMPLE = { name: 'Ann Lowe', order: '10', date: '01/01/2021', hour: '12:21', eta: '10 min' };
const SAMPLE_LINK = 'https://short.example/abc123';

export abstract class QueueCalls extends StoreLists {
  private readonly rq = inject(RequestService);
  private readonly config = inject(ConfigService);
  private readonly translate = inject(TranslateService);
  private readonly urlShortner = inject(UrlShortnerService);

  // Calls

  callWaitlistAPI<T = unknown>(name: string, params: object, external = this.session.isExternal): Observable<T> {
    const token = external ? { token: this.session.token, isTempToken: true } : {};
    return this.rq
      .post<T>({ url: this.config.waitlistUrl + name, body: params, ...token })
      .pipe(map((answer) => succeeded(answer)));
  }

  getWaitlist = (locationRef: string) => this.callWaitlistAPI<Location>('getWaitlist', { locationRef });
  getWaitlistOccupancy = (locationRef: string) =>
    this.callWaitlistAPI<{ occupancy: number; occupancy_limit: number }>('getWaitlistOccupancy', { locationRef });
  getWaitlistVisitState = (visitRef: string) => this.callWaitlistAPI<Visit>('getWaitlistVisitState', { visitRef });
  findWaitlistVisit = (locationRef: string, phone?: string, email?: string) =>
    this.callWaitlistAPI<Visit>('findWaitlistVisit', { locationRef, phone, email });
  updateWaitlistVisit = (visit: object) => this.callWaitlistAPI<Visit>('updateWaitlistVisit', { visit });
  updateWaitlistVisitState = (visitRef: string, state: string, tags?: string[], externalToken?: string) =>
    this.callWaitlistAPI<Visit>('updateWaitlistVisitState', { visitRef, state, tags, externalToken });
  /** Both days included. */
  getAvailableSlots = (locationRef: string, startDate: DateInput, endDate: DateInput) =>
    this.callWaitlistAPI<string[]>('getAvailableSlots', { locationRef, startDate, endDate });
  /** Without a channel as the store has chosen. */
  alertWaitlistVisits = (visitRefs: string[], channel?: string) =>
    this.callWaitlistAPI<Visit[]>('alertWaitlistVisits', { visitRefs, channel });
  getTenantInfo = (tenantRef: string) => this.callWaitlistAPI<EntityBase>('getTenantInfo', { tenantRef });
  incUnregisteredServingCustomer = (locationRef: string, inc: number) =>
    firstValueFrom(this.callWaitlistAPI('incUnregisteredServingCustomer', { locationRef, inc }));
  updateWaitlist = ({ _id: locationRef }: Pick<Location, '_id'>) =>
    firstValueFrom(this.callWaitlistAPI('updateWaitlist', { locationRef }));
  getWaitlistChannel = queueChannel;

  /** The same record, with what the backend has taken over. */
  updateVisitCustomerProp<T extends Visit>(visit: T, customerProp: Customers): Observable<T> {
    const params = { visitRef: visit._id, customerRef: visit.customerRef, customerProp };
    return this.callWaitlistAPI<{ customerProp?: Customers } | null>('updateVisitCustomerProp', params).pipe(
      map((answer) => {
        if (answer?.customerProp) visit.customerProp = { ...visit.customerProp, ...answer.customerProp };
        return visit;
      }),
    );
  }

  createWaitlistLocationVisit(locationRef: string, visit: Partial<Visit>, externalToken?: string): Observable<Visit> {
    visit.language = this.session.isExternal ? navigator.language || 'en' : this.translate.getCurrentLanguage();
    return this.callWaitlistAPI<Visit>('createVisit', { locationRef, visit, externalToken });
  }

  // Links

  /** Where customers line up; null where the backend gives no access. `raw` leaves the link long. */
  async getWaitlistUrl(locationId: string, tenantRef: string, raw = false, currentShortUrl?: string): Promise<string | null> {
    const { token } = (await firstValueFrom(this.authentication.getLocationExternalToken(locationId))) ?? {};
    if (!token) return null;
    const link = this.linkTo({ mode: 'waitlist', external: true, token, entityId: locationId, tenantRef });
    return raw ? link : firstValueFrom(this.urlShortner.update(currentShortUrl, link));
  }

  async getStoreLocatorUrl(tenant: EntityBase): Promise<string | null> {
    const { token } = (await firstValueFrom(this.authentication.getTenantExternalToken(tenant._id))) ?? {};
    if (!token) return null;
    const noDetail = tenant['waitlistStoreLocatorNoDetail'] as boolean | undefined;
    const link = this.linkTo({ mode: 'storelocator', external: true, token, tenantRef: tenant._id, noDetail });
    return firstValueFrom(this.urlShortner.get(link));
  }

  /** A store without a queue has no link to it. The caller saves the record. */
  async updateWaitlistDefaultValues<T extends Location>(location: T): Promise<T> {
    const { _id, _tenantRef = '', waitlistUrl } = location;
    if (!QUEUE_SWITCHES.some((name) => location[name])) delete location.waitlistUrl;
    else location.waitlistUrl = (await this.getWaitlistUrl(_id, _tenantRef, false, waitlistUrl)) ?? undefined;
    return location;
  }

  // Messages

  /** How many short messages the text takes once it is filled in. */
  async getSmsSegmentsCount(template?: string | null, location?: Partial<Location> | null): Promise<number> {
    const business = location?.publicTitle || location?.title || (await this.findLongestName());
    const values = { ...SAMPLE, visitUrl: location?.waitlistUrl || SAMPLE_LINK, ...(business && { business }) };
    const message = Object.entries(values).reduce(
      (text, [name, value]) => text.replaceAll(`{${name}}`, () => value),
      template ?? '',
    );
    const url = `${this.config.waitlistUrl}sms/segments`;
    const { count = 0 } = (await firstValueFrom(this.rq.post<{ count?: number }>({ url, body: { message } }))) ?? {};
    return count;
  }

  private async findLongestName(): Promise<string> {
    const switches = [...QUEUE_SWITCHES, 'activateVideoCall'];
    const [row] = await firstValueFrom(
      this.broker.aggregateQuery<EntityBase & { max?: string }>({
        collectionName: 'locations',
        filters: switches.map((field) => [{ field, operator: { _id: 'eq' }, value: true }]),
        aggregateOptions: [{ $group: { _id: null, max: { $max: { $ifNull: ['$publicTitle', '$title'] } } } }],
      }),
    );
    return row?.max ?? '';
  }

  private linkTo(options: Parameters<AuthenticationService['getExternalUrlSuffix']>[0]): string {
    return this.authentication.getExternalUrlPrefix() + this.authentication.getExternalUrlSuffix(options);
  }
}
