/** Every feature of the client, one a line. */
import type { Feature } from '@shell/utils/feature';

export const features: readonly Feature[] = [];
