/** What pages with a store's queue share: opening it, counting customers, adding them, and links and QR codes for them. */
import { Injectable, inject } from '@angular/core';
import type { Visit } from '@contract/waitlist';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { LocationsService } from '@core/services/locations/locations.service';
import { NetworkService } from '@core/services/network.service';
import { TranslateService } from '@core/services/translate.service';
import { XlsxService } from '@core/services/xlsx.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { ProgressToast } from '@core/ui/progress-toast';
import { labelled } from '@helpers/format';
import { newObjectId } from '@helpers/ids';
import { escapeMarkup } from '@helpers/markup';
import { modalAnimations } from '@helpers/modal-animation';
import { renderQrCode } from '@helpers/qr-code';
import { copyTextToClipboard } from '@design-system/foundation/overlays/presenters';
import type { ZuxIonModal } from '@design-system/foundation/overlays/zux-ion-modal';
import type { ProgressExtras } from '@design-system/widgets/overlays/zux-progress-bar';
import { is, oneOf } from '@models/filters';
import type { Location } from '@models/location.model';
import type { WaitlistVisit } from '@models/waitlist-visit.model';
import { WaitlistVisitCreate } from '@models/waitlist-visit-create.model';
import { FormThenSave, NotAcceptable } from '@shell/dialogs/form-then-save';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom, from } from 'rxjs';
import { QueueCopy } from './queue-copy.service';
import type { QueueStore } from './queue-news';
import { refusalText } from './refusals';
import { changesOf, nextSlot, toVisit, visitFormTransform } from './visit-form';

/**
 * What the store page needs to draw its occupancy bar. `occupancyProgressValue` is a percentage
 * that is not capped: 60 people with a limit of 50 give 120.
 */
export interface OccupancyProgress {
  occupancy: { occupancy: number; occupancy_limit: number };
  occupancyProgressValue: number;
  occupancyProgressValueColor: 'danger' | 'warning' | 'success';
  occupancyProgressExtras: ProgressExtras;
}

/** In seconds. */
const USUAL_LENGTH = 900;
/**
 * Width and height, in pixels, of the one canvas on which the codes of a document are drawn.
 */
const CODE_SIDE = 400;
/** Milliseconds between two requests to the service that shortens links: it accepts no more. */
const PAUSE = 1000;
/**
 * Compared with the height of the window in CSS pixels. A window of exactly this height still
 * counts as small.
 */
const SMALL_WINDOW = 568;

/**
 * Markup that a store can paste into its own website. The address is escaped because it stands in
 * a quoted attribute, which a quotation mark in it would otherwise end.
 */
export const frameOf = (url: string): string =>
  `<iframe src="${escapeMarkup(url)}" style="width: 100%; height: 700px; border: 0" allow="camera; microphone"></iframe>`;

/**
 * Visits that are created or changed here go through `send`, so a form sees every failure as the
 * same kind of error. The service keeps no queue data between calls, and the open queue page is
 * recorded in `UtilsService`.
 */
@Injectable({ providedIn: 'root' })
export class WaitlistUtilsService {
  private readonly utils = inject(UtilsService);
  private readonly copy = inject(QueueCopy);
  private readonly dialog = inject(DialogService);
  private readonly network = inject(NetworkService);
  private readonly broker = inject(BrokerService);
  private readonly locations = inject(LocationsService);
  private readonly session = inject(SessionService);
  private readonly authentication = inject(AuthenticationService);
  private readonly translate = inject(TranslateService);
  private readonly forms = inject(FormThenSave);
  private readonly progressToast = inject(ProgressToast);
  private readonly xlsx = inject(XlsxService);
  private readonly isWeb = inject(CoreConfigService).isWeb();

  /**
   * Resolves as soon as the page is open, not when it closes, so the caller can go on working with
   * the modal.
   */
  async showWaitlist(locationId: string, activeTab?: string): Promise<ZuxIonModal | null> {
    // The component is looked up by its name below, so its module is loaded first.
    await this.utils.lazyLoadFromModule('@waitlist');
    const modal = await this.dialog.modalRaw({
      component: UtilsService.getComponent('AppWaitlistLocationPageComponent'),
      data: { locationId, activeTab, closeIcon: this.isWeb ? 'close' : 'left', isModal: true },
      cssClass: 'fullscreen',
      ...modalAnimations('X', true),
    });
    if (!modal) return null;
    this.utils.appWaitlistLocationPageModal = modal;
    void modal.onDidDismiss(() => {
      // Another queue page may have been opened in the meantime. Its entry must survive when the
      // older one closes, so only the own modal is cleared.
      if (this.utils.appWaitlistLocationPageModal === modal) this.utils.appWaitlistLocationPageModal = null;
    });
    return modal;
  }

  /**
   * The sheet takes a larger share of a small window: 0.8 at a height of 568, 0.66 at 800. The
   * height is read once, when the sheet opens.
   */
  async showWaitlistServingDetail(location: Location): Promise<ZuxIonModal | null> {
    await this.utils.lazyLoadFromModule('@waitlist');
    return this.dialog.modalRaw({
      component: UtilsService.getComponent('WaitlistServingDetailComponent'),
      data: { location, half: true, coeffHalf: innerHeight <= SMALL_WINDOW ? 0.8 : 0.66 },
      ...modalAnimations('Y'),
    });
  }

  /** How full the store is. Null if the user may not see that, undefined if nobody counts. */
  async updateRetailNextOccupancy(locationId: string): Promise<OccupancyProgress | null | undefined> {
    // Checked first, so that no request is made for users without the permission.
    if (!this.authentication.getPermissions().hasRetailNext) return null;
    const reading = await firstValueFrom(this.locations.getWaitlistOccupancy(locationId));
    // A limit of 0 is treated like a missing one, which also keeps the division below from having
    // a zero divisor.
    if (!reading?.occupancy_limit) return undefined;
    // With 30 of 50 the share is 60, which is shown as a warning. The bounds belong to the milder
    // colour: exactly 70 is still a warning, and exactly 40 is still a success.
    const share = (reading.occupancy / reading.occupancy_limit) * 100;
    return {
      occupancy: reading,
      occupancyProgressValue: share,
      occupancyProgressValueColor: share > 70 ? 'danger' : share > 40 ? 'warning' : 'success',
      occupancyProgressExtras: {
        extraValues: [labelled(this.translate.get('OCCUPANCY'), ''), `${reading.occupancy}/${reading.occupancy_limit}`],
        extraFontSizes: ['font-size-14', 'font-size-14'],
        textBeforeLine: true,
      },
    };
  }

  /**
   * Only the value `true` in the tenant's settings hides the phone number. If there is no tenant
   * or no such setting, the form shows it.
   */
  getWaitlistNoInfoSlidesTransform(location: Partial<Location>, hidesTime = false, fixesParty = false) {
    const hidesPhone = this.session.tenant?.['waitlistHidePhonenumberVisit'] === true;
    return visitFormTransform(location, { hidesTime, fixesParty, hidesPhone });
  }

  /** Lets staff add a customer, to the user's own store if none is given. If the backend refuses him, the form opens again. */
  async onAddWaitlistVisitor(
    location?: Partial<Location> | null,
    initial: Partial<Visit> | Record<string, unknown> = {},
    defaultDuration?: number,
  ): Promise<Visit | null> {
    // The given store wins over the user's own. The id is an empty string if there is neither.
    const storeId = location?._id ?? this.session.user?.locationRef ?? '';
    const step = location?.bookingTimeSlotIncr;
    // Only bookings get a proposed time, and only if the store has a length for its slots. A date
    // in `initial` replaces the proposal, because it is spread later.
    const date = (initial as Partial<Visit>).state === 'BOOKED' && step ? nextSlot(step).toISOString() : undefined;
    // The order matters: `initial` may replace the party size and the date but not the type, which
    // comes after it. The duration is the one in `initial`, then the caller's default, then 900
    // seconds.
    const data = {
      partySize: 1,
      ...(date && { date }),
      ...initial,
      type: 'noinfo',
      duration: (initial as Partial<Visit>).duration ?? defaultDuration ?? USUAL_LENGTH,
    };
    // If the customer is sent twice because an answer got lost, the id makes sure that there is one visit only.
    const _id = newObjectId();
    // Declared outside the callback, like the id, so that both survive when the form opens again
    // and the user saves a second time.
    let isSent = false;
    const form = {
      data,
      options: {
        collectionName: WaitlistVisitCreate,
        title: 'ADDVISITOR',
        showSaveAsFooter: true,
        showTabs: false,
        noTenant: true,
        slidesTransform: this.getWaitlistNoInfoSlidesTransform(location ?? {}),
      },
    };
    return this.forms.open(form, async (entered) => {
      // What was entered lies over the initial data, so values for which the form has no field are
      // kept.
      const visit = toVisit({ ...data, ...entered }) as Partial<Visit>;
      // Asked before anything is sent or stored. If the user declines, nothing has happened yet
      // and the result is null.
      if (visit.state === 'BOOKED' && visit.date && !(await this.mayBook(storeId, visit.date))) return null;
      // The change is kept on the device under the same id. This path leaves `isSent` alone, since
      // no request has gone to the backend. `from` turns the promise into the observable that
      // `send` can await like a request.
      if (this.network.isOffline()) return this.send(from(this.copy.add(storeId, { ...visit, _id })));
      const isAgain = isSent;
      // Set before the request and not after it: a request that fails may still have reached the
      // backend.
      isSent = true;
      const saved = await this.send(this.locations.createWaitlistLocationVisit(storeId, { ...visit, _id }));
      if (!isAgain) return saved;
      // The first try may have arrived, with what was entered then. Colleagues may have served the customer since.
      const { state, callType } = saved;
      // State and call type are taken from the saved visit on both sides, so they cannot appear as
      // changes and undo what colleagues did. Null means that nothing else differs either, and
      // then the saved visit is already right.
      return (await this.saveVisit({ ...saved, ...visit, state, callType } as WaitlistVisit, saved as WaitlistVisit)) ?? saved;
    });
  }

  /**
   * Sends only what differs from `source`. Null means that there was no difference and no request
   * was made.
   */
  async saveVisit(edited: WaitlistVisit, source: WaitlistVisit): Promise<Visit | null> {
    const changes = changesOf(edited as Partial<Visit>, source as Partial<Visit>);
    if (!Object.keys(changes).length) return null;
    // The id is added after the check above, because with it the changes would never be empty.
    return this.send(this.locations.updateWaitlistVisit({ ...changes, _id: source._id }));
  }

  /** If the backend refuses the change, the error contains a text for the user, and the form opens again. */
  async send<Answer>(call: Parameters<typeof firstValueFrom<Answer>>[0]): Promise<Answer> {
    try {
      // Takes the first answer. A call that completes without one rejects as well and is handled
      // like any other failure.
      return await firstValueFrom(call);
    } catch (error) {
      // Every failure becomes this error, a lost connection included. The original error is not
      // passed on, only the sentence made from it.
      throw new NotAcceptable(this.sentence(error));
    }
  }

  /**
   * For callers without a form that could open again: shows the same sentence that `send` would
   * put into its error.
   */
  async tellRefusal(error: unknown): Promise<void> {
    await this.dialog.alert('ERROR', this.sentence(error), 'rejected', 'danger');
  }

  /**
   * Escaped after the translation, so that characters such as `<` in the final text are shown and
   * not read as markup.
   */
  private sentence(error: unknown): string {
    return escapeMarkup(this.translate.get(refusalText(error)));
  }

  /** Staff may book a time that is not free, after a question. */
  private async mayBook(storeId: string, date: string | Date): Promise<boolean> {
    // Both ends of the range are the wanted date. A failed request gives undefined, which lets the
    // booking pass: the question is only asked when the backend has answered with an empty list.
    const slots = await firstValueFrom(this.locations.getAvailableSlots(storeId, date, date)).catch(() => undefined);
    if (!slots || slots.length) return true;
    // The loading indicator is switched off first, because the user now has to answer.
    this.utils.loading$.emit(false);
    const answer = await this.dialog.confirm({ header: this.translate.get('BOOKING'), message: 'WAITLISTBOOKINGUNAVAILABLE' });
    // Anything but a clear yes, such as closing the dialog, counts as no.
    return answer === true;
  }

  // Links for customers

  async getLocationWaitlistWelcomeUrl(
    locationId: string,
    tenantId: string,
    currentShortUrl?: string,
    isFrame = false,
  ): Promise<void> {
    // The promise is handed over without waiting for it; `share` needs it in that form for the
    // clipboard.
    await this.share(this.locations.getWaitlistUrl(locationId, tenantId, false, currentShortUrl), isFrame);
  }

  async getLocationWaitlistWelcomeQRCode(locationId: string, tenantId: string, currentShortUrl?: string): Promise<void> {
    const url = await this.locations.getWaitlistUrl(locationId, tenantId, false, currentShortUrl);
    // Without a link no dialog opens.
    if (url) await this.utils.showQRCode(url);
  }

  async getLocationWaitlistStoreLocator(isFrame = false): Promise<void> {
    await this.share(this.storeLocator(), isFrame);
  }

  async showLocationWaitlistStoreLocatorQRCode(): Promise<void> {
    const url = await this.storeLocator();
    if (url) await this.utils.showQRCode(url);
  }

  /**
   * Gives null while there is no tenant. The callers then treat this like a link that could not be
   * made.
   */
  private async storeLocator(): Promise<string | null> {
    const { tenant } = this.session;
    return tenant ? this.locations.getStoreLocatorUrl(tenant) : null;
  }

  /** On phones the system offers its other apps; otherwise the link is copied. */
  private async share(link: Promise<string | null>, isFrame: boolean): Promise<void> {
    // A frame is copied on phones too, since it is markup to paste and not an address that another
    // app could open.
    if (this.isWeb || isFrame || typeof navigator.share !== 'function') {
      // The clipboard gets the pending promise, because browsers may refuse to write if too much
      // time has passed since the user's click. A missing link becomes a rejection, so that no
      // empty text is copied.
      const text = link.then((url) => (url ? (isFrame ? frameOf(url) : url) : Promise.reject(new Error('There is no link.'))));
      return copyTextToClipboard(text);
    }
    const url = await link;
    if (!url) return;
    // The user has cancelled, so no message is needed.
    await navigator.share({ url }).catch((error: unknown) => {
      // Only an `AbortError` means that the user has cancelled. After any other failure the link
      // is copied, so he still gets it.
      if (!(error instanceof DOMException && error.name === 'AbortError')) return copyTextToClipboard(url);
      return undefined;
    });
  }

  /**
   * Says after a change of opening hours how many customers have booked what was open `before`, by the ids of the stores. What staff have
   * booked on purpose while a store is closed does not count.
   */
  async tellOfClosedBookings(before: ReadonlyMap<string, unknown>): Promise<void> {
    // The new hours wait on the device, which does not know all bookings.
    if (this.network.isOffline()) return;
    // Only bookings from now on, in the stores whose hours have changed.
    const filters = [[oneOf('locationRef', [...before.keys()]), is('state', 'eq', 'BOOKED'), is('date', 'gte', new Date())]];
    const asked = {
      collectionName: 'waitlistZuvexaVisits',
      filters,
      fields: ['_id', 'date', 'locationRef'],
      include: [],
      limit: -1,
    };
    const visits = await firstValueFrom(this.broker.getAll<WaitlistVisit & EntityBase>({ ...asked, noCount: true }));
    const { closedHours } = await import('@grid/modes/calendar-entries');
    let count = 0;
    // The set makes sure that the hours of a store are requested once, however many bookings it
    // has.
    for (const id of new Set(visits.map(({ locationRef }) => String(locationRef)))) {
      const { openingHours, timeZone }: QueueStore = await firstValueFrom(this.locations.getWaitlist(id));
      // Asks for the closed times in the millisecond that begins at `date`, then checks that one
      // of them contains it. The start belongs to a closed time and the end does not: if a store
      // is closed until 9:00, a booking at 9:00 is in its open time. Old and new hours are both
      // read in the store's present time zone.
      const isClosed = (hours: unknown, date: Date): boolean =>
        closedHours(hours ? { ...hours, timeZone } : null, date, new Date(+date + 1)).some(
          ({ start, end }) => start <= date && date < end,
        );
      const dates = visits.flatMap(({ date, locationRef }) => (locationRef === id ? new Date(date ?? 0) : []));
      // Counts what is closed now but was open before. If closing time moves from 20:00 to 18:00,
      // a booking at 19:00 counts, while one at 21:00 does not, because the store was closed then
      // already.
      count += dates.filter((date) => isClosed(openingHours, date) && !isClosed(before.get(id), date)).length;
    }
    const message = this.translate.get('WAITLISTBOOKEDCLOSED', { smart_count: count });
    // Without such bookings the user sees no message.
    if (count) await this.dialog.alert('OPENINGHOURS', message, 'warning');
  }

  /** Creates a document with the QR codes of all stores. Stores whose code fails are listed at its end. */
  async getLocationsWaitlistDoc(): Promise<void> {
    const stores = await firstValueFrom(
      this.broker.getAll<Location>({
        collectionName: 'locations',
        fields: ['_id', 'title', '_tenantRef', 'waitlistUrl'],
        include: [],
        filters: this.broker.getLocationsWaitlistFilters(),
        sorts: [{ colId: 'title', sort: 'asc' }],
        limit: -1,
        skip: 0,
        noCount: true,
      }),
    );
    // Without stores no document is created and no progress is shown.
    if (!stores.length) return;
    const logo = await this.utils.getAppLogo();
    const hasNoLogo = this.session.tenant?.['waitlistWhitelabel'] === true;
    // One canvas serves all codes. This works because the loop below waits for each code before it
    // draws the next.
    const canvas = Object.assign(document.createElement('canvas'), { width: CODE_SIDE, height: CODE_SIDE });
    const failed: string[] = [];
    const look = { message: this.translate.get('EXPORTING'), icon: 'upload', showBackdrop: false };
    // The document is also created inside this callback, so the progress message covers that last
    // step and not just the codes.
    await this.progressToast.during(look, async (progress) => {
      const codes = [];
      for (const [index, { _id, title = '', _tenantRef = '', waitlistUrl }] of stores.entries()) {
        // There is no pause before the first store. Five stores therefore take at least four
        // seconds.
        if (index) await new Promise((resolve) => setTimeout(resolve, PAUSE));
        // Caught for each store, so that one failure does not cost the user the codes of the
        // others.
        try {
          const url = await this.locations.getWaitlistUrl(_id, _tenantRef, false, waitlistUrl);
          // Leads to the `catch` below, so a store without a link is listed like one whose code
          // could not be drawn.
          if (!url) throw new Error('This store has no link');
          codes.push({ title, url, iframe: frameOf(url), image: await renderQrCode(url, canvas, 'large', logo, hasNoLogo) });
        } catch {
          failed.push(title);
        }
        // Failed stores count as done too, otherwise the bar would never reach 100. The second of
        // four stores gives 50.
        progress.emit(((index + 1) / stores.length) * 100);
      }
      const heading = this.translate.get('VIRTUALQUEUING');
      // Undefined if no store failed; otherwise a translated sentence followed by the titles.
      const missing = failed.length ? `${this.translate.get('WAITLISTCODESMISSING')} ${failed.join(', ')}` : undefined;
      await this.xlsx.printQRCodeDocx(codes, { heading, missing });
    });
  }
}
