import { sendHostRequest } from '@helpers/host-bridge';

/** Opens the person who is shown on a record, and not the record itself. */
export function onCardUserClicked(event: Event, item: { user?: object | null } | null | undefined): void {
  event.stopPropagation();
  if (item?.user) void sendHostRequest({ type: 'user-detail', params: { user: item.user } });
}
