/** People also write a web address without its beginning: as a link "shop.example/today" would lead to a page of the client. */
export const wholeAddress = (address?: string | null): string | null | undefined =>
  address && /^[^\s/:?#@]+\.[^\s/:?#@]+(:\d+)?([/?#]|$)/.test(address) ? `https://${address}` : address;
