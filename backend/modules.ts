/** The parts of the backend, in the order in which they start. */
import type { BackendModule } from './backend';
import { recordingsModule } from './calls/recordings.module';
import { campaignsModule } from './campaigns/campaigns.module';
import { importsModule } from './imports/imports.module';
import { incentivesModule } from './incentives/incentives.module';
import { commerceModule } from './commerce/commerce.module';
import { exportsModule } from './exports/exports.module';
import { learningFiguresModule } from './learning/figures.module';
import { learningModule } from './learning/learning.module';
import { recommendationsModule } from './learning/recommendations.module';
import { documentsModule } from './media/documents.module';
import { mediaModule } from './media/media.module';
import { heirsModule } from './missions/heirs.module';
import { liveModule } from './live/live.module';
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
import { packagesModule } from './packages/packages.module';
import { algorithmsModule } from './procedures/algorithms.module';
import { commentsModule } from './procedures/comments.module';
import { companyLogsModule } from './procedures/company-logs.module';
import { computedFieldsModule } from './procedures/computed-fields.module';
import { foldersModule } from './procedures/folders.module';
import { jobsModule } from './procedures/jobs.module';
import { newsModule } from './procedures/news.module';
import { questionsModule } from './procedures/questions.module';
import { shelfModule } from './procedures/shelf.module';
import { storesModule } from './procedures/stores.module';
import { tagsModule } from './procedures/tags.module';
import { versionsModule } from './procedures/versions.module';
import { waitlistModule } from './waitlist/waitlist.module';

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
  foldersModule,
  newsModule,
  questionsModule,
  shelfModule,
  storesModule,
  campaignsModule,
  heirsModule,
  incentivesModule,
  learningModule,
  learningFiguresModule,
  recommendationsModule,
  waitlistModule,
  commerceModule,
];
