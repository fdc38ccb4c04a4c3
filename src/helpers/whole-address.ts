import { secureAddresses } from './links';

/** Completes a web address that was written without "https://": as a link, "shop.example/today" would lead to a page of the client. */
export const wholeAddress = (address?: string | null): string | null | undefined =>
  address && /^[^\s/:?#@]+\.[^\s/:?#@]+(:\d+)?([/?#]|$)/.test(address) ? secureAddresses(`http://${address}`) : address;
