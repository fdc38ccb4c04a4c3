/** What cards show of missions and of the forms behind them. */
import { html, nothing } from 'lit';
import { readSession } from '@helpers/host-bridge';
import { compactList } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import '../../widgets/zux-avatar';
import type { CardEntry, CardText, CardUser } from '../card-entry';
import { type CampaignState, getCampaignTags } from '../tags/campaign-tags';
import {
  type MissionState,
  getMissionStatusTags,
  getMissionUniqueKey,
  getScoreWords,
  getWorkflowProgress,
} from '../tags/mission-tags';
import { type StoredPicture, iconOf, pictureOf, textOf } from './record-parts';

/**
 * The `icon` can hold either an icon's name or a picture, and `formEntry` reads it both ways.
 */
interface Form extends CampaignState {
  title?: string | null;
  text?: string | null;
  processIcon?: string | null;
  icon?: StoredPicture;
  color?: string | null;
  /** `completionRate` goes from 0 to 1. */
  campaignStats?: { completionRate?: number | null } | null;
  workflow?: { steps?: { _id?: string }[] | null } | null;
}

export interface MissionRecord extends MissionState {
  title?: string | null;
  description?: (Form & MissionState['description']) | null;
  address?: string | null;
  locationRef?: string | null;
  location?: { title?: string | null; address?: string | null; imageData?: string | null } | null;
  aisle?: { title?: string | null } | null;
  /** The answers that the mission's card shows. */
  uiFields?: CardEntry['uiFields'];
  owner?: CardUser | null;
  user?: CardUser | null;
}

/** A record of answers has its mission and the mission's form in two fields. */
type MissionItem = MissionRecord & { mission?: MissionRecord | null; missiondescription?: MissionRecord['description'] };

/**
 * For answers the mission is copied and its description is replaced by the form stored beside it,
 * even if that is undefined. A null mission spreads to nothing, so the result then has just a
 * description. For other types the item itself comes back, not a copy.
 */
export const missionOf = (item: MissionItem, entityType: string | undefined): MissionRecord =>
  entityType === 'missiondatas' ? { ...item.mission, description: item.missiondescription } : item;

/**
 * The icon and the colour come from the form behind the mission. A mission without a form, or with
 * a form that lacks them, gets 'mission' and 'app-color'.
 */
export function missionEntry(mission: MissionRecord): CardEntry {
  const { description, owner, progress } = mission;
  // Needed twice: as the tags of the card, and to find the first tag with a `progressClass`, which
  // the progress then takes over. Without such a tag the class stays undefined.
  const tagElements = getMissionStatusTags(mission, true);
  const scores = getScoreWords(mission);
  return {
    // Visits have no title of their own.
    heading: textOf(mission.title) || (mission.type === 'visit' ? translateKey('VISIT', { smart_count: 1 }) : ''),
    place: getMissionAddress(mission),
    subheadings: [
      scores &&
        html`
          <span class="figures">${scores}</span>
        `,
    ],
    icon: iconOf(description?.processIcon) ?? 'mission',
    avatarColor: description?.color || 'app-color',
    avatarFrame: 'square',
    usersInline: [owner],
    tagElements,
    ...(mission.uiFields && { uiFields: mission.uiFields, uiFieldsSuffix: '.value' }),
    progress: progress?.value,
    progressClass: tagElements.find(({ progressClass }) => progressClass)?.progressClass,
  };
}

/**
 * `form.icon` is tried as an icon name and as a picture. A text cannot be both: `iconOf` accepts
 * just letters, digits, '_' and '-', while the addresses that `pictureOf` accepts contain ':' or
 * '/'. So 'zu-shop' gives the icon 'shop' and no picture. The rate becomes a rounded percentage,
 * 0.256 giving 26, and is left out while the form is not active.
 */
export const formEntry = (form: Form): CardEntry => ({
  heading: textOf(form.title),
  subheadings: [textOf(form.text) || undefined],
  icon: iconOf(form.processIcon) ?? iconOf(form.icon) ?? 'campaign',
  imgSrc: pictureOf(form.icon),
  avatarColor: form.color || 'app-color',
  avatarFrame: 'square',
  tagElements: getCampaignTags(form),
  progress: form.active ? shareOf(form.campaignStats?.completionRate) : undefined,
});

/** A poll that is for everybody has none. */
const shareOf = (rate?: number | null): number | undefined => (typeof rate === 'number' ? Math.round(100 * rate) : undefined);

/** `color` is used for forms that have none of their own. */
export function colorRowEntry(item: MissionItem & Form, entityType: string, color: string, isHorizontal: boolean): CardEntry {
  // The fields of a form lie on the item itself. Rows of missions, further down, take the colour
  // of their form and do not use the `color` argument.
  if (entityType === 'missiondescriptions') {
    return {
      subHeading: textOf(item.title),
      iconTopLeft: iconOf(item.processIcon),
      iconTopRight: 'circle-plus',
      color: item.color || color,
      subHeadingDescription: isHorizontal ? undefined : textOf(item.text) || undefined,
    };
  }
  // Other types give an empty entry rather than an error.
  if (entityType !== 'missions' && entityType !== 'missiondatas') return {};
  // From here on both kinds of record have the same shape: for answers, the title and the address
  // come from `item.mission` and the icon from `item.missiondescription`.
  const mission = missionOf(item, entityType);
  return {
    heading: textOf(mission.title),
    subHeadingDescription: getMissionAddress(mission) ?? '',
    tagElements: getMissionStatusTags(mission, true),
    iconTopLeft: iconOf(mission.description?.processIcon),
    color: mission.description?.color ?? undefined,
    progress: mission.hasWorkflow ? getWorkflowProgress(mission).value : undefined,
  };
}

/**
 * The user is read from the item and not from the converted mission, so a card of answers shows
 * the user of the answers. The mission's owner stands in if there is none.
 */
export function kanbanEntry(item: MissionItem, entityType: string): CardEntry {
  if (entityType !== 'missions' && entityType !== 'missiondatas') return {};
  const mission = missionOf(item, entityType);
  return { title: textOf(mission.title), user: item.user ?? mission.owner, reference: getMissionUniqueKey(mission) };
}

interface Session {
  isExternal?: boolean;
  user?: { locationRef?: string | null } | null;
}

/** The place of a mission, as far as the user needs it: in his own store, only the aisle. */
export function getMissionAddress(mission: MissionRecord): CardText | undefined {
  const { location, locationRef } = mission;
  // Without a session the reader counts as neither external nor at home in a store, so the full
  // address is shown.
  const { isExternal, user } = readSession<Session>() ?? {};
  // The Boolean check matters: a mission without a store and a user without one would otherwise
  // compare as equal and pass for the same store.
  const isOwnStore = Boolean(locationRef) && locationRef === user?.locationRef;
  const aisle = mission.aisle?.title;
  if (isOwnStore && !aisle) return undefined;
  const isNamed = !isOwnStore && !isExternal;
  // The mission's own address wins over the one built from its store. A store 'Paris' at 'Main
  // Street 1' gives 'Paris - Main Street 1'. For external users and in the user's own store it
  // stays empty, which leaves the aisle.
  const address = isNamed ? mission.address || compactList([location?.title, location?.address]).join(' - ') : '';
  // Rows often differ only in their store, so its name is bold.
  const store = location?.title && address.startsWith(location.title) ? location.title : '';
  const picture = isExternal ? undefined : location?.imageData;
  // Plain text is enough where there is neither a name to print bold nor a picture.
  if (!store && !picture) return compactList([aisle, address]).join(' - ') || undefined;
  // The address is cut in two around the bold name. With the aisle 'Dairy' and 'Paris - Main
  // Street 1', the first part is 'Dairy - ', then comes 'Paris' in bold, then ' - Main Street 1'.
  // The single space in the first list stands for the address, so that the separator appears only
  // if an address follows.
  return html`
    ${
      picture
        ? html`
            <zux-avatar class="inline" size="extra-small" .imgSrc=${picture}></zux-avatar>
          `
        : nothing
    }
    ${compactList([aisle, address && ' ']).join(' - ')}
    <b>${store}</b>
    ${address.slice(store.length)}
  `;
}
