/** The outlines of the icons, one path each, in a box of 24 by 24. Those that the login needs are there from the start. */
import { once } from '@helpers/async';
import { commonIcons } from '../../../../.generated/common-icons';

const paths = new Map(Object.entries(commonIcons));
let complete = false;

/** Names in stored data may begin with an old prefix. */
const plainName = (name: string): string => name.replace(/^z[uv]-/, '');

export const iconPath = (name: string): string | undefined => paths.get(plainName(name));

export const hasAllIcons = (): boolean => complete;

/** Fetches the remaining icons, all in one file. Rejects when that fails; the next call tries again. */
export const loadAllIcons = once(async () => {
  const { icons } = await import('../../../../.generated/icons');
  for (const [name, path] of Object.entries(icons)) paths.set(name, path);
  complete = true;
});
