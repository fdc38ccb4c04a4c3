/** What can be set from outside: environment variables, and the arguments `--fresh` and `--scale N`. */
export interface Settings {
  port: number;
  host: string;
  /** Hosts beside this machine's own under which people reach the client, such as "shop.example.com". */
  publicHosts: string[];
  /**
   * The host that plays course packages. Their scripts are foreign, so this host must serve nothing else. Empty for "scorm.localhost" on
   * the port of the caller.
   */
  packagesHost: string;
  dataDir: string;
  /** The built client; its index answers every page address. */
  clientDir: string;
  /** Password of all demo accounts. */
  demoPassword: string;
  /** Demo accounts have a known password, so they are served to this machine alone unless this is set. */
  allowDemoAnywhere: boolean;
  /** The outbox shows links that sign people in, so it opens on this machine alone unless this is set. */
  allowOutboxAnywhere: boolean;
  /** Starts with new demo data. */
  fresh: boolean;
  /** Multiplies the demo data for measurements; 0 starts without any. */
  scale: number;
  /** The help centre to which people are sent, and the secret with which they are signed in there; empty when there is none. */
  helpDeskHost: string;
  helpDeskSecret: string;
  /**
   * The service that learns to recognise products, with a slash at its end, and the key of its account. Without an address it is played.
   */
  arTargetsUrl: string;
  arTargetsKey: string;
  /** The country of all callers, in two letters: no service is asked where they are. */
  callerCountry: string;
  logLevel: string;
}

export function readSettings(environment: NodeJS.ProcessEnv = process.env, args: string[] = process.argv.slice(2)): Settings {
  const scaleAt = args.indexOf('--scale');
  const scale = scaleAt < 0 ? 1 : Number(args[scaleAt + 1]);
  if (!(scale >= 0)) throw new Error('--scale takes a number, such as "--scale 10"');
  const port = Number(environment['PORT'] ?? 4200);
  if (!Number.isInteger(port) || port < 0 || port > 65535) throw new Error(`PORT is no port: ${environment['PORT']}`);
  return {
    port,
    host: environment['HOST'] ?? 'localhost',
    publicHosts: (environment['PUBLIC_HOSTS'] ?? '').split(',').flatMap((name) => name.trim() || []),
    packagesHost: environment['PACKAGES_HOST'] ?? '',
    dataDir: environment['DATA_DIR'] ?? '.data',
    clientDir: environment['CLIENT_DIR'] ?? 'dist/client',
    demoPassword: environment['DEMO_PASSWORD'] ?? 'marigold-demo',
    allowDemoAnywhere: environment['ALLOW_DEMO_ANYWHERE'] === 'true',
    allowOutboxAnywhere: environment['ALLOW_OUTBOX_ANYWHERE'] === 'true',
    fresh: args.includes('--fresh'),
    scale,
    helpDeskHost: environment['HELP_DESK_HOST'] ?? '',
    helpDeskSecret: environment['HELP_DESK_SECRET'] ?? '',
    arTargetsUrl: environment['AR_TARGETS_URL'] ?? '',
    arTargetsKey: environment['AR_TARGETS_KEY'] ?? '',
    callerCountry: environment['CALLER_COUNTRY'] ?? 'FR',
    logLevel: environment['LOG_LEVEL'] ?? 'warn',
  };
}
