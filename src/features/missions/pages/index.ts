/** The pages of missions, by the names under which others open them. */
import { UtilsService } from '@shell/utils/utils.service';
import { MissionFormPageComponent } from './mission-form.page';

const pages = { MissionFormPageComponent };

for (const [name, page] of Object.entries(pages)) UtilsService.registerComponent(name, page);
