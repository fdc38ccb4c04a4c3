/** The parts of the backend, in the order in which they start. */
import type { BackendModule } from './backend';
import { storesModule } from './analytics/stores.module';
import { recordingsModule } from './calls/recordings.module';
import { campaignsModule } from './campaigns/campaigns.module';
import { commerceModule } from './commerce/commerce.module';
import { exportsModule } from './exports/exports.module';
import { importsModule } from './imports/imports.module';
import { incentivesModule } from './incentives/incentives.module';
import { learningFiguresModule } from './learning/figures.module';
import { learningModule } from './learning/learning.module';
import { recommendationsModule } from './learning/recommendations.module';
import { liveModule } from './live/live.module';
import { documentsModule } from './media/documents.module';
import { mediaModule } from './media/media.module';
import { heirsModule } from './missions/heirs.module';
import { todoEndsModule } from './missions/todo-ends.module';
import { newsModule } from './news/news.module';
import { mailModule } from './outbox/mail.module';
import { notificationsModule } from './outbox/notifications.module';
import { outboxModule } from './outbox/outbox.module';
import { reportsModule } from './outbox/reports.module';
import { arTargetsModule } from './outside/ar-targets.module';
import { businessViewsModule } from './outside/business-views.module';
import { linksModule } from './outside/links.module';
import { outsideModule } from './outside/outside.module';
import { pdfModule } from './outside/pdf.module';
import { semanticLayerModule } from './outside/semantic-layer.module';
import { versionsModule } from './outside/versions.module';
import { packagesModule } from './packages/packages.module';
import { algorithmsModule } from './recognition/algorithms.module';
import { computedFieldsModule } from './records/computed-fields.module';
import { tagsModule } from './records/tags.module';
import { readersModule } from './rights/readers.module';
import { commentsModule } from './upkeep/comments.module';
import { companyLogsModule } from './upkeep/company-logs.module';
import { datasetsModule } from './upkeep/datasets.module';
import { diskModule } from './upkeep/disk.module';
import { foldersModule } from './upkeep/folders.module';
import { groupsModule } from './upkeep/groups.module';
import { questionsModule } from './upkeep/questions.module';
import { sharingModule } from './upkeep/sharing.module';
import { shelfModule } from './upkeep/shelf.module';
import { storeFiguresModule } from './upkeep/store-figures.module';
import { waitlistModule } from './waitlist/waitlist.module';
import { jobsModule } from './jobs.module';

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
  heirsModule,
  todoEndsModule,
  incentivesModule,
  learningModule,
  learningFiguresModule,
  recommendationsModule,
  waitlistModule,
  commerceModule,
];
