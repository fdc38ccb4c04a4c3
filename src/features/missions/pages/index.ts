/** The pages of missions, by the names under which they are opened. */
import { UtilsService } from '@shell/utils/utils.service';
import { MissionDetailPageComponent } from './mission-detail.page';
import { MissionFormPageComponent } from './mission-form.page';
import { MissionResultsPageComponent } from './mission-results.page';
import { MissionTodoPageComponent } from './mission-todo.page';

const pages = {
  MissionDetailPageComponent,
  MissionFormPageComponent,
  MissionResultsPageComponent,
  MissionTodoPageComponent,
};

for (const [name, page] of Object.entries(pages)) UtilsService.registerComponent(name, page);
