/** Every feature behind the login, one a line. */
import type { Feature } from '@shell/utils/feature';

export const features: readonly Feature[] = [];
