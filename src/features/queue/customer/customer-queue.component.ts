/** The queue of a store for its customers: first the ways to register, then the customer's own place until he has been served. */
import {
  CUSTOM_ELEMENTS_SCHEMA,
  Component,
  Injector,
  type OnDestroy,
  type OnInit,
  computed,
  inject,
  input,
  signal,
} from '@angular/core';
import { Title } from '@angular/platform-browser';
import { CANCELLED, type QueueMessage, type TenantLook, type Visit, queueChannel } from '@contract/waitlist';
import { RequestService } from '@core/data/request.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { QueueApi } from '@core/services/locations/queue-api';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { RealtimeService } from '@core/services/realtime.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { DialogService } from '@core/ui/dialog.service';
import '@design-system/foundation/components/zux-loader';
import { newObjectId } from '@helpers/ids';
import { clockIn } from '@helpers/time-zones';
import '@design-system/queue/zux-waitlist-location-layout';
import '@design-system/queue/zux-waitlist-location-result';
import '@design-system/queue/zux-waitlist-location-start';
import type { Location } from '@models/location.model';
import { OutdatedBannerComponent } from '@shell/account/outdated-banner.component';
import { ALL_FEATURES } from '@shell/utils/feature';
import { UtilsService } from '@shell/utils/utils.service';
import { Subscription, firstValueFrom } from 'rxjs';
import { refusalText } from '../refusals';
import type { CallWatch } from './call-watch';
import { CustomerIdentity } from './customer-identity';
import { type KeptQueue, keepQueue } from './kept-visit';
import { beginningOf, keptOf, offersOf, visitOf, zoneOf } from './registration';
import type { RegistrationForms } from './registration-forms';

/**
 * Between the store's messages the page also asks for news at this interval, so that a missed
 * message is made up for after 20 seconds at the latest while requests succeed.
 */
const REFRESH_MS = 20_000;

@Component({
  selector: 'app-customer-queue',
  host: { role: 'main' },
  imports: [OutdatedBannerComponent],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-outdated-banner />
    <zux-waitlist-location-layout
      [logo]="store()['logoUrl'] || (visit() ? '' : logo())"
      [leftImage]="store()['imagePortraitUrl'] ?? ''"
      [whiteLabel]="store()['waitlistWhitelabel'] === true"
    >
      @if (visit(); as visit) {
        <zux-waitlist-location-result
          [logo]="store()['logoUrl'] ? '' : logo()"
          [locationName]="name()"
          [waitTime]="visit.estWaitDuration ?? 0"
          [position]="visit.position"
          [date]="date()"
          [state]="visit.state"
          [isCancelled]="isCancelled()"
          [callType]="visit.callType"
          [qrcodeUrl]="codeUrl()"
          [use24HourTime]="store()['use24HourTime']"
          [outdatedSince]="outdatedSince()"
          (cancelled)="onWaitlistCancel()"
          (restarted)="resetWaitlistVisitState()"
        />
      } @else {
        <zux-waitlist-location-start
          [header]="name()"
          [waitTime]="store()['wait'] ?? 0"
          [allowWaitlist]="offers().allowWaitlist"
          [allowBooking]="offers().allowBooking"
          [allowCallAndCollect]="offers().allowCallAndCollect"
          [allowBookingCallAndCollect]="offers().allowBookingCallAndCollect"
          [buttonsOrder]="store()['waitlistButtonsOrder']"
          (joined)="onWaitListCreate('joined', $event.detail)"
          (scheduled)="onWaitListCreate('scheduled', $event.detail)"
          (found)="onWaitListFound()"
        />
      }
    </zux-waitlist-location-layout>
    @if (isBusy()) {
      <zux-loader size="large" class="fixed backdrop" />
    }
  `,
  styles: `
    :host {
      display: block;
      height: 100%;
    }
  `,
})
export class CustomerQueueComponent implements OnInit, OnDestroy {
  /**
   * The object behind this input is changed in place by keep(), so reading it gives the latest
   * values, but no computed signal is notified of them.
   */
  readonly kept = input.required<KeptQueue>();
  /**
   * The token of the store's link. It stays at hand while a visit has its own token, because
   * resetWaitlistVisitState() returns to it.
   */
  readonly token = input.required<string>();
  readonly tenantRef = input<string>();

  /**
   * Empty until ngOnInit() fills it from the kept queue. Later answers and messages are merged
   * into it, so fields that they lack survive.
   */
  protected readonly store = signal<Location & Record<string, unknown>>({} as Location & Record<string, unknown>);
  /**
   * Chooses the view: without a visit the page offers the ways to register, with one it shows the
   * customer's place.
   */
  protected readonly visit = signal<Visit | undefined>(undefined);
  protected readonly logo = signal('');
  /**
   * Shows the loader and also serves as a lock: withForms() opens no form while it is set.
   */
  protected readonly isBusy = signal(false);
  /** When the store was last heard of, while the connection is lost. */
  protected readonly outdatedSince = signal<Date | undefined>(undefined);
  protected readonly offers = computed(() => offersOf(this.store()));
  protected readonly name = computed(() => this.store().publicTitle || this.store().title || '');
  /**
   * Without a date or a known time zone the value passes through unchanged. Whether the visit has
   * a call type goes into the choice of the zone.
   */
  protected readonly date = computed(() => {
    const { date, callType } = this.visit() ?? {};
    const timeZone = zoneOf(this.store(), Boolean(callType));
    return date && timeZone ? clockIn(timeZone, new Date(date)) : date;
  });
  /**
   * A cancelled visit has the state COMPLETE, like one that has been served, so only the tag tells
   * the two apart.
   */
  protected readonly isCancelled = computed(() => this.visit()?.tags?.includes(CANCELLED) === true);
  /** The address in the QR code for the store's scanner. It contains no secret, because others can see it on the screen. */
  protected readonly codeUrl = computed(() => {
    const id = this.visit()?._id;
    const { authentication } = this;
    const suffix = id && authentication.getExternalUrlSuffix({ mode: 'waitlist', entityId: id, external: true });
    return suffix ? authentication.getExternalUrlPrefix() + suffix : '';
  });

  private readonly injector = inject(Injector);
  private readonly api = inject(QueueApi);
  private readonly identity = inject(CustomerIdentity);
  private readonly authentication = inject(AuthenticationService);
  private readonly realtime = inject(RealtimeService);
  private readonly network = inject(NetworkService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  private readonly utils = inject(UtilsService);
  private readonly title = inject(Title);
  private readonly rq = inject(RequestService);
  private readonly log = inject(LogService);
  /**
   * A function that loads the rest of the client. The forms need it, and so does the waiting room
   * when a call opens.
   */
  private readonly loadAll = inject(ALL_FEATURES);
  private readonly subscriptions = new Subscription();
  private clock?: ReturnType<typeof setInterval>;
  /** Grows with each message, so that an older answer does not overwrite it. */
  private news = 0;
  /**
   * A promise, because the code for calls is only loaded for visits with a video call. It is
   * undefined while no calls are watched.
   */
  private calls?: Promise<CallWatch>;

  /**
   * The store has to be set first, because the name of the channel is made from its id.
   */
  ngOnInit(): void {
    const { store, visit, seenAt } = this.kept();
    this.store.set(store as Location & Record<string, unknown>);
    this.visit.set(visit);
    // The age of a kept visit is shown at once only when offline. Otherwise the refresh below soon
    // confirms the visit or marks it as old.
    if (visit && seenAt) this.outdatedSince.set(this.network.isOffline() ? new Date(seenAt) : undefined);
    this.subscriptions.add(
      this.realtime.join(queueChannel(this.store()._id)).subscribe((message) => this.onMessage(message as QueueMessage)),
    );
    // Messages may have been missed while there was no connection, so the state is fetched again
    // after each connect.
    this.subscriptions.add(this.realtime.connected$.subscribe(() => void this.onAutoRefresh()));
    this.subscriptions.add(
      this.network.connectionChange$.subscribe((isOffline) => (isOffline ? this.markOld() : void this.onAutoRefresh())),
    );
    this.clock = setInterval(() => void this.onAutoRefresh(), REFRESH_MS);
    void this.customizeWaitlistWithTenantInfo();
    if (visit) {
      void this.onAutoRefresh();
      // A kept visit that is a video call already has to be watched from here, since
      // setCurrentVisit() only begins to watch when the call type was different before.
      this.watchCalls(visit);
    }
  }

  /**
   * CallWatch is provided in root and outlives this page, so it has to be stopped explicitly.
   */
  ngOnDestroy(): void {
    clearInterval(this.clock);
    this.subscriptions.unsubscribe();
    this.stopWatching();
  }

  // Messages from the store

  private onMessage(message: QueueMessage): void {
    // The channel belongs to the whole queue, so messages are matched by id, and those about other
    // visits are ignored.
    if (message.type === 'location-status.updated' && message.after._id === this.store()._id) {
      this.store.update((store) => ({ ...store, ...message.after }) as typeof store);
    } else if (message.type === 'visit.updated' && message.after._id === this.visit()?._id) {
      this.setCurrentVisit({ ...this.visit(), ...message.after } as Visit);
    }
  }

  async onAutoRefresh(): Promise<void> {
    // Both are noted before the request, to find out afterwards whether the visit or its state has
    // changed in the meantime.
    const [visit, known] = [this.visit(), this.news];
    // A finished visit stays on the screen as it is. The timer goes on, but asks for nothing.
    if (visit?.state === 'COMPLETE') return;
    try {
      if (visit) {
        const now = await firstValueFrom(this.api.getWaitlistVisitState(visit._id));
        // The customer may have cancelled or registered again during the request. The answer then
        // belongs to a visit that is no longer shown.
        if (now._id !== this.visit()?._id) return;
        // If news was 3 at the start and a message has made it 4, the answer may be older than the
        // message. It then only proves that the connection works, and the mark of old data is
        // removed.
        if (known === this.news) this.setCurrentVisit({ ...this.visit(), ...now });
        else this.outdatedSince.set(undefined);
      } else {
        const store = await firstValueFrom(this.api.getWaitlist(this.store()._id));
        // If a visit has begun during the request, the answer about the store is dropped.
        if (!this.visit()) this.store.update((before) => ({ ...before, ...store }) as typeof before);
      }
    } catch (error) {
      const { status } = error as { status?: number };
      // Only 401 and 403 mean that the link is no longer accepted. After other errors, such as a
      // lost connection, the last known state stays and is marked as old.
      if (status !== 401 && status !== 403) return this.markOld();
      // The link of the visit expires before that of the store. If that has expired, too, the page says so after it has reloaded.
      if (visit && visit._id === this.visit()?._id) this.resetWaitlistVisitState();
      else if (!visit) void this.coreConfig.reload();
    }
  }

  /**
   * The first time stays until the next success: if the visit was last heard of at 10:00, failures
   * at 10:01 and 10:02 both leave 10:00. Without a visit there is nothing to mark.
   */
  private markOld(): void {
    const { seenAt } = this.kept();
    if (this.visit()) this.outdatedSince.update((since) => since ?? new Date(seenAt ?? Date.now()));
  }

  /**
   * New states of the visit from messages, refreshes, calls and registration all pass through
   * here, so that the screen, the kept copy and the call watch agree.
   */
  setCurrentVisit(visit: Visit): void {
    if (!visit._id) return;
    // A refresh counts as news, too. Of two that overlap, the first to return is applied and the
    // other is dropped.
    this.news++;
    // Read before the signal is set, because the token and the former call type are needed below.
    const before = this.visit();
    // Only the first answer contains the token.
    const token = visit.token ?? before?.token;
    this.visit.set({ ...visit, token });
    this.outdatedSince.set(undefined);
    // The token is kept along with the visit, so after a reload the page can act for the same
    // customer again.
    this.keep({ visit: this.visit(), seenAt: Date.now() });
    // The store can also turn a visit into a video call later.
    if (before && before.callType !== 'videocall') this.watchCalls(visit);
    void this.calls?.then((watch) => watch.follow(visit)).catch(() => undefined);
  }

  /**
   * What the customer has entered is kept for the next form. Only the visit, its time and its key
   * go.
   */
  resetWaitlistVisitState(): void {
    this.stopWatching();
    this.visit.set(undefined);
    this.outdatedSince.set(undefined);
    // If the customer registers again, he is a new one for the store.
    this.keep({ visit: undefined, seenAt: undefined, key: undefined });
    // Without a visit, requests use the store's token again, and the realtime connection is
    // renewed with it.
    this.identity.become(this.token());
  }

  /**
   * The current store is written along with every change. Values set to undefined are left out of
   * the stored JSON, which is how a visit or key is removed.
   */
  private keep(changes: Partial<KeptQueue>): void {
    keepQueue(Object.assign(this.kept(), { store: this.store() }, changes));
  }

  // What the customer can do

  async onWaitListCreate(event: 'joined' | 'scheduled', isCall: boolean): Promise<void> {
    const beginning = beginningOf(this.store(), event, isCall);
    if (!beginning) return;
    // Later parts win: a party of 3 from the last form replaces the default of 1, and the way
    // chosen now replaces the earlier one.
    const entered = await this.withForms((forms) =>
      forms.register(this.store(), { partySize: 1, ...this.kept().entered, ...beginning }),
    );
    if (entered) await this.onWaitlistVisitCreateSave(entered);
  }

  private async onWaitlistVisitCreateSave(entered: Record<string, unknown>): Promise<void> {
    // The key is stored before the request is sent. If the answer is lost and the customer tries
    // again, even after a reload, the same key goes out and no second visit is meant.
    this.keep({ entered: keptOf(entered), key: this.kept().key ?? newObjectId() });
    this.isBusy.set(true);
    try {
      const visit = { ...visitOf(this.store(), entered), _id: this.kept().key };
      this.begin(await firstValueFrom(this.api.createWaitlistLocationVisit(this.store()._id, visit)));
    } catch (error) {
      // Cleared before the dialog rather than only in the finally block: the loader would stay
      // during the alert, and withForms() would refuse to open the form for finding the visit.
      this.isBusy.set(false);
      const text = refusalText(error);
      await this.tell(text);
      if (text === 'WAITLISTVISITALREADYEXIST') await this.onWaitListFound();
    } finally {
      this.isBusy.set(false);
    }
  }

  async onWaitListFound(): Promise<void> {
    const entered = await this.withForms((forms) => forms.find(this.store(), this.kept().entered ?? {}));
    if (!entered) return;
    const { phone, email } = entered as { phone?: string; email?: string };
    // Only phone and email are replaced, so answers from an earlier registration remain for the
    // next form.
    this.keep({ entered: { ...this.kept().entered, phone, email } });
    this.isBusy.set(true);
    try {
      const visit = await firstValueFrom(this.api.findWaitlistVisit(this.store()._id, phone, email));
      // An answer without an id means that no visit was found, which is told to the customer
      // separately from a failed request.
      if (visit?._id) return this.begin(visit);
      this.isBusy.set(false);
      await this.dialog.alert('WAITLISTVISITNOTFOUND', 'WAITLISTVISITNOTFOUNDHELP', 'rejected', 'danger');
    } catch (error) {
      this.isBusy.set(false);
      await this.tell(refusalText(error));
    } finally {
      this.isBusy.set(false);
    }
  }

  /** From now on the page acts for the customer of this visit. */
  private begin(visit: Visit): void {
    this.stopWatching();
    this.setCurrentVisit(visit);
    // This has to come before the calls are watched, because CallWatch builds the names of its
    // channels from the user id that is set here.
    this.identity.become(this.token(), visit);
    this.watchCalls(visit);
  }

  async onWaitlistCancel(): Promise<void> {
    const visit = this.visit();
    if (!visit) return;
    const header = visit.state.toUpperCase() === 'BOOKED' ? 'WAITLISTVISITBOOKCANCEL' : 'WAITLISTVISITCANCEL';
    if (!(await this.dialog.confirm({ header, message: 'WAITLISTVISITCANCELCONFIRM', cssClass: 'danger' }))) return;
    this.isBusy.set(true);
    try {
      // Cancelling is completing with a tag. The kept visit is only removed after the backend has
      // accepted this.
      await firstValueFrom(this.api.updateWaitlistVisitState(visit._id, 'COMPLETE', [CANCELLED]));
      // The goodbye has to be sent before the reset, which stops the watch and thereby takes away
      // the store whose channel it uses.
      if (visit.callType === 'videocall') await (await this.calls)?.sayGoodbye();
      this.resetWaitlistVisitState();
    } catch (error) {
      this.isBusy.set(false);
      await this.tell(refusalText(error));
    } finally {
      this.isBusy.set(false);
    }
  }

  private async tell(text: string): Promise<void> {
    await this.translate.loadRest();
    await this.dialog.alert('ERROR', [this.translate.get(text)], 'rejected', 'danger');
  }

  /**
   * Null stands for a form closed without an answer, for a page that is busy and for a form that
   * does not load. Callers just stop in each case.
   */
  private async withForms<Answer>(ask: (forms: RegistrationForms) => Promise<Answer>): Promise<Answer | null> {
    if (this.isBusy()) return null;
    this.isBusy.set(true);
    let forms: RegistrationForms;
    try {
      // The import gives the class itself, while the import at the top of the file is only a type
      // and does not load the module.
      const [{ RegistrationForms }] = await Promise.all([import('./registration-forms'), this.loadAll()]);
      forms = this.injector.get(RegistrationForms);
      await forms.prepare(this.tenantRef());
    } catch (error) {
      this.log.error('The form does not load.', error);
      this.isBusy.set(false);
      await this.tell('LINKOFFLINE');
      return null;
    }
    const asking = ask(forms);
    // The form waits for the customer, perhaps for minutes, so the loader cannot wait for its
    // answer. It covers the first half second while the form opens.
    setTimeout(() => this.isBusy.set(false), 500);
    return asking;
  }

  // Calls

  private watchCalls(visit: Visit): void {
    if (visit.callType !== 'videocall' || visit.state === 'COMPLETE') return;
    // The promise is stored at once, so a change or a stop that comes while the module loads is
    // handled after the start.
    this.calls = import('./call-watch').then(({ CallWatch }) => {
      const watch = this.injector.get(CallWatch);
      watch.start({
        store: this.store(),
        visitId: visit._id,
        loadAll: this.loadAll,
        onVisit: (now) => this.setCurrentVisit({ ...this.visit(), ...now }),
        // The customer has left the waiting room for good and wants a new appointment, so the old
        // visit is dropped before the form opens.
        onEnd: () => {
          this.resetWaitlistVisitState();
          void this.onWaitListCreate('scheduled', false);
        },
      });
      return watch;
    });
    // This only logs. The stored promise stays rejected, so whoever uses it has to handle the
    // failure, too.
    this.calls.catch((error: unknown) => this.log.error('Calls of the store are not heard.', error));
  }

  private stopWatching(): void {
    void this.calls?.then((watch) => watch.stop()).catch(() => undefined);
    this.calls = undefined;
  }

  // Logo and colours of company and store

  private async customizeWaitlistWithTenantInfo(): Promise<void> {
    const store = this.store();
    const tenantId = this.tenantRef();
    try {
      // Without a reference to the company, only the look of the store itself is applied.
      const tenant = tenantId ? await firstValueFrom(this.api.getTenantInfo(tenantId)) : undefined;
      const icon = typeof tenant?.icon === 'object' ? tenant.icon._downloadURL : tenant?.icon;
      const hasPictures = icon || store['logoUrl'] || store['imagePortraitUrl'];
      // Colleagues who are signed in already have a cookie, which must not be replaced.
      if (hasPictures && !document.cookie.includes('__cld_token__')) await this.rq.updateCookie().catch(() => undefined);
      // Set after the cookie request has settled, because the browser fetches the picture as soon
      // as the address is in the page.
      this.logo.set(icon ?? '');
      // Empty parts are left out: company A and store B give "A - B", and without a company the
      // title is just "B".
      this.title.setTitle([tenant?.title || tenant?.name, this.name()].filter(Boolean).join(' - '));
      // The colour of the store comes first, then that of the company if it has customizeUI set,
      // then the default.
      const color = (store['waitlistWhitelabelColor'] as string) || (tenant?.customizeUI && tenant.appColor) || '#7577FF';
      this.utils.applyCustomUITenant({ appColor: color, fontFamily: store['waitlistWhitelabelFont'] as string | undefined });
      await this.countVisit(tenant);
    } catch (error) {
      this.log.error('The look of the store does not load.', error);
    }
  }

  /**
   * The code for tracking is only loaded if the company has set an id for it.
   */
  private async countVisit(tenant?: TenantLook): Promise<void> {
    const { waitlistGoogleAnalyticsId: property } = tenant ?? {};
    if (!property) return;
    const { TrackService } = await import('@core/services/track.service');
    const { _id, title = '' } = this.store();
    await this.injector.get(TrackService).loadGoogleAnalytics(property, { store_id: _id, store_name: title });
  }
}
