import { ChatChannel } from './chat-channel.model';
import { ExtendModel, Model } from './decorators';
import { person, query } from './shared/relations';

/** The chat of a team. */
@ExtendModel({ extendedClass: 'TeamChannel', baseClass: 'ChatChannel' })
@Model({ className: 'TeamChannel', collectionName: 'channels', icon: 'chat', ...query(person('users')) })
export class TeamChannel extends ChatChannel {}
