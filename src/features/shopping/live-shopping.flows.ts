/** Opens live shopping shows. They run as broadcasts, and can be opened by links. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { BroadcastsService } from '@core/services/live/broadcasts.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { BroadcastType } from '@design-system/chat/broadcast-params';
import { copyTextToClipboard } from '@design-system/foundation/overlays/presenters';
import type { LiveShopping } from '@models/live-shopping.model';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';

/**
 * Starts a show as a broadcast, copies a link that names it, or opens its record from an id. The
 * flows keep no state of their own, and the session decides who is invited.
 */
@Injectable({ providedIn: 'root' })
export class LiveShoppingFlows {
  private readonly utils = inject(UtilsService);
  private readonly broker = inject(BrokerService);
  private readonly dialog = inject(DialogService);
  private readonly broadcasts = inject(BroadcastsService);
  private readonly session = inject(SessionService);

  async launchLiveShopping({ _id, title, description, enableChat }: LiveShopping): Promise<void> {
    const { userId } = this.session;
    // The set is typed as unknown so that the group ids can be looked up in it without a cast.
    const roles = new Set<unknown>(this.session.allRoles.map(({ _id }) => _id));
    // Leaves out the user himself and his own roles. If the groups are his id, one of his roles
    // and one other group, only the last is invited.
    const group = this.session.getCreationGroups().filter((id) => id !== userId && !roles.has(id));
    // With nobody left to invite, the broadcast does not start and the user is told why.
    if (!group.length) return void (await this.dialog.alert('LAUNCHLIVESHOPPING', 'LIVEFORNOBODY', 'warning', 'energized'));
    // Chat is off unless the show enables it, because a missing `enableChat` is negated to true.
    // `liveshoppingRef` ties the broadcast to its record.
    await this.utils.showBroadcast(BroadcastType.broadcaster, {
      title,
      description,
      disableComments: !enableChat,
      date: new Date(),
      userRef: userId ?? undefined,
      group,
      channelId: this.broadcasts.createBroadcastChannelId(),
      liveshoppingRef: _id,
    });
  }

  async shareLiveShopping({ _id }: Pick<LiveShopping, '_id'>): Promise<void> {
    // Built from origin and path only, so the query and the fragment of the current page do not
    // get into the link. The id is encoded, because it stands in a query.
    await copyTextToClipboard(`${location.origin}${location.pathname}?mode=liveshopping&id=${encodeURIComponent(_id)}`);
  }

  async showLiveShoppingById(id: string): Promise<unknown> {
    const data = (await firstValueFrom(this.broker.getById<LiveShopping>('liveshoppings', id))) as LiveShopping | null;
    // A link can outlive its show, so a missing record is answered with a message instead of an
    // empty form.
    if (!data) return this.dialog.alert('CAUTION', 'RECORDISGONE');
    return this.utils.showFormDynamic({ data, options: { collectionName: 'LiveShopping', title: data.title, readonly: true } });
  }
}
