/** The pages of chats that others open by their names. */
import { UtilsService } from '@shell/utils/utils.service';
import { AppChatPageComponent } from './chat.page';

UtilsService.registerComponent('AppChatPageComponent', AppChatPageComponent);
