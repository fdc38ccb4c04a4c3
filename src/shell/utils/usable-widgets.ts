import type { Permissions } from '@contract/permissions';
import type { HomeWidgetDefinition } from './feature';

/** Whether somebody with these permissions may use a widget. */
export const mayUse = ({ permissions }: Pick<HomeWidgetDefinition, 'permissions'>, own: Permissions): boolean =>
  !permissions?.length || permissions.some((permission) => own[permission]);
