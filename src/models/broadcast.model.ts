import type { LiveVideoDetail } from '@contract/live';
import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import { Entity } from './shared/entity';
import { groupPicker, tagPicker } from './shared/pickers';
import { RoleCondition } from './shared/role-conditions';
import { User } from './user.model';

const { text, toggle } = FormFieldType;
const option = { type: toggle, advanced: true, filterableAdvanced: true, columnDefinition: { width: 40 } } as const;

/** Live video for certain groups, which are told about it. */
@Model({
  className: 'Broadcast',
  collectionName: 'broadcasts',
  icon: 'videocamera',
  fields: ['*'],
  include: [{ relation: 'user', scope: { fields: User.getSimpleFields() } }],
})
export class Broadcast extends Entity {
  @Searchable()
  @Field({ type: text })
  title?: string;

  @Searchable()
  @Field({ type: text })
  description?: string;

  @Field({ ...option, allowTitle: 'ALLOWNOTIFICATIONS' })
  disableNotifications?: boolean;

  @Field({ ...option, allowTitle: 'ALLOWLIKES' })
  disableLikes?: boolean;

  @Field({ ...option, allowTitle: 'ALLOWCOMMENTS' })
  disableComments?: boolean;

  @Field({
    ...option,
    allowTitle: 'ALLOWSHARING',
    condition: [RoleCondition.hasSocialsharing],
    filterableAdvanced: false,
  })
  disableSharing?: boolean;

  @Field({ ...groupPicker, title: 'GROUPS', required: true, clearable: true, filterable: true })
  group?: string[];

  @Field({
    ...tagPicker('broadcasts'),
    subQuery: { field: 'broadcastRef', values: '_id' },
    secondary: true,
    clearable: true,
    filterable: true,
  })
  tags?: string[];

  user?: User;
  userRef?: string;
  date?: string | Date;
  /** The live shopping show during which the video is broadcast. */
  liveshoppingRef?: string;
  /** The channel for comments and for everything else that is sent during the broadcast. */
  channelId?: string;
  /** Until this date, the recording is shown as a story. */
  expiryDate?: string | Date;
  /** `watchersRef`: who has opened the broadcast. `finalViewCountList`: who was there at the end. */
  watchersRef?: string[];
  finalViewCountList?: string[];

  // Added by the backend when the broadcast is read
  bambuserPayload?: LiveVideoDetail;
  /** The address of the recording. */
  cloudinaryUrl?: string;
}
