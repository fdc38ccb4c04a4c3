/** Tells callers apart by their address. Whoever has an IPv6 address at home has 2^72 of them, which all begin alike: only that part counts. */
import { isIPv6 } from 'node:net';

/** An IPv4 address as it is, and of an IPv6 address the first 56 bits. */
export function networkOf(address: string): string {
  const [, old] = /^::ffff:(\d+\.\d+\.\d+\.\d+)$/i.exec(address) ?? [];
  if (old || !isIPv6(address)) return old ?? address;
  const [start = '', end] = address
    .replace(/%.*/, '')
    .split('::')
    .map((part) => part.split(':').filter(Boolean)) as [string[], string[]?];
  const zeros = end ? Array<string>(Math.max(0, 8 - start.length - end.length)).fill('0') : [];
  const groups = [...start, ...zeros, ...(end ?? [])].slice(0, 4).map((group) => Number.parseInt(group, 16));
  groups[3]! &= 0xff00;
  return `${groups.map((group) => group.toString(16)).join(':')}::/56`;
}
