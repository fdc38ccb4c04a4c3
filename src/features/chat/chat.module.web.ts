/** On the web also the lists of chats, which the menu opens beside the page. */
import { UtilsService } from '@shell/utils/utils.service';
import './chat.module';
import { AppChatsPageComponent } from './chats.web';

UtilsService.registerComponent('AppChatsPageComponent', AppChatsPageComponent);
