/** The session: the signed-in user, his tenant, and what pages keep for him. */
import { Injectable, signal } from '@angular/core';
import type { EntityBase, TokenPayload } from '@contract/wire';
import { keyValueStore } from '@core/platform/key-value-store';
import { Persist } from '@core/platform/persist';
import { isForGuests, runtime } from '@core/platform/runtime';
import { outlineOf } from '@helpers/own-apps';
import { Subject } from 'rxjs';
import { LocalDatabaseKeys } from './local-database-keys';
import type { SessionGroup, SessionRole, SessionTenant, SessionUser } from './session-state';
import { PAGE_KEYS } from './user-storage';

const TOKEN = 'session.token';
/** The key of this tab's own token. By comparing it the client notices that somebody else has signed in in another tab. */
const OWN_TOKEN = 'session.token.local';

/** A value that is stored whenever it is set, so that it is there after a reload and without a network. */
const Kept = (name: string) => Persist(`session.${name}`, false, undefined, true, isSameUserElsewhere);

@Injectable({ providedIn: 'root' })
export class SessionService {
  /** Empty when nobody is signed in. */
  @Kept('token') token!: string;
  @Kept('user') user!: SessionUser | null;
  /** While impersonating, the id of the impersonated user. */
  @Kept('userId') userId!: string | null;
  @Kept('tenant') tenant!: SessionTenant | null;
  @Kept('groups') groups!: string[];
  @Kept('roles') roles!: string[];
  @Kept('currencies') currencies!: EntityBase[];
  /** The tenant's apps without their tiles, which would soon fill the storage. */
  @Kept('customApps') private appOutlines!: EntityBase[] | null;
  @Kept('activeCustomAppIndex') activeCustomAppIndex!: number | null;
  @Kept('hasScandit') hasScandit!: boolean;
  @Kept('recentItems') recentItems!: EntityBase[];
  @Kept('lastUpdatePromptTime') lastUpdatePromptTime!: Date | string | null;
  /** The user has closed the invitation to rate the app. */
  @Kept('hidesRating') hidesRating!: boolean | null;
  /** The mission that is opened again at the next start. */
  @Kept('selectedMission') selectedMission!: EntityBase | null;
  @Kept('selectedMissionPage') selectedMissionPage!: number | null;
  @Kept('selectedMissionDescription') selectedMissionDescription!: EntityBase | null;
  /** Where that request was started, until its first answer is kept together with its store and aisle. */
  @Kept('requestPlace') requestPlace!: { locationRef?: string | null; aisleRef?: string | null } | null;

  private readonly wholeApps = signal<EntityBase[] | undefined>(undefined);
  /** The cookie that opens secured media: "__cld_token__=…;domain=…". */
  cookie: string | null = null;
  /** The tenant's groups, followed by its access roles. */
  allGroups: (SessionGroup | SessionRole)[] = [];
  allRoles: SessionRole[] = [];
  locations: EntityBase[] = [];
  locationtypes: EntityBase[] = [];
  inAppBadges: Record<string, unknown> = {};
  /** Whether others have shared a course with the user. */
  hasSharedCourses?: boolean;
  debugEvent = false;
  selectedPlan: EntityBase | null = null;
  feedGroups: string[] | null = null;
  syncTranslationsLastDate: Date | string | null = null;
  campaignProgress: unknown[] = [];
  openedChannels: string[] = [];

  // Values that one page leaves for another
  isExternal?: boolean;
  selectedLocation?: EntityBase | null;
  customAppInCreator?: object | null;
  selectedChat?: EntityBase | null;
  selectedChatMultiple?: EntityBase | null;
  selectedPhoto?: EntityBase | null;
  selectedNotification?: EntityBase | null;
  selectedDashboard?: EntityBase | null;
  selectedLesson?: EntityBase | null;
  selectedMissionDescriptionData?: EntityBase | null;
  lastEntityMode?: string | null;
  lastEntityId?: string | null;
  lastExternalId?: string | null;
  originEntityType?: string | null;
  originEntityId?: string | null;
  hideUpdateBanner?: boolean;
  termsOfAcceptanceDate?: Date | string | null;
  moreItems?: unknown[];
  allItems?: unknown[];
  isProductBatchAisleOpened?: boolean;
  userPermission?: unknown;
  photoAnnotationTranslations?: EntityBase[];
  disableStartAMeetingPopup?: boolean;
  isFullscreen?: boolean;

  /** Emits the new token after each `updateToken`. */
  readonly tokenUpdated$ = new Subject<string>();
  /** The user has signed out in another tab, which also ends this tab's session. */
  readonly signedOutElsewhere$ = new Subject<void>();

  constructor() {
    this.token ??= '';
    this.groups ??= [];
    this.roles ??= [];
    this.currencies ??= [];
    this.recentItems ??= [];
    this.hasScandit ??= false;
    this.rememberOwnToken();
    if (isForGuests) return;
    addEventListener('storage', ({ key, oldValue }) => {
      if (key === TOKEN && !this.token && this.decodeToken(oldValue)._id) this.signedOutElsewhere$.next();
    });
  }

  /** The apps that the tenant has built. After a reload they have no tiles until `hasWholeApps` is true. */
  get customApps(): EntityBase[] {
    return this.wholeApps() ?? this.appOutlines ?? [];
  }

  set customApps(apps: EntityBase[]) {
    this.wholeApps.set(apps);
    this.appOutlines = apps.map(outlineOf);
  }

  /** The app that is in use. */
  get customApp(): EntityBase | undefined {
    return this.customApps[this.activeCustomAppIndex ?? 0];
  }

  get hasWholeApps(): boolean {
    return this.wholeApps() !== undefined;
  }

  /**
   * Removes what pages have kept, and with `full` the user, too. When somebody else signs in at once, `nextToken` is his
   * token: other tabs then notice a new user instead of a logout.
   */
  clear(full = true, nextToken = ''): void {
    if (full) {
      if (nextToken) this.takeToken(nextToken);
      this.cookie = this.user = this.userId = this.tenant = null;
      this.selectedPlan = this.feedGroups = this.syncTranslationsLastDate = null;
      this.customApps = [];
      this.activeCustomAppIndex = null;
      this.hasScandit = false;
      this.currencies = [];
      this.groups = [];
      this.roles = [];
      this.locations = [];
      this.locationtypes = [];
      this.recentItems = [];
      this.inAppBadges = {};
      this.debugEvent = false;
      // Done at the end: once this tab has no token it would take part in changes of other tabs, and could remove what
      // another user has there.
      this.takeToken(nextToken);
    }
    this.campaignProgress = [];
    this.openedChannels = [];
    this.selectedMission = this.selectedMissionPage = this.selectedMissionDescription = null;
    for (const key of PAGE_KEYS) localStorage.removeItem(key);
    keyValueStore.remove(LocalDatabaseKeys.chart).catch(() => undefined);
  }

  /** Takes over the identity of a public link, on a page for guests only: there it is neither stored nor passed to other tabs. */
  visit(token: string, isExternal: boolean): void {
    const { _tenantRef = '', _tenantName = '' } = payloadOf(token);
    this.isExternal = isExternal;
    this.user = this.userId = null;
    this.tenant = { _id: _tenantRef, name: _tenantName };
    this.groups = [];
    this.roles = [];
    this.customApps = [];
    this.token = token;
  }

  clearToken(): void {
    this.takeToken('');
  }

  /** Takes over a new token. Without a tenant, the one that the token names is used. */
  updateToken(token: string, user?: SessionUser | null, userId?: string | null, tenant?: SessionTenant | null): void {
    this.takeToken(token);
    if (user) this.user = user;
    if (userId) this.userId = userId;
    const { _tenantRef, _tenantName = '' } = this.decodeToken(token);
    if (tenant) this.tenant = tenant;
    else if (_tenantRef && _tenantRef !== this.tenant?._id) this.tenant = { _id: _tenantRef, name: _tenantName };
    this.tokenUpdated$.next(token);
  }

  /** What the token says about its user; an empty object when it can't be read. */
  decodeToken(token: string | null | undefined): Partial<TokenPayload> {
    return payloadOf(token);
  }

  /** Whether a token belongs to the user who is signed in now, even if it was renewed since. */
  isTokenOfSession(token: string): boolean {
    const [own, other] = [this.token, token].map(payloadOf);
    return own._id === other._id && own._tenantRef === other._tenantRef && own.impersonator === other.impersonator;
  }

  /** The groups that may see what the user creates. */
  getCreationGroups(): string[] {
    return [...this.groups];
  }

  /** Everything by which an access list or a step of a process can name the user: his id, groups, access role and permissions. */
  get accessEntries(): string[] {
    const role = this.user?.['aclRoleRef'];
    return [this.userId, ...this.groups, role, ...this.roles].filter(
      (entry) => typeof entry === 'string' && entry !== '',
    ) as string[];
  }

  private takeToken(token: string): void {
    this.token = token;
    this.rememberOwnToken();
  }

  private rememberOwnToken(): void {
    if (!runtime.native && !isForGuests) sessionStorage.setItem(OWN_TOKEN, this.token);
  }
}

function payloadOf(token: string | null | undefined): Partial<TokenPayload> {
  try {
    const text = atob((token ?? '').split('.')[1].replace(/-/g, '+').replace(/_/g, '/'));
    const bytes = Uint8Array.from(text, (character) => character.charCodeAt(0));
    return (JSON.parse(new TextDecoder().decode(bytes)) as Partial<TokenPayload> | null) ?? {};
  } catch {
    return {};
  }
}

/**
 * Whether the other tabs have the same user in the same company. If not, this tab keeps its values to itself until it is loaded
 * anew.
 */
function isSameUserElsewhere(): boolean {
  const [own, other] = [sessionStorage.getItem(OWN_TOKEN), localStorage.getItem(TOKEN)].map(payloadOf);
  return !own._id || !other._id || (own._id === other._id && own._tenantRef === other._tenantRef);
}
