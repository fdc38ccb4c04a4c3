/** Who hears of what stands in the news. Nobody waits for these; each reader gets them in the own language. */
import { Injectable, inject } from '@angular/core';
import type { NotifiedType } from '@contract/notifications';
import { SessionService } from '@core/session/session.service';
import { userDisplayName } from '@design-system/foundation/helpers/text';
import type { Feed } from '@models/feed.model';
import { LogService } from '../log.service';
import { type Notice, PushService } from '../push.service';

@Injectable({ providedIn: 'root' })
export class FeedPushes {
  private readonly push = inject(PushService);
  private readonly session = inject(SessionService);
  private readonly log = inject(LogService);

  /** Those named in a post, or in a comment on it; the notice leads to the post. */
  sendFeedMentionNotification({ _id, mentions, _tenantRef }: Partial<Feed>, entityType: NotifiedType = 'feeds'): void {
    const ids = [...new Set((mentions ?? []).map(({ id }) => id))].filter((id) => id && id !== this.session.userId);
    if (!ids.length) return;
    const { user } = this.session;
    const customParams = { user: userDisplayName(user) };
    const notice: Notice = {
      ...{ mode: 'notification', title: '%ZUVEXAFEED%', body: '%MENTIONEDYOUINFEED%', important: true },
      ...{ useServerTranslations: true, _tenantRef, pendingBadgePath: 'pendingBadges.activity' },
      notificationOptions: { ios_badgeType: 'Increase', ios_badgeCount: 1 },
      data: {
        ...{ entityId: _id, entityType, customMessage: 'MENTIONEDYOUINFEED', customCssClass: 'media', customParams },
        ...{ maxLength: 100, sender_photo: user?.['imageData'] ?? null },
      },
    };
    const failed = (error: unknown): void => this.log.error('Nobody is told who is named in the news.', error);
    this.push.notify(notice, true, ids, customParams).subscribe({ error: failed });
  }
}
