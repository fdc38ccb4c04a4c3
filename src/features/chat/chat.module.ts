/** The pages of chats that other features open by their names. */
import { UtilsService } from '@shell/utils/utils.service';
import { AppVideocallPageComponent } from './calls/call.page';
import { AppReplayVideocallPageComponent } from './calls/replay.page';
import { AppChatPageComponent } from './chat.page';

UtilsService.registerComponent('AppChatPageComponent', AppChatPageComponent);
UtilsService.registerComponent('AppReplayVideocallPageComponent', AppReplayVideocallPageComponent);
UtilsService.registerComponent('AppVideocallPageComponent', AppVideocallPageComponent);
