/**
 * What a deployment decides. To run the client elsewhere, put another file in the place of this one when building
 * (`fileReplacements`). As it stands, all addresses are those of the page: the server that delivers the client answers its
 * calls, too. Pages run no scripts of other hosts but those in `FOREIGN_SCRIPTS` of `backend/http/client-pages.ts`: add
 * there what you name here.
 */
import { version } from '../../../package.json';

export type AppType = 'tolvarin' | 'quelm' | 'zuvexa';
type ServerName = 'PROD' | 'SANDBOX' | 'DEMO' | 'DEV' | 'E2E' | 'LOCALHOST' | 'TESTPEN';
type HostName = `${'TOLVARIN' | 'QUELM'}_${'WEB_LOCALHOST' | 'WEB_DEBUG' | 'WEB_PROD' | 'WEB_SANDBOX' | 'MOBILE_SANDBOX'}`;

export interface Settings {
  /** The edition where neither the tenant nor the variant file names one. */
  appType: AppType;
  /** The application's id in the stores; on a device the shell tells its own. */
  appId: string;
  appName: string;
  appSlug: string;
  version: string;
  /** "dev" writes a log to the console, "prod" reports errors. */
  mode: 'dev' | 'prod';
  deployment: 'production' | 'review' | 'development' | 'debug';
  webUrl: string;
  /** Each variant of the client has its host below this domain, such as "tolvarin-mobile.example.com". */
  webDomain: string;
  /** The address to which a single sign-on that began on a device returns. */
  ssoCallbackUrl: string;
  /** The first part of the host of links that open the app. */
  deepLinkPrefix: string;
  /** The address that takes users back to the app that sent them to a course; empty without one. */
  appLinkUrl: string;
  appleStoreId: string;
  /** The host of the help desk, to which users are handed over signed in; empty without one. The server names its own with the session. */
  helpDeskHost: string;
  /** The database cluster whose backups the administration console lists. */
  backupCluster: string;
  /** The support's chat: its script has this address, followed by the key of the app. */
  supportChatUrl: string;
  /** Servers that help people in different networks to connect in a call. Within one network none is needed. */
  iceServers: RTCIceServer[];
  /** The script that counts visits for tenants with an account for it, followed by the account's id; empty without one. */
  webAnalyticsUrl: string;
  /** The page that tells what is new in the client; empty without one. */
  newsUrl: string;
  /**
   * The script with which an outside service shows its charts in a frame. A script of another host needs its hash
   * (`integrity`); without it such views are not shown.
   */
  outsideViews: { url: string; integrity?: string };
  /** The operator's own pages at social networks, which the account page links to. */
  socialPages: { twitter?: string; linkedin?: string };
  /** The mail domain of the people who run the service. */
  staffDomain: string;
  /** The mail domain of app reviewers, who may sign in at every tenant's build. */
  reviewerDomain: string;
  /** The tenants, by name, that ask for the kind of each visit to a store. */
  visitTypeTenants: string[];
  /** Tenants whose stores have numbers of four digits. The outside analysis of their sales leaves out leading zeros. */
  salesAiPaddedClientIdTenants: string[];
  /** The id of an earlier app, which only the service's own people still use. */
  legacyAppId: string;
  /** The ids of earlier apps, whose users are asked to change to the new one. */
  formerAppIds: string[];
  /** The host whose links open the new app, or lead to its store. */
  newAppHost: string;
  /** The domain that the client shares with the media host. */
  cookieDomain: string;
  /** Keys of outside services by name; a service without a key stays off. */
  keys: Partial<Record<string, string>>;
  /** Servers that a user may choose, each ending in "/". */
  servers: Record<`${ServerName}_URL`, string>;
  /** Where the client itself is found, by edition, platform and environment. */
  hosts: Record<`${HostName | 'LEGACY_SANDBOX'}_HOST`, string>;
  /**
   * Parts of the client's own hosts, and what replaces them, in this order. So phones and tablets that follow a short link
   * get the mobile client. When empty, they open the same page as everybody.
   */
  mobileHosts: (readonly [web: string, mobile: string])[];
  /** Addresses of services that do not stand below the chosen server, by their names in `ConfigService`. */
  addresses: Partial<Record<string, string>>;
}

const { protocol, host, hostname, port, origin } = location;
const place = port && `:${port}`;
const isLocal = /(^|\.)localhost$|^127\./.test(hostname);
/** All names below "localhost" lead to this machine. So each server and host gets an address of its own there, and elsewhere none. */
const localServer = (name: string): string => (isLocal ? `${protocol}//${name}.localhost${place}/` : '');
const localHost = (name: string): string => `${name}.localhost${place}`;

export const settings: Settings = {
  appType: 'zuvexa',
  appId: 'com.zuvexa.app',
  appName: 'Zuvexa',
  appSlug: 'zuvexa',
  version,
  mode: isLocal ? 'dev' : 'prod',
  deployment: isLocal ? 'development' : 'production',
  webUrl: origin,
  webDomain: hostname.split('.').slice(1).join('.') || hostname,
  ssoCallbackUrl: origin,
  deepLinkPrefix: 'zuvexa',
  appLinkUrl: '',
  appleStoreId: '',
  helpDeskHost: '',
  backupCluster: 'local',
  iceServers: [],
  supportChatUrl: `${origin}/support-chat/`,
  webAnalyticsUrl: '',
  newsUrl: '',
  outsideViews: { url: `${origin}/views/script.js` },
  socialPages: {},
  staffDomain: '',
  reviewerDomain: '',
  visitTypeTenants: [],
  salesAiPaddedClientIdTenants: [],
  legacyAppId: '',
  formerAppIds: [],
  newAppHost: host,
  cookieDomain: hostname,
  // The local backend keeps error reports, and messages to the support, in its outbox. Under a company's name nobody would answer these.
  keys: {
    sentryClientKey: `${protocol}//client@${host}/outbox/1`,
    ...(isLocal && { intercomIdProd: 'client', intercomIdDev: 'client' }),
  },
  servers: {
    PROD_URL: `${origin}/`,
    SANDBOX_URL: localServer('sandbox'),
    DEMO_URL: localServer('demo'),
    DEV_URL: localServer('dev'),
    E2E_URL: localServer('e2e'),
    LOCALHOST_URL: `${protocol}//localhost${place}/`,
    TESTPEN_URL: localServer('testpen'),
  },
  hosts: {
    TOLVARIN_WEB_LOCALHOST_HOST: localHost('tolvarin'),
    TOLVARIN_WEB_DEBUG_HOST: localHost('tolvarin-debug'),
    TOLVARIN_WEB_PROD_HOST: localHost('tolvarin-prod'),
    TOLVARIN_WEB_SANDBOX_HOST: localHost('tolvarin-sandbox'),
    TOLVARIN_MOBILE_SANDBOX_HOST: localHost('tolvarin-mobile'),
    QUELM_WEB_LOCALHOST_HOST: localHost('quelm'),
    QUELM_WEB_DEBUG_HOST: localHost('quelm-debug'),
    QUELM_WEB_PROD_HOST: localHost('quelm-prod'),
    QUELM_WEB_SANDBOX_HOST: localHost('quelm-sandbox'),
    QUELM_MOBILE_SANDBOX_HOST: localHost('quelm-mobile'),
    LEGACY_SANDBOX_HOST: localHost('sandbox'),
  },
  mobileHosts: [],
  addresses: {},
};
