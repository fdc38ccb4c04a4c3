/** Links with which people without an account open one record, such as a mission or the queue of a store. */
import type { ConfigService } from '@core/services/config.service';
import type { CoreConfigService } from '@core/services/core-config.service';

export interface ExternalUrlOptions {
  /** "pdf", "mission", "waitlist", "storelocator" … */
  mode: string;
  token?: string;
  entityId?: string;
  tenantRef?: string;
  /** The size of the paper, such as "a4". */
  size?: string;
  language?: string;
  editable?: boolean;
  noDetail?: boolean;
  external: boolean;
}

/** The address to which the parameters of a public link are added; with `forExport` the one that the PDF export opens. */
export function viewerAddress(coreConfig: CoreConfigService, webDomain: string, forExport: boolean): string {
  const slug = coreConfig.getAppSlug();
  const isReview = coreConfig.isReviewPlatform();
  let address = `${clientAddress(coreConfig, webDomain)}/#/missionviewer?`;
  if (isReview && slug !== 'app') address += `variant=${slug}&`;
  return forExport ? address.replace('-mobile', isReview ? '-web' : '') : address;
}

function clientAddress(coreConfig: CoreConfigService, webDomain: string): string {
  // The app's own pages lie on the device, where no link leads.
  if (!coreConfig.isLocalhost()) return `${coreConfig.getProtocol()}//${location.host}`;
  const layout = coreConfig.isWeb() ? '' : '-mobile';
  return `https://${coreConfig.getAppSlug()}${layout}${coreConfig.isDevPlatform() ? '-dev' : ''}.${webDomain}`;
}

export function viewerQuery(config: ConfigService, options: ExternalUrlOptions): string {
  const { mode, token, entityId, tenantRef, size, language, editable, noDetail, external } = options;
  const env = config.serverId === 'custom' ? config.serverUrl.replace(/^https:\/\//, '').replace(/\/$/, '') : config.serverId;
  const given = { mode, env, token, id: entityId, tenantRef, size, language };
  const flags = { editable: editable || undefined, noDetail: noDetail || undefined, external };
  return Object.entries({ ...given, ...flags })
    .filter(([, value]) => value !== undefined && value !== null && value !== '')
    .map(([name, value]) => `${name}=${encodeURIComponent(value as string | boolean)}`)
    .join('&');
}
