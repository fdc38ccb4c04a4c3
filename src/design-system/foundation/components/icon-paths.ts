/** The outlines of the icons, one path each, in a box of 24 by 24. Those that the login needs are there from the start. */
import { commonIcons } from '../../../../.generated/common-icons';

const paths = new Map(Object.entries(commonIcons));
let loading: Promise<void> | undefined;
let complete = false;

/** Names in stored data may begin with an old prefix. */
const plainName = (name: string): string => name.replace(/^z[uv]-/, '');

export const iconPath = (name: string): string | undefined => paths.get(plainName(name));

export const hasAllIcons = (): boolean => complete;

/** Fetches the remaining icons, all in one file. Rejects when that fails; the next call tries again. */
export function loadAllIcons(): Promise<void> {
  loading ??= import('../../../../.generated/icons').then(
    ({ icons }) => {
      for (const [name, path] of Object.entries(icons)) paths.set(name, path);
      complete = true;
    },
    (error: unknown) => {
      loading = undefined;
      throw error;
    },
  );
  return loading;
}
