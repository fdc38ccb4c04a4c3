/** Fetches a file from an address that a user gives: only from the open internet, never from the network in which the backend runs. */
import { lookup } from 'node:dns';
import { type ClientRequest, get as getPlain, type IncomingMessage } from 'node:http';
import { get as getSecure } from 'node:https';
import { networkInterfaces } from 'node:os';
import { BlockList, isIP, type LookupFunction } from 'node:net';
import { Readable } from 'node:stream';
import { invalid, Refusal } from '../http/errors';
import { MAX_UPLOAD_BYTES } from './receive';

const MOST_REDIRECTS = 5;
const PATIENCE_MS = 30_000;

const inside = new BlockList();
for (const [net, bits] of [
  ['0.0.0.0', 8], ['10.0.0.0', 8], ['100.64.0.0', 10], ['127.0.0.0', 8], ['169.254.0.0', 16], ['172.16.0.0', 12],
  ['192.0.0.0', 24], ['192.168.0.0', 16], ['198.18.0.0', 15], ['224.0.0.0', 3],
] as const) inside.addSubnet(net, bits); // prettier-ignore
for (const [net, bits] of [
  ['::', 96],
  ['2002::', 16],
  ['fc00::', 7],
  ['fe80::', 10],
  ['ff00::', 8],
  ['64:ff9b::', 96],
] as const) {
  inside.addSubnet(net, bits, 'ipv6');
}

export function isInside(address: string): boolean {
  const family = isIP(address) === 6 ? 'ipv6' : 'ipv4';
  return inside.check(address, family) || ownAddresses().check(address, family);
}

/** The addresses under which this machine is reached from outside; they may change while it runs. */
function ownAddresses(): BlockList {
  const own = new BlockList();
  for (const { address, family } of Object.values(networkInterfaces()).flatMap((list) => list ?? []))
    own.addAddress(address, family === 'IPv6' ? 'ipv6' : 'ipv4');
  return own;
}

/** The address is checked when the connection is made: a name may lead elsewhere a moment later. */
const lookupOutside: LookupFunction = (host, options, done) => {
  lookup(host, { ...options, all: true }, (error, found) => {
    const isRefused = !error && found.some(({ address }) => isInside(address));
    const [first] = error || isRefused ? [] : found;
    if (!first) done(error ?? new Error('This address cannot be reached'), '');
    else if (options.all) done(null, found);
    else done(null, first.address, first.family);
  });
};

export async function fetchOutside(given: string, redirects = 0): Promise<{ content: Readable; name: string }> {
  const address = URL.canParse(given) ? new URL(given) : undefined;
  if (!address || !['http:', 'https:'].includes(address.protocol))
    throw invalid('Only addresses with http or https can be fetched');
  const host = address.hostname.replace(/^\[|\]$/g, '');
  if (isIP(host) && isInside(host)) throw invalid('This address cannot be reached');
  const answer = await open(address).catch(() => undefined);
  const { statusCode = 0, headers = {} } = answer ?? {};
  if (answer && statusCode === 200)
    return { content: Readable.from(limited(answer)), name: address.pathname.split('/').pop() ?? '' };
  answer?.destroy();
  const isMoved = statusCode >= 300 && statusCode < 400 && redirects < MOST_REDIRECTS;
  if (isMoved && headers.location && URL.canParse(headers.location, address.href))
    return fetchOutside(new URL(headers.location, address).href, redirects + 1);
  throw invalid('This address gives no file');
}

const open = (address: URL) =>
  new Promise<IncomingMessage>((done, failed) => {
    const get = address.protocol === 'https:' ? getSecure : getPlain;
    get(address, { lookup: lookupOutside, timeout: PATIENCE_MS }, done)
      .on('error', failed)
      .on('timeout', function (this: ClientRequest) {
        this.destroy(new Error('The address does not answer'));
      });
  });

async function* limited(content: AsyncIterable<Buffer>) {
  let bytes = 0;
  for await (const chunk of content) {
    bytes += chunk.length;
    if (bytes > MAX_UPLOAD_BYTES) throw new Refusal(413, 'PayloadTooLarge', 'This file is too large');
    yield chunk;
  }
}
