/** Every feature behind the login, one a line. */
import { analyticsFeature } from './features/analytics/analytics.feature';
import { arFeature } from './features/ar/ar.feature';
import { activityFeature } from '@features/activity/activity.feature';
import { adminFeature } from '@features/admin/admin.feature';
import { aislesFeature } from '@features/aisles/aisles.feature';
import { boardsFeature } from '@features/boards/boards.feature';
import { calendarFeature } from '@features/calendar/calendar.feature';
import { campaignsFeature } from '@features/campaigns/campaigns.feature';
import { chatFeature } from '@features/chat/chat.feature';
import { customAppsFeature } from '@features/custom-apps/custom-apps.feature';
import { datasetsFeature } from '@features/datasets/datasets.feature';
import { learningFeature } from '@features/learning/learning.feature';
import { developmentFeature } from '@features/development/development.feature';
import { documentsFeature } from '@features/documents/documents.feature';
import { feedsFeature } from '@features/feeds/feeds.feature';
import { formCreatorFeature } from '@features/form-creator/form-creator.feature';
import { homeFeature } from '@features/home/home.feature';
import { incentivesFeature } from '@features/incentives/incentives.feature';
import { inventoryFeature } from '@features/inventory/inventory.feature';
import { missionPlanning } from '@features/missions/planning.feature';
import { missionsFeature } from '@features/missions/missions.feature';
import { photosFeature } from '@features/photos/photos.feature';
import { processesFeature } from '@features/processes/processes.feature';
import { questionsFeature } from '@features/questions/questions.feature';
import { queueFeature } from '@features/queue/queue.feature';
import { searchFeature } from '@features/search/search.feature';
import { shoppingFeature } from '@features/shopping/shopping.feature';
import { storeWidgets } from '@features/stores/home/store-widgets';
import { storeRecordsFeature } from '@features/store-records/store-records.feature';
import { storesFeature } from '@features/stores/stores.feature';
import { tasksFeature } from '@features/tasks/tasks.feature';
import '@core/session/permissions';
import { accountFeature } from '@shell/account/account.feature';
import { commentsFeature } from '@shell/comments/comments.feature';
import { formsFeature } from '@shell/forms/forms.feature';
import { frameFeature } from '@shell/frame/frame.feature';
import { gridFeature } from '@shell/lists/grid.feature';
import { importFeature } from '@shell/dialogs/import.feature';
import { mediaFeature } from '@shell/media/media.feature';
import { scanFeature } from '@shell/scan/scan.feature';
import type { Feature } from '@shell/utils/feature';
import { notFoundFeature } from '@shell/walkthrough/not-found.feature';

export const features: readonly Feature[] = [
  accountFeature,
  activityFeature,
  adminFeature,
  aislesFeature,
  analyticsFeature,
  arFeature,
  boardsFeature,
  calendarFeature,
  campaignsFeature,
  chatFeature,
  commentsFeature,
  customAppsFeature,
  datasetsFeature,
  developmentFeature,
  documentsFeature,
  feedsFeature,
  formCreatorFeature,
  formsFeature,
  frameFeature,
  gridFeature,
  homeFeature,
  importFeature,
  incentivesFeature,
  inventoryFeature,
  learningFeature,
  mediaFeature,
  missionPlanning,
  missionsFeature,
  { homeWidgets: storeWidgets },
  notFoundFeature,
  scanFeature,
  photosFeature,
  processesFeature,
  questionsFeature,
  queueFeature,
  searchFeature,
  shoppingFeature,
  storeRecordsFeature,
  storesFeature,
  tasksFeature,
];
