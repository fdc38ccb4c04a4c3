/** Which backend the client talks to: the servers to choose from, the choice, and the addresses that follow from it. */
import { Injectable, inject } from '@angular/core';
import { Persist } from '@core/platform/persist';
import { SessionService } from '@core/session/session.service';
import type { SessionTenant, SessionUser } from '@core/session/session-state';
import { CoreConfigConstants, CoreConfigService } from './core-config.service';
import { TranslateService } from './translate.service';

export interface ServerEntry {
  _id: string;
  name: string;
  /** Ends in "/". */
  url: string;
  /** The id of the deployment behind the address. */
  serverId: string;
}

export interface ClientHostEntry {
  _id: string;
  name: string;
  app: 'tolvarin' | 'quelm';
  platform: 'web' | 'mobile';
  env: 'localhost' | 'debug' | 'prod' | 'sandbox';
  hostname: string;
}

export interface ServerItem {
  _id: string;
  title: string;
  /** Null for the entry in which the user types an address. */
  url: string | null;
  icon: string;
  serverId: string;
}

/** The paths of the services below the server's address. */
const SERVICE_PATHS = {
  apiUrl: 'api/',
  publicApiUrl: 'public/',
  uploadUrl: 'upload',
  externalUrl: 'external/',
  scormUrl: 'scorm',
  chartExportUrl: 'chart-export',
  pdfExportUrl: 'pdf-export',
  waitlistUrl: 'waitlist/',
  cubejsUrl: 'cubejs',
};
type ServiceAddress = keyof typeof SERVICE_PATHS;
const SERVICES = Object.keys(SERVICE_PATHS) as ServiceAddress[];

const CLIENT_KINDS = [
  ['web', 'localhost', 'Web Localhost'],
  ['web', 'debug', 'Web Production'],
  ['web', 'prod', 'Web Production'],
  ['web', 'sandbox', 'Web Sandbox'],
  ['mobile', 'sandbox', 'Mobile Sandbox'],
] as const;

@Injectable({ providedIn: 'root' })
export class ConfigService {
  private readonly constants = inject(CoreConfigConstants);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly session = inject(SessionService);
  private readonly translate = inject(TranslateService);
  @Persist('SERVER', false, undefined, true) private chosenServer!: string | null;
  /** The server that this device has used first: its id, or the address of one that is not listed. */
  @Persist('FIRST_SERVER', false, undefined, true) private firstServer!: string | null;
  /** The server that a public link names. It counts until the page is loaded anew. */
  private visitedServer = '';

  constructor() {
    this.firstServer ??= this.serverKey;
  }

  /** A new list at each reading, which the caller may add to. */
  get allServers(): ServerEntry[] {
    const { PROD_URL, SANDBOX_URL, DEMO_URL, DEV_URL, E2E_URL } = this.constants.servers;
    return [
      { _id: 'prod', name: 'Production', url: PROD_URL, serverId: 'zuvexa-loopback-prod-v3' },
      { _id: 'sandbox', name: 'Sandbox', url: SANDBOX_URL, serverId: 'zuvexa-loopback-dev-sandbox' },
      { _id: 'demo', name: 'Demo', url: DEMO_URL, serverId: 'zuvexa-loopback-demo' },
      { _id: 'dev', name: 'Development', url: DEV_URL, serverId: 'zuvexa-loopback-dev-v3' },
      { _id: 'e2e', name: 'E2E', url: E2E_URL, serverId: 'zuvexa-loopback-e2e' },
    ].filter(({ url }) => url);
  }

  get allClients(): ClientHostEntry[] {
    const { hosts } = this.constants;
    return (['tolvarin', 'quelm'] as const).flatMap((app) =>
      CLIENT_KINDS.map(([platform, env, name]) => {
        const _id = `${app}_${platform}_${env}`;
        const title = `${app[0].toUpperCase()}${app.slice(1)} ${name}`;
        return { _id, name: title, app, platform, env, hostname: hosts[`${_id.toUpperCase()}_HOST` as keyof typeof hosts] };
      }),
    );
  }

  /** The servers that a user may choose here. */
  get servers(): ServerEntry[] {
    const isLocal = !this.coreConfig.isUniversal() && location.hostname === 'localhost';
    const servers = [...this.allServers, ...(isLocal ? this.localServers : [])];
    const only = this.isSandbox ? 'sandbox' : this.isTestpen ? 'testpen' : undefined;
    return only ? this.knownServers.filter(({ _id }) => _id === only) : servers;
  }

  get isSandbox(): boolean {
    return !this.coreConfig.isUniversal() && (this.isOnSandboxHost || this.server === this.constants.servers.SANDBOX_URL);
  }

  get isTestpen(): boolean {
    return this.chosenEntry?._id === 'testpen';
  }

  get isDemo(): boolean {
    return this.chosenEntry?._id === 'demo';
  }

  get isE2E(): boolean {
    return this.chosenEntry?._id === 'e2e';
  }

  get isProduction(): boolean {
    return this.chosenEntry?._id === 'prod';
  }

  /**
   * Names the present user in the keys of unsent work on this device. Another server may have the same people, and must not get their work.
   * The first server is not named, since older versions have named none.
   */
  get ownerOfWork(): string {
    const server = this.serverKey === this.firstServer ? '' : `@${encodeURIComponent(this.serverKey)}`;
    return `${this.session.userId ?? ''}${server}`;
  }

  /** The address of the chosen server; it ends in "/". */
  get serverUrl(): string {
    const { PROD_URL, SANDBOX_URL } = this.constants.servers;
    return this.visitedServer || this.chosenServer || (this.isOnSandboxHost ? SANDBOX_URL : PROD_URL);
  }

  get server(): string {
    return this.serverUrl;
  }

  get serverId(): string {
    return this.chosenEntry?.serverId ?? 'custom';
  }

  get serverName(): string {
    return this.chosenEntry?.name ?? 'Custom';
  }

  get apiUrl(): string {
    return this.address('apiUrl');
  }

  get publicApiUrl(): string {
    return this.address('publicApiUrl');
  }

  get uploadUrl(): string {
    return this.address('uploadUrl');
  }

  /** The address at which the backend passes requests on to outside services. */
  get externalUrl(): string {
    return this.address('externalUrl');
  }

  get scormUrl(): string {
    return this.address('scormUrl');
  }

  get chartExportUrl(): string {
    return this.address('chartExportUrl');
  }

  get pdfExportUrl(): string {
    return this.address('pdfExportUrl');
  }

  get waitlistUrl(): string {
    return this.address('waitlistUrl');
  }

  get cubejsUrl(): string {
    return this.address('cubejsUrl');
  }

  /** Whether the address belongs to the chosen server or one of its services: only they may see the session's token. */
  isOwnAddress(url: string): boolean {
    const address = new URL(url, location.href);
    const bases = [this.serverUrl, ...SERVICES.map((name) => this.address(name))].map((base) => new URL(base, location.href));
    return bases.some(({ origin, pathname }) => origin === address.origin && address.pathname.startsWith(pathname));
  }

  /** The address of the same page in the mobile client; null when the address has no mobile host. */
  getMobileUrl(url: string): string | null {
    const { host } = new URL(url, location.href);
    const mobileHost = this.constants.mobileHosts.reduce((name, [web, mobile]) => name.replace(web, () => mobile), host);
    return mobileHost === host ? null : url.replace(host, () => mobileHost);
  }

  /** Chooses a server. The session belongs to the one before it and ends. */
  setServer(url: string): void {
    const server = url.trim().replace(/\/*$/, '/');
    if (!/^https?:\/\/[^/]/.test(server)) throw new Error(`"${url}" is no address of a server.`);
    if (server === this.serverUrl) return;
    this.session.clear();
    this.chosenServer = server;
  }

  /** Uses another of the client's servers until the page is loaded anew. */
  visitServer(url: string): void {
    this.visitedServer = url;
  }

  /** What the picker of servers shows, the free address first. */
  getCurrentConfig(): { items: ServerItem[]; initialSelection: ServerItem; custom: ServerItem } {
    const items = this.servers.map(({ name, ...server }): ServerItem => ({ ...server, title: name, icon: 'servers' }));
    const chosen = items.find(({ url }) => url === this.serverUrl);
    const title = this.translate.get('CUSTOM');
    const custom = { _id: 'custom', title, url: chosen ? null : this.serverUrl, icon: 'pen', serverId: 'custom' };
    return { items: [custom, ...items], initialSelection: chosen ?? custom, custom };
  }

  /** Whether the tenant keeps personal data away from outside services. */
  isTenantLimitData3rdParty(user?: SessionUser | null): boolean {
    const tenant = (user?.['tenant'] as SessionTenant | undefined) ?? this.session.tenant;
    return tenant?.limitData3rdParty === true;
  }

  private get localServers(): ServerEntry[] {
    const { LOCALHOST_URL, TESTPEN_URL } = this.constants.servers;
    return [
      { _id: 'localhost', name: 'Localhost', url: LOCALHOST_URL, serverId: 'localhost' },
      { _id: 'testpen', name: 'Testpen', url: TESTPEN_URL, serverId: 'testpen' },
    ];
  }

  private get knownServers(): ServerEntry[] {
    return [...this.allServers, ...this.localServers];
  }

  private get serverKey(): string {
    return this.chosenEntry?._id ?? this.serverUrl;
  }

  private get chosenEntry(): ServerEntry | undefined {
    return this.knownServers.find(({ url }) => url === this.serverUrl);
  }

  private get isOnSandboxHost(): boolean {
    const { hosts } = this.constants;
    return Object.entries(hosts).some(([name, host]) => name.endsWith('_SANDBOX_HOST') && host === location.host);
  }

  /** The address of a service: below the chosen server, unless the deployment names another one. */
  private address(name: ServiceAddress): string {
    return this.constants.addresses[name] ?? this.serverUrl + SERVICE_PATHS[name];
  }
}
