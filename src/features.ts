/** Every feature behind the login, one a line. */
import { accountFeature } from '@shell/account/account.feature';
import { formsFeature } from '@shell/forms/forms.feature';
import { frameFeature } from '@shell/frame/frame.feature';
import { gridFeature } from '@shell/grid/grid.feature';
import { mediaFeature } from '@shell/media/media.feature';
import type { Feature } from '@shell/utils/feature';
import { notFoundFeature } from '@shell/walkthrough/not-found.feature';

export const features: readonly Feature[] = [
  accountFeature,
  formsFeature,
  frameFeature,
  gridFeature,
  mediaFeature,
  notFoundFeature,
];
