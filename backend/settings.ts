/** What can be set from outside: environment variables, and the arguments `--fresh`, `--scale N` and `--operator-link`. */
import { isIP } from 'node:net';
import { isMailAddress, senderOf } from './outbox/mail-address';

export interface Settings {
  port: number;
  host: string;
  /** Hosts beside this machine's own under which people reach the client, such as "shop.example.com". */
  publicHosts: string[];
  /** Where people reach the client, when no request tells it: the first of these hosts, such as "https://shop.example.com". */
  homeAddress: string;
  /**
   * The host that plays course packages. Their scripts are foreign, so this host must serve nothing else. Empty for "scorm.localhost" on
   * the port of the caller.
   */
  packagesHost: string;
  /** Addresses or networks of the reverse proxies on other machines, such as "10.0.0.7"; those on this machine are known. */
  proxies: string[];
  dataDir: string;
  /** The built client; its index answers every page address. */
  clientDir: string;
  /** Password of all demo accounts. */
  demoPassword: string;
  /** Demo accounts have a known password, so they are served to this machine alone unless this is set. */
  allowDemoAnywhere: boolean;
  /** The outbox shows links that sign people in, so it opens on this machine alone unless this is set. */
  allowOutboxAnywhere: boolean;
  /** Starts with new demo data. The data of a company stays. */
  fresh: boolean;
  /** Starts nothing, and prints a link by which the operator chooses a new password. */
  operatorLink: boolean;
  /** Multiplies the demo data for measurements; 0 starts without any. */
  scale: number;
  /**
   * The mail server that takes mails, such as "smtp://name:password@mail.example.com:587", and the sender that they name, such as
   * "Marigold <news@marigold.example>". Without them, mails lie in the outbox.
   */
  smtpUrl: string;
  mailFrom: string;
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

/** The password of the demo accounts where no other one is set. */
export const KNOWN_PASSWORD = 'marigold-demo';

export function readSettings(environment: NodeJS.ProcessEnv = process.env, args: string[] = process.argv.slice(2)): Settings {
  const scaleAt = args.indexOf('--scale');
  const scale = scaleAt < 0 ? 1 : Number(args[scaleAt + 1]);
  if (scale !== 0 && !(scale >= 1)) throw new Error('--scale takes 0, or a number from 1 on, such as "--scale 10"');
  const port = Number(environment['PORT'] ?? 4200);
  if (!Number.isInteger(port) || port < 0 || port > 65535) throw new Error(`PORT is no port: ${environment['PORT']}`);
  const publicAddresses = listOf(environment['PUBLIC_HOSTS']).map((text) => readAddress('PUBLIC_HOSTS', text));
  const [packages] = listOf(environment['PACKAGES_HOST']).map((text) => readAddress('PACKAGES_HOST', text));
  if (packages) checkPackagesHost(packages, publicAddresses);
  return {
    port,
    host: environment['HOST'] ?? 'localhost',
    publicHosts: publicAddresses.map(({ host }) => host),
    homeAddress: publicAddresses[0]?.origin ?? `http://localhost:${port}`,
    packagesHost: packages?.host ?? '',
    proxies: listOf(environment['PROXIES']).map(checkProxy),
    dataDir: environment['DATA_DIR'] ?? '.data',
    clientDir: environment['CLIENT_DIR'] ?? 'dist/client',
    demoPassword: environment['DEMO_PASSWORD'] ?? KNOWN_PASSWORD,
    allowDemoAnywhere: environment['ALLOW_DEMO_ANYWHERE'] === 'true',
    allowOutboxAnywhere: environment['ALLOW_OUTBOX_ANYWHERE'] === 'true',
    fresh: args.includes('--fresh'),
    operatorLink: args.includes('--operator-link'),
    scale,
    ...readMailServer(environment),
    helpDeskHost: environment['HELP_DESK_HOST'] ?? '',
    helpDeskSecret: environment['HELP_DESK_SECRET'] ?? '',
    arTargetsUrl: environment['AR_TARGETS_URL'] ?? '',
    arTargetsKey: environment['AR_TARGETS_KEY'] ?? '',
    callerCountry: environment['CALLER_COUNTRY'] ?? (scale ? 'FR' : ''),
    logLevel: environment['LOG_LEVEL'] ?? 'warn',
  };
}

const listOf = (text = ''): string[] => text.split(',').flatMap((name) => name.trim() || []);

/** The web server knows these networks by their names. */
const NETWORKS = ['loopback', 'linklocal', 'uniquelocal'];

function checkProxy(text: string): string {
  if (!isIP(text.split('/')[0]!) && !NETWORKS.includes(text))
    throw new Error(`PROXIES takes addresses such as "10.0.0.5" or "10.0.0.0/8", and not "${text}"`);
  return text;
}

/** Hosts have TLS, unless the setting says "http://" before the name. */
function readAddress(setting: string, text: string): URL {
  const address = text.includes('://') ? text : `https://${text}`;
  if (!URL.canParse(address)) throw new Error(`${setting} takes names such as "shop.example.com", and not "${text}"`);
  return new URL(address);
}

/** The scripts of packages are foreign. Browsers show them the cookies of all names above their own. */
function checkPackagesHost({ hostname }: URL, publicAddresses: URL[]): void {
  // Another port is no other name: cookies are the same on all of them.
  if (publicAddresses.some((address) => address.hostname === hostname))
    throw new Error(`PACKAGES_HOST takes a name of its own: nothing else is served at ${hostname}`);
  const above = publicAddresses.find((address) => hostname.endsWith(`.${address.hostname}`));
  if (above)
    throw new Error(
      `PACKAGES_HOST must not lie below ${above.hostname}: courses could read there what opens people's photos. ` +
        'Take a name beside it, such as "courses.example.com" beside "shop.example.com".',
    );
}

function readMailServer({ SMTP_URL: smtpUrl = '', MAIL_FROM: mailFrom = '' }: NodeJS.ProcessEnv) {
  if (smtpUrl && !mailFrom) throw new Error('SMTP_URL is set, and MAIL_FROM is missing: the address that mails come from');
  if (mailFrom && !smtpUrl) throw new Error('MAIL_FROM is set, and SMTP_URL is missing: the address of the mail server');
  // The address may hold a password, so the message must not show it.
  if (smtpUrl && !isMailServer(smtpUrl))
    throw new Error(
      'SMTP_URL is no address such as "smtp://name:password@mail.example.com:587" (in a password, # is %23, / is %2F)',
    );
  if (mailFrom && !isMailAddress(senderOf(mailFrom).address)) throw new Error(`MAIL_FROM holds no mail address: ${mailFrom}`);
  return { smtpUrl, mailFrom };
}

function isMailServer(text: string): boolean {
  const { protocol, hostname, pathname, search, hash } = URL.canParse(text) ? new URL(text) : new URL('none:');
  // A sign in a password that ends the host leaves the "@" behind it.
  return /^smtps?:$/.test(protocol) && hostname !== '' && !`${pathname}${search}${hash}`.includes('@');
}
