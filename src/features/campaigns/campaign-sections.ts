/** The parts in which a campaign is set up: their present settings, and whether something is missing. */
import { roleName } from '@helpers/role-name';
import { type DateInput, formatDate } from '@helpers/dates';
import { type RecurrenceValue, nextRecurrenceDate } from '@helpers/recurrence';
import { writtenName } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { traitsOf } from '@models/form-definition/campaign-types';
import type { MissionDescription } from '@models/mission-description.model';

/**
 * Summarises a campaign's settings as cards for an editor. `mainSectionsOf` builds the parts that
 * can be incomplete, each with a validity flag, and `furtherSectionsOf` the optional ones without
 * it. Both only read the campaign and compose their descriptions from helpers: `whoBegins`
 * supplies the people for the audience and people cards, and `datesOf` the schedule text.
 * `nextTimeOf` is exported too, so the next date can be had without a card.
 */
export type CampaignSection = 'audience' | 'people' | 'report' | 'schedule' | 'settings' | 'content';

/**
 * `title` holds a text key that still has to be translated, whereas `description` is finished text
 * in the user's language.
 */
export interface SectionCard {
  name: CampaignSection;
  icon: string;
  title: string;
  /** How many things the part contains, such as questions or stores. */
  count?: number;
  description: string;
  isValid: boolean;
}

/**
 * A `recurrence` of null is treated like a missing one: a recurring campaign is then invalid and
 * has no next date.
 */
export type EditedCampaign = MissionDescription & {
  recurrence?: RecurrenceValue | null;
  disableLocationNotificationemail?: boolean;
};

/**
 * The cards depend on the type: the audience card needs a type with stores, and the schedule card
 * is left out for types that start as 'activated'. The content card is always last. A missing type
 * is treated as 'mission'.
 */
export function mainSectionsOf(campaign: EditedCampaign): SectionCard[] {
  const { type = 'mission', storesQuery, slides, todo, recurrenceType, recurrence } = campaign;
  const { hasStores, start } = traitsOf({ type });
  const stores = storesQuery?.total ?? 0;
  const questions =
    type === 'todo'
      ? ((todo?.['values'] as unknown[] | undefined) ?? []).length
      : (slides ?? []).flatMap(({ items }) => items).length;
  const contents = type === 'todo' ? 'TASKS' : 'CAMPAIGNCONTENTHINT';
  return [
    ...(hasStores
      ? [
          {
            name: 'audience' as const,
            icon: 'store',
            title: 'CAMPAIGNEDITORAUDIENCE',
            count: stores,
            isValid: stores > 0,
            description: stores > 0 ? peopleOf(campaign) : translateKey('CAMPAIGNISMISSINGLOCATIONS'),
          },
        ]
      : []),
    // Campaigns that people begin by themselves have no dates.
    ...(start === 'activated'
      ? []
      : [
          {
            name: 'schedule' as const,
            icon: 'calendar',
            title: 'CAMPAIGNEDITORSCHEDULE',
            description: datesOf(campaign),
            isValid: recurrenceType !== 'recurring' || Boolean(recurrence),
          },
        ]),
    {
      name: 'content' as const,
      icon: 'form',
      title: 'CAMPAIGNEDITORCONTENT',
      count: questions,
      isValid: questions > 0,
      description: translateKey(questions > 0 ? contents : 'CAMPAIGNWITHOUTCONTENT'),
    },
  ];
}

export type FurtherCard = Pick<SectionCard, 'name' | 'icon' | 'title' | 'description'>;

/** Settings that are rarely changed, and of which none is required. */
export function furtherSectionsOf(campaign: EditedCampaign): FurtherCard[] {
  const {
    type = 'mission',
    distanceMin,
    skipValidation,
    hasWorkflow,
    audit,
    disableLocationNotificationemail,
    language,
    tags,
    serviceGroups,
  } = campaign;
  // Accepts conditions as well as keys: false and undefined are dropped before joining, so no
  // stray separator remains. With only the second of two keys set, the result is just that one
  // text.
  const say = (...keys: (string | false | undefined)[]): string =>
    keys.flatMap((key) => (key ? translateKey(key) : [])).join(' · ');
  // A single language such as 'fr' becomes the key 'FR'; no language and 'all' mean the same.
  const languages = !language || language === 'all' ? 'ALLLANGUAGES' : language.toUpperCase();
  return [
    {
      name: 'people',
      icon: 'users',
      title: 'CAMPAIGNEDITORPEOPLE',
      description: [
        whoBegins(campaign),
        serviceGroups?.length && translateKey('GROUPSANSWER', { smart_count: serviceGroups.length }),
        say(
          Boolean(distanceMin) && 'NEARSTORE',
          // Whoever completes the last step judges the mission with it.
          !hasWorkflow && traitsOf({ type }).hasResults && (skipValidation ? 'NOBODYJUDGES' : 'MANAGERJUDGES'),
        ),
      ]
        .filter(Boolean)
        .join(' · '),
    },
    {
      name: 'report',
      icon: 'document',
      title: 'CAMPAIGNEDITORREPORT',
      description: say(audit ? 'GROUPSWITHCOUNTS' : 'ASINTHEFORM', !disableLocationNotificationemail && 'SENTTOSTORE'),
    },
    {
      name: 'settings',
      icon: 'edit',
      title: 'CAMPAIGNSETTINGS',
      description: [translateKey(languages), tags?.length ? tags.join(', ') : translateKey('WITHOUTTAGS')].join(' · '),
    },
  ];
}

/** Who does the missions, and whether there is one for each aisle or person. */
const peopleOf = (campaign: EditedCampaign): string =>
  [
    whoBegins(campaign),
    ...(campaign.publishOnAisles ? [translateKey('PUBLISHONAISLES')] : []),
    ...(campaign.publishOnUsers ? [translateKey('PUBLISHONUSERS')] : []),
  ].join(' · ');

/** In a campaign with steps, the people of the first one begin. */
function whoBegins({ roles, hasWorkflow, workflow }: EditedCampaign): string {
  // Stays undefined when the workflow is off or has no steps; the campaign's own roles are used
  // then.
  const step = hasWorkflow ? workflow?.steps?.[0] : undefined;
  const groups = step?.assignedToGroups?.length;
  const named = [
    ...(step?.assignedToUsers ?? []).map(writtenName),
    ...(groups ? [translateKey('GROUPSANSWER', { smart_count: groups })] : []),
  ];
  // Named users and groups take precedence over roles. A step with two users and 3 groups gives
  // both names and one text with the count 3, and its roles are not mentioned. If a step names
  // nobody, its own roles count, not those of the campaign. An empty result means everybody.
  return (named.length ? named : ((step ?? { roles }).roles ?? []).map(roleName)).join(', ') || translateKey('EVERYBODYTHERE');
}

/** Whether the campaign, if it comes again, does so by itself. */
const isRunning = ({ active, recurring, archived }: Partial<EditedCampaign>): boolean =>
  Boolean(active && recurring && !archived);

/** When the campaign goes out again by itself. */
export const nextTimeOf = (campaign: Partial<EditedCampaign>): Date | undefined =>
  campaign.recurrenceType === 'recurring' && campaign.recurrence && isRunning(campaign)
    ? nextRecurrenceDate(campaign.recurrence)
    : undefined;

/** When the campaign begins and ends, or when it takes place next. */
function datesOf(campaign: EditedCampaign): string {
  const { recurrenceType = 'oneoff', recurrence, validFrom, duedate } = campaign;
  // Holds the recurrence itself rather than true, and is falsy for a recurring campaign whose
  // recurrence is not set up yet.
  const comesAgain = recurrenceType === 'recurring' && recurrence;
  const due = recurrenceType === 'oneoff' && duedate;
  // For a recurrence that is set up, the start comes from its schedule and `validFrom` is ignored.
  // A due date is listed only for one-off campaigns.
  const dates: [key: string, date?: DateInput | false | null][] = [
    ['VALIDFROM', comesAgain ? recurrence.schedule?.start?.date : validFrom],
    ['NEXTTIME', nextTimeOf(campaign)],
    ['DUEDATE', due],
  ];
  // Dates that are missing or were ruled out above are skipped together with their label, so a
  // one-off campaign with just a due date shows its kind and that date.
  const known = dates.flatMap(([key, date]) => (date ? [`${translateKey(key)} ${formatDate(date, 'L')}`] : []));
  const reason = campaign.recurrenceStopped ? 'RECURRENCESTOPPED' : 'RECURRENCENOTACTIVE';
  // Added only where `nextTimeOf` gives nothing because the campaign is not running, so a next
  // date and a reason for standing still never appear together.
  const state = comesAgain && !isRunning(campaign) ? [translateKey(reason)] : [];
  return [translateKey(recurrenceType.toUpperCase()), ...known, ...state].join(' · ');
}
