/*
 * Checks which assets folder `getAssetsRoot` picks for a page address or an app id. Each row
 * describes a place in short form, from which `at` builds the platform facts, the device plug-in
 * and the location that the function expects.
 */
import { getAssetsRoot } from './assets-root';
import type { NativeBridge } from './native-plugins';

const at = (place: { page?: string; appId?: string; deployment?: string; useDefault?: boolean }): Promise<string> => {
  const { hostname, href } = new URL(place.page ?? 'http://localhost/');
  const facts = {
    // An app id alone makes the place a native device, and the page's address no longer counts.
    isNativeMobile: () => !!place.appId,
    isLocalhost: () => hostname === 'localhost',
    isReviewPlatform: () => place.deployment === 'review',
    isDevPlatform: () => place.deployment === 'development',
    isDebugPlatform: () => place.deployment === 'debug',
  };
  const plugins = { device: { facts: () => Promise.resolve({ appId: place.appId }) } } as NativeBridge;
  return getAssetsRoot(facts, place.useDefault ?? false, plugins, { hostname, href });
};

describe('getAssetsRoot', () => {
  // The `variant` parameter counts on localhost, or on an open platform whose host gives 'app'. So
  // 'acme-web' is cut to 'acme' and its parameter ignored, while '../secret' fails the pattern and
  // leaves 'app'.
  it.each([
    [{ page: 'https://quelm.shops.example/' }, 'variants/quelm'],
    [{ page: 'https://acme-web.shops.example/?variant=quelm' }, 'tenants/acme'],
    [{ page: 'http://localhost/?variant=tolvarin#/login' }, 'variants/tolvarin'],
    [{ page: 'http://localhost/#/login?variant=acme' }, 'tenants/acme'],
    [{ page: 'http://localhost/?variant=../secret' }, 'variants/app'],
    [{ page: 'https://app.shops.example/?variant=quelm' }, 'variants/app'],
    [{ page: 'https://app.shops.example/?variant=quelm', deployment: 'debug' }, 'variants/quelm'],
    [{ page: 'https://pr-12.shops.example/', deployment: 'review' }, 'variants/app'],
    [{ appId: 'com.vorkel.zuvexav3' }, 'variants/tolvarin'],
    [{ appId: 'com.zuvexa.acme' }, 'tenants/acme'],
    [{ appId: 'com.zuvexa.acme', useDefault: true }, 'variants/app'],
  ])('of %j is %s', async (place, root) => {
    expect(await at(place)).toBe(`assets/${root}/assets`);
  });
});
