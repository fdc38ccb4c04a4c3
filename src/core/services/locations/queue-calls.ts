/** The queue of a store: its calls, its public links, and the length of its messages. */
import { inject } from '@angular/core';
import { QUEUE_SWITCHES } from '@contract/waitlist';
import type { EntityBase } from '@contract/wire';
import { RequestService } from '@core/data/request.service';
import { ConfigService } from '@core/services/config.service';
import { UrlShortnerService } from '@core/services/outside/url-shortner.service';
import type { AuthenticationService } from '@core/session/authentication.service';
import type { Location } from '@models/location.model';
import { firstValueFrom } from 'rxjs';
import { QueueApi } from './queue-api';
import { StoreLists } from './store-lists';

/** A sample customer, with whose details the length of messages is counted. */
const SAMPLE = { name: 'Ann Lowe', order: '10', date: '01/01/2021', hour: '12:21', eta: '10 min' };
/**
 * Stands in for the link of a store that has none yet, so that the counted message still includes
 * the length of a link.
 */
const SAMPLE_LINK = 'https://short.example/abc123';

/**
 * The middle layer between the lists of stores and `LocationsService`. `broker` and
 * `authentication`, used below, come from `StoreLists`.
 */
export abstract class QueueCalls extends StoreLists {
  /**
   * Must stay above the fields that copy its calls: fields are set from top to bottom, and a copy
   * made earlier would read from undefined.
   */
  private readonly api = inject(QueueApi);
  private readonly rq = inject(RequestService);
  private readonly config = inject(ConfigService);
  private readonly urlShortner = inject(UrlShortnerService);

  // Calls

  callWaitlistAPI = this.api.callWaitlistAPI;
  /**
   * Plain copies are enough here, because the functions in `QueueApi` are arrow functions and keep
   * their own `this`.
   */
  getWaitlist = this.api.getWaitlist;
  getWaitlistOccupancy = this.api.getWaitlistOccupancy;
  getWaitlistVisitState = this.api.getWaitlistVisitState;
  findWaitlistVisit = this.api.findWaitlistVisit;
  updateWaitlistVisit = this.api.updateWaitlistVisit;
  updateWaitlistVisitState = this.api.updateWaitlistVisitState;
  getAvailableSlots = this.api.getAvailableSlots;
  alertWaitlistVisits = this.api.alertWaitlistVisits;
  getTenantInfo = this.api.getTenantInfo;
  incUnregisteredServingCustomer = this.api.incUnregisteredServingCustomer;
  updateWaitlist = this.api.updateWaitlist;
  getWaitlistChannel = this.api.getWaitlistChannel;
  updateVisitCustomerProp = this.api.updateVisitCustomerProp;
  createWaitlistLocationVisit = this.api.createWaitlistLocationVisit;

  // Links

  /** The link for customers who want to join the queue; null when the backend gives no access. `raw` answers the long link. */
  async getWaitlistUrl(locationId: string, tenantRef: string, raw = false, currentShortUrl?: string): Promise<string | null> {
    // A null answer is treated like one without a token, so both lead to null; a failed request
    // still rejects.
    const { token } = (await firstValueFrom(this.authentication.getLocationExternalToken(locationId))) ?? {};
    if (!token) return null;
    const link = this.linkTo({ mode: 'waitlist', external: true, token, entityId: locationId, tenantRef });
    // The present short link is passed along with the new long one. With `raw` the shortening
    // service is not asked at all.
    return raw ? link : firstValueFrom(this.urlShortner.update(currentShortUrl, link));
  }

  /**
   * Works like `getWaitlistUrl`, but with access to the whole tenant: the link names no single
   * store, and there is no earlier short link to hand over.
   */
  async getStoreLocatorUrl(tenant: EntityBase): Promise<string | null> {
    const { token } = (await firstValueFrom(this.authentication.getTenantExternalToken(tenant._id))) ?? {};
    if (!token) return null;
    const noDetail = tenant['waitlistStoreLocatorNoDetail'] as boolean | undefined;
    const link = this.linkTo({ mode: 'storelocator', external: true, token, tenantRef: tenant._id, noDetail });
    return firstValueFrom(this.urlShortner.get(link));
  }

  /** Updates the queue's link in a store's record, or removes it when the store has no queue. The caller saves the record. */
  async updateWaitlistDefaultValues<T extends Location>(location: T): Promise<T> {
    const { _id, _tenantRef = '', waitlistUrl } = location;
    // One switch that is on is enough to keep the link. Without any, the property is deleted, so
    // that the record has no such key left. If the store has a queue but the backend gives no
    // access, the link becomes undefined.
    if (!QUEUE_SWITCHES.some((name) => location[name])) delete location.waitlistUrl;
    else location.waitlistUrl = (await this.getWaitlistUrl(_id, _tenantRef, false, waitlistUrl)) ?? undefined;
    // The given record itself, changed in place.
    return location;
  }

  // Messages

  /** How many short messages a template needs once it is filled in. */
  async getSmsSegmentsCount(template?: string | null, location?: Partial<Location> | null): Promise<number> {
    // The public title comes first, then the title. The backend is asked only when both are
    // missing or empty, for instance when a template is edited without a store.
    const business = location?.publicTitle || location?.title || (await this.findLongestName());
    // Without a name `business` is left out altogether, so `{business}` stays in the text as it is
    // written.
    const values = { ...SAMPLE, visitUrl: location?.waitlistUrl || SAMPLE_LINK, ...(business && { business }) };
    // Fills in one placeholder after the other, wherever it occurs: "Hi {name}, {eta}" becomes "Hi
    // Ann Lowe, 10 min". Unknown placeholders remain. The value is given through a function
    // because `replaceAll` would otherwise read signs such as `$&` in a store's name as a pattern.
    const message = Object.entries(values).reduce(
      (text, [name, value]) => text.replaceAll(`{${name}}`, () => value),
      template ?? '',
    );
    const url = `${this.config.waitlistUrl}sms/segments`;
    // The backend does the counting; an answer without a count gives 0.
    const { count = 0 } = (await firstValueFrom(this.rq.post<{ count?: number }>({ url, body: { message } }))) ?? {};
    return count;
  }

  private async findLongestName(): Promise<string> {
    // Each field becomes a group of its own, and groups are alternatives: a store counts if at
    // least one of these switches is on.
    const switches = [...QUEUE_SWITCHES, 'activateVideoCall'];
    // Grouping by null puts all matching stores into one row. If none match there is no row, and
    // the name is empty.
    const [row] = await firstValueFrom(
      this.broker.aggregateQuery<EntityBase & { max?: string }>({
        collectionName: 'locations',
        filters: switches.map((field) => [{ field, operator: { _id: 'eq' }, value: true }]),
        aggregateOptions: [{ $group: { _id: null, max: { $max: { $ifNull: ['$publicTitle', '$title'] } } } }],
      }),
    );
    return row?.max ?? '';
  }

  /**
   * The type of the options is taken from `getExternalUrlSuffix`, so both kinds of link are
   * checked against what that method accepts.
   */
  private linkTo(options: Parameters<AuthenticationService['getExternalUrlSuffix']>[0]): string {
    return this.authentication.getExternalUrlPrefix() + this.authentication.getExternalUrlSuffix(options);
  }
}
