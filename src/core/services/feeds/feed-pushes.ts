/** Notifications about posts. Callers don't wait for them, and readers get them in their own languages. */
import { Injectable, inject } from '@angular/core';
import type { NotifiedType } from '@contract/notifications';
import { SessionService } from '@core/session/session.service';
import { translateStoredText, userDisplayName } from '@helpers/text';
import { getFeedMedia } from '@helpers/feed-media';
import type { Feed } from '@models/feed.model';
import { PostType } from '@models/shared/enumerations';
import type { User } from '@models/user.model';
import { HtmlService } from '../html.service';
import { Notices } from '../notices';
import type { Notice } from '../push.service';
import { TranslateService } from '../translate.service';

@Injectable({ providedIn: 'root' })
export class FeedPushes {
  private readonly late = inject(Notices);
  private readonly session = inject(SessionService);
  private readonly html = inject(HtmlService);
  private readonly translate = inject(TranslateService);

  /** Notifies the groups of a new post; for a planned post, on the day on which it appears. */
  async notify(post: Partial<Feed>, author: Partial<User> | null = this.session.user as Partial<User> | null): Promise<void> {
    const { _id, _tenantRef, group, disableNotifications } = post;
    const scheduledDate = dayOf(post);
    // The author of a planned post may still change `disableNotifications`, so the backend checks it on that day.
    if ((disableNotifications && !scheduledDate) || !group?.length) return;
    const [media = null] = getFeedMedia(post).mediaSrc as string[];
    // The key of a text is sent as it is, and translated for each reader.
    const about = post.description || nameOf(post) || post.sharedFeed?.description || this.translate.get('ZUVEXAFEED');
    const { base, cleaned } = await this.html.sanitizeDescription(about);
    const customParams = { user: userDisplayName(author), content: base };
    const notice: Notice = {
      mode: 'notification',
      title: '%FEEDPOSTEDBY%',
      body: cleaned,
      useServerTranslations: true,
      _tenantRef,
      scheduledDate,
      pendingBadgePath: 'pendingBadges.activity',
      excludeSenderFromRecipients: true,
      data: {
        entityId: _id,
        entityType: 'feeds',
        // Open calendars of the invited people read their events again.
        ...(post.eventRef && { additionalTypes: ['calendarEvents'] }),
        rightMediaSrc: media,
        customMessage: 'FEEDPOSTEDBY',
        customCssClass: 'media',
        customParams,
        maxLength: 60,
        replaceContent: true,
        sender_photo: author?.imageData ?? null,
      },
      notificationOptions: {
        ios_badgeType: 'Increase',
        ios_badgeCount: 1,
        ...(media && { ios_attachments: { 0: media }, big_picture: media }),
      },
    };
    this.late.send({ notice, groups: group, params: customParams });
  }

  /** Notifies the author that somebody has answered the poll of his post. */
  tellOfAnswer(post: Partial<Feed>): void {
    const { _id, _tenantRef, userRef } = post;
    if (!userRef || userRef === this.session.userId) return;
    const customParams = { user: userDisplayName(this.session.user), poll: translateStoredText(nameOf(post) ?? '') };
    this.late.send({
      userIds: [userRef],
      notice: {
        mode: 'notification',
        title: this.translate.get('ZUVEXAPOLL') as string,
        _tenantRef,
        body: this.translate.get('FEEDPOLLANSWERED', customParams) as string,
        data: { entityId: _id, entityType: 'feeds', sender_photo: this.session.user?.['imageData'] ?? null },
        pendingBadgePath: 'pendingBadges.activity',
        notificationOptions: { ios_badgeType: 'Increase', ios_badgeCount: 1 },
      },
    });
  }

  /** Notifies the people who are mentioned in a post or in a comment on it. The notification opens the post. */
  sendFeedMentionNotification(
    post: Partial<Feed>,
    entityType: NotifiedType = 'feeds',
    user: Partial<User> | null = this.session.user as Partial<User> | null,
  ): void {
    const { _id, mentions, _tenantRef } = post;
    const ids = [...new Set((mentions ?? []).map(({ id }) => id))].filter((id) => id && id !== this.session.userId);
    if (!ids.length) return;
    const customParams = { user: userDisplayName(user) };
    const notice: Notice = {
      mode: 'notification',
      title: '%ZUVEXAFEED%',
      body: '%MENTIONEDYOUINFEED%',
      important: true,
      useServerTranslations: true,
      _tenantRef,
      pendingBadgePath: 'pendingBadges.activity',
      scheduledDate: dayOf(post),
      notificationOptions: { ios_badgeType: 'Increase', ios_badgeCount: 1 },
      data: {
        entityId: _id,
        entityType,
        customMessage: 'MENTIONEDYOUINFEED',
        customCssClass: 'media',
        customParams,
        maxLength: 100,
        sender_photo: user?.imageData ?? null,
      },
    };
    this.late.send({ notice, userIds: ids, params: customParams });
  }
}

/** The day on which a planned post appears; undefined for other posts, whose notification is sent at once. */
const dayOf = ({ postType, startDate }: Partial<Feed>): Date | undefined =>
  postType === PostType.SCHEDULE && startDate ? new Date(startDate) : undefined;

const nameOf = ({ title, pollTitle, poll, event }: Partial<Feed>): string | undefined =>
  title || pollTitle || poll?.title || event?.title;
