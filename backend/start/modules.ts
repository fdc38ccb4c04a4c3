/** The parts of the backend, in the order in which they start. */
import type { BackendModule } from '../backend';
import { storesModule } from '../features/stores/stores.module';
import { recordingsModule } from '../features/calls/recordings.module';
import { campaignsModule } from '../features/campaigns/campaigns.module';
import { languagesModule } from '../features/campaigns/languages.module';
import { commerceModule } from '../features/commerce/commerce.module';
import { exportsModule } from '../features/exports/exports.module';
import { importsModule } from '../features/imports/imports.module';
import { incentivesModule } from '../features/incentives/incentives.module';
import { learningFiguresModule } from '../features/learning/figures.module';
import { learningModule } from '../features/learning/learning.module';
import { recommendationsModule } from '../features/learning/recommendations.module';
import { liveModule } from '../features/live/live.module';
import { documentsModule } from '../media/documents.module';
import { mediaModule } from '../media/media.module';
import { closedStoresModule } from '../features/missions/closed-stores.module';
import { heirsModule } from '../features/missions/heirs.module';
import { openMissionsModule } from '../features/missions/open-missions.module';
import { todoEndsModule } from '../features/missions/todo-ends.module';
import { newsModule } from '../features/news/news.module';
import { photosModule } from '../features/photos/photos.module';
import { mailModule } from '../outbox/mail.module';
import { notificationsModule } from '../outbox/notifications.module';
import { outboxModule } from '../outbox/outbox.module';
import { recordNoticesModule } from '../outbox/record-notices.module';
import { reportsModule } from '../outbox/reports.module';
import { arTargetsModule } from '../features/outside/ar-targets.module';
import { businessViewsModule } from '../features/outside/business-views.module';
import { linksModule } from '../features/outside/links.module';
import { outsideModule } from '../features/outside/outside.module';
import { pdfModule } from '../features/outside/pdf.module';
import { semanticLayerModule } from '../features/outside/semantic-layer.module';
import { versionsModule } from '../features/outside/versions.module';
import { packagesModule } from '../features/packages/packages.module';
import { algorithmsModule } from '../features/recognition/algorithms.module';
import { censusModule } from '../records/census.module';
import { computedFieldsModule } from '../records/computed-fields.module';
import { copiesModule } from '../records/copies.module';
import { tagsModule } from '../records/tags.module';
import { readersModule } from '../rights/readers.module';
import { commentsModule } from '../features/upkeep/comments.module';
import { companyLogsModule } from '../features/upkeep/company-logs.module';
import { datasetsModule } from '../features/upkeep/datasets.module';
import { diskModule } from '../features/upkeep/disk.module';
import { foldersModule } from '../features/upkeep/folders.module';
import { groupsModule } from '../features/upkeep/groups.module';
import { questionsModule } from '../features/upkeep/questions.module';
import { sharingModule } from '../features/upkeep/sharing.module';
import { shelfModule } from '../features/upkeep/shelf.module';
import { storeFiguresModule } from '../features/stores/store-figures.module';
import { waitlistModule } from '../features/waitlist/waitlist.module';
import { jobsModule } from '../features/jobs/jobs.module';

/**
 * The order of this list counts, not that of the imports above: storesModule is imported first but
 * stands behind storeFiguresModule here. A new module needs both an import and an entry, since
 * importing it does not put it into the list. Each imported module stands here exactly once; a
 * second entry would hand the same module over twice. Moving an entry changes which modules come
 * before it, so a module that builds on what another one sets up at its start belongs behind that
 * one. For example, outboxModule comes before reportsModule, notificationsModule and mailModule.
 */
export const modules: BackendModule[] = [
  mediaModule,
  documentsModule,
  recordingsModule,
  liveModule,
  outboxModule,
  reportsModule,
  jobsModule,
  exportsModule,
  importsModule,
  packagesModule,
  notificationsModule,
  recordNoticesModule,
  mailModule,
  outsideModule,
  linksModule,
  arTargetsModule,
  businessViewsModule,
  pdfModule,
  semanticLayerModule,
  tagsModule,
  versionsModule,
  algorithmsModule,
  commentsModule,
  companyLogsModule,
  censusModule,
  copiesModule,
  computedFieldsModule,
  datasetsModule,
  diskModule,
  foldersModule,
  groupsModule,
  readersModule,
  newsModule,
  questionsModule,
  sharingModule,
  shelfModule,
  storeFiguresModule,
  storesModule,
  campaignsModule,
  languagesModule,
  closedStoresModule,
  heirsModule,
  openMissionsModule,
  photosModule,
  todoEndsModule,
  incentivesModule,
  learningModule,
  learningFiguresModule,
  recommendationsModule,
  waitlistModule,
  commerceModule,
];
