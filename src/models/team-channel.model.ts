import { ChatChannel } from './chat-channel.model';
import { ExtendModel, Model } from './decorators';
import { part, personFields, query } from './shared/relations';

/** The chat of a team. */
@ExtendModel({ extendedClass: 'TeamChannel', baseClass: 'ChatChannel' })
@Model({
  className: 'TeamChannel',
  collectionName: 'channels',
  icon: 'chat',
  ...query(part('users', [...personFields, 'hasLeft'])),
})
export class TeamChannel extends ChatChannel {}
