/** Lists of texts from which people choose: why a mission is sent back, what a visit is for, what a photo shows. */
import type { Seed } from '../backend';
import { organisationOf } from './organisation';

type Flag = 'isReject' | 'isVisitType' | 'isPhotoAnnotation' | 'isCalendarEventType';

// prettier-ignore
const CHOICES: [flag: Flag | null, key: string, english: string, french?: string][] = [
  ['isReject', 'REJECTBLURRED', 'The photos are blurred', 'Les photos sont floues'],
  ['isReject', 'REJECTINCOMPLETE', 'Part of the shelf is missing', 'Une partie du rayon manque'],
  ['isReject', 'REJECTWRONGSTORE', 'This is another store', 'C’est un autre magasin'],
  ['isReject', 'REJECTLATE', 'It came too late', 'C’est arrivé trop tard'],
  ['isReject', 'REJECTNOTDONE', 'The work is not finished', 'Le travail n’est pas terminé'],
  ['isReject', 'REJECTPRICES', 'The prices are wrong', 'Les prix sont faux'],
  ['isVisitType', 'VISITREGULAR', 'Regular visit', 'Visite régulière'],
  ['isVisitType', 'VISITOPENING', 'Opening of the store', 'Ouverture du magasin'],
  ['isVisitType', 'VISITAUDIT', 'Inspection', 'Inspection'],
  ['isVisitType', 'VISITCOMPLAINT', 'After a complaint', 'Après une réclamation'],
  // Left without a French text, so that "Translate into every language" has something to do.
  ['isVisitType', 'VISITTRAINING', 'Training of the team'],
  ['isPhotoAnnotation', 'PHOTOGAP', 'Empty place', 'Emplacement vide'],
  ['isPhotoAnnotation', 'PHOTOPRICE', 'The price is missing', 'Prix manquant'],
  ['isCalendarEventType', 'EVENTDELIVERY', 'Delivery', 'Livraison'],
  ['isCalendarEventType', 'EVENTMEETING', 'Team meeting', 'Réunion d’équipe'],
  // Names of what the analysis of photos counts.
  [null, 'FACINGS', 'Facings', 'Facings'],
  [null, 'GAPS', 'Gaps', 'Emplacements vides'],
  [null, 'SHELFFULL', 'The shelf is full', 'Le rayon est plein'],
];

export const seed: Seed = (context) => {
  const { companyGroupId } = organisationOf(context);
  return {
    translations: CHOICES.map(([flag, key, value, french]) => ({
      _id: context.id('choice', key),
      key,
      value,
      language: 'en',
      en: value,
      ...(french && { fr: french }),
      ...(flag && { [flag]: true }),
      group: [companyGroupId],
      _acl: { groups: { r: [companyGroupId], w: [] }, creator: null },
    })),
  };
};
