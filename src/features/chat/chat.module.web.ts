/** On the web the menu opens the lists beside the page, too. */
import { UtilsService } from '@shell/utils/utils.service';
import './chat.module';
import { AppChatsPageComponent } from './chats.web';

UtilsService.registerComponent('AppChatsPageComponent', AppChatsPageComponent);
