/** Every feature of the client, one a line. */
import { loginFeature } from '@shell/login/login.feature';
import { deepLinksFeature } from '@shell/routing/deep-links.feature';
import type { Feature } from '@shell/utils/feature';

export const features: readonly Feature[] = [loginFeature, deepLinksFeature];
