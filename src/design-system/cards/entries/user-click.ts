import { sendHostRequest } from '../../foundation/helpers/host-bridge';

/** Opens the person of a record, not the record. */
export function onCardUserClicked(event: Event, item: { user?: object | null } | null | undefined): void {
  event.stopPropagation();
  if (item?.user) void sendHostRequest({ type: 'user-detail', params: { user: item.user } });
}
