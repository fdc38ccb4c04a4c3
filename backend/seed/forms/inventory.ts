/** A form in French: four pages of ten questions, with conditions, restrictions to some stores and people, and two scores. */
import type { SeedContext } from '../../backend';
import { organisationOf } from '../organisation';
import type { CampaignPlan } from './campaign-plan';
import { when, type FieldPlan } from './form-fields';
import { scoringOf } from './scored';

type Named = FieldPlan & { name: string };
type Row = [name: string, type: string, title: string, settings?: Partial<FieldPlan>];

/**
 * The order counts twice: answerTo favours the first value, and POINTS belongs to the values by
 * position, so 'Oui' earns 10, 'En partie' 5 and 'Non' 0. Change both lists together.
 */
const YES_NO = ['Oui', 'En partie', 'Non'];
const POINTS = [10, 5, 0];

/**
 * Settings are spread last and win over the defaults. Only the selectbuttons rows get the three
 * values and become required by themselves; other types must bring their own.
 */
const build = (rows: Row[]): Named[] =>
  rows.map(([name, type, title, settings]) => ({
    name: `inventaire_${name}`,
    title,
    type,
    ...(type === 'selectbuttons' && { values: YES_NO, required: true }),
    ...settings,
  }));

/**
 * The conditions in inventory() pick questions by position: 0, 3 and 5 of this list. A row put in
 * before them would tie a condition to the wrong question.
 */
const before = build([
  ['equipe', 'selectbuttons', 'L’équipe est-elle au complet ?'],
  ['absents', 'number', 'Combien de personnes manquent ?', { min: 0, max: 20, likely: [1, 3] }],
  ['scanners', 'selectbuttons', 'Les scanners sont-ils chargés ?'],
  ['reserve', 'selectbuttons', 'La réserve est-elle rangée ?'],
  ['allee', 'selectmulti', 'Quelles allées restent à ranger ?', { values: ['Allée 1', 'Allée 2', 'Allée 3', 'Réserve'] }],
  ['plan', 'selectbuttons', 'Chacun connaît-il sa zone ?'],
  ['debut', 'time', 'À quelle heure commencez-vous ?'],
  ['clients', 'toggle', 'Le magasin reste-t-il ouvert pendant le comptage ?'],
  ['affiche', 'toggle', 'Les clients sont-ils prévenus par une affiche ?'],
  ['remarque', 'textarea', 'Que faut-il savoir avant de commencer ?'],
]);
/**
 * Position 4, about the fresh goods, decides whether the temperature of the cold room is asked.
 */
const counting = build([
  ['zones', 'number', 'Nombre de zones comptées', { min: 0, max: 60, likely: [12, 40], required: true }],
  ['double', 'selectbuttons', 'Les zones chères ont-elles été comptées deux fois ?'],
  ['ecart', 'number', 'Articles en écart', { min: 0, max: 500, likely: [0, 40], required: true }],
  ['cause', 'selectmulti', 'D’où viennent les écarts ?', { values: ['Étiquettes', 'Casse', 'Vol', 'Livraison', 'Inconnue'] }],
  ['frais', 'selectbuttons', 'Les produits frais sont-ils comptés à part ?'],
  ['temperature', 'number', 'Température de la chambre froide (°C)', { min: -30, max: 15, likely: [1, 5] }],
  ['perimes', 'number', 'Produits périmés retirés', { min: 0, max: 300, likely: [0, 12] }],
  ['photo', 'multiphotos', 'Photos des zones comptées', { multiple: true, allowLibrary: true, maxPhotos: 5, shows: 'shelf' }],
  ['duree', 'numberpicker', 'Durée du comptage en heures', { min: 1, max: 12 }],
  ['aide', 'textarea', 'Qu’est-ce qui vous a ralentis ?'],
]);
/**
 * Position 1, whether the tills are right, decides whether the difference in euros is asked.
 */
const tills = build([
  ['caisses', 'number', 'Nombre de caisses comptées', { min: 1, max: 20, likely: [2, 6], required: true }],
  ['juste', 'selectbuttons', 'Les caisses sont-elles justes ?'],
  ['montant', 'number', 'Écart total en euros', { min: -500, max: 500, likely: [-20, 20] }],
  ['temoin', 'user', 'Qui a compté avec vous ?', { entityType: 'user', collectionName: 'user' }],
  ['coffre', 'selectbuttons', 'Le coffre est-il fermé ?'],
  ['cheques', 'number', 'Chèques cadeaux en stock', { min: 0, max: 400, likely: [10, 80] }],
  ['dimanche', 'number', 'Recette du dernier dimanche', { min: 0, likely: [800, 4200] }],
  ['monnaie', 'toggle', 'Faut-il commander de la monnaie ?'],
  ['rouleaux', 'numberpicker', 'Rouleaux à commander', { min: 1, max: 30 }],
  ['note', 'textarea', 'Remarques sur les caisses'],
]);
/**
 * Position 0 decides whether 'reste' is shown. That question is required, but it appears only when
 * the store is not quite ready for tomorrow.
 */
const after = build([
  ['propre', 'selectbuttons', 'Le magasin est-il prêt pour demain ?'],
  ['reste', 'textarea', 'Que reste-t-il à faire ?', { required: true }],
  ['ambiance', 'starrating', 'Comment s’est passée la soirée ?', { max: 5 }],
  ['repas', 'toggle', 'Le repas est-il arrivé à l’heure ?'],
  ['fin', 'time', 'À quelle heure avez-vous fini ?'],
  ['merci', 'textarea', 'Qui voulez-vous remercier ?'],
  ['prochaine', 'date', 'Quand serait le meilleur jour l’an prochain ?'],
  ['cout', 'number', 'Coût de la soirée en euros', { min: 0, max: 5000, likely: [150, 900] }],
  ['conseil', 'textarea', 'Un conseil pour les autres magasins ?'],
  ['signature', 'signature', 'Signature du responsable'],
]);

/** A restriction: the title under which the form creator lists it, and the people whom it lets through. */
const restriction = (number: number, title: string, rest: { type: 'tags' | 'groups'; tags?: string[]; group?: string[] }) => ({
  _id: `restriction-${number}`,
  title,
  operator: 'in',
  ...rest,
});

/**
 * A function and not a constant, because one restriction needs the id of the office group, which
 * depends on the context.
 */
export function inventory(context: SeedContext): CampaignPlan {
  const { officeGroupId } = organisationOf(context);
  const [team, , , storeRoom] = before as [Named, Named, Named, Named];
  // The keys are full field names with the prefix. A misspelt key raises no error: its question is
  // simply shown to everybody. Most entries depend on an earlier answer, the last two on the
  // store's tags or the person's groups. The first gets the id
  // 'when-inventaire_equipe-en-partie-non'.
  const conditions: Record<string, unknown[]> = {
    inventaire_absents: [when(team, 'En partie', 'Non')],
    inventaire_allee: [when(storeRoom, 'En partie', 'Non')],
    inventaire_temperature: [when(counting[4]!, 'Oui', 'En partie')],
    inventaire_montant: [when(tills[1]!, 'En partie', 'Non')],
    inventaire_reste: [when(after[0]!, 'En partie', 'Non')],
    inventaire_dimanche: [restriction(1, 'Magasins ouverts le dimanche', { type: 'tags', tags: ['open on Sunday'] })],
    inventaire_cout: [restriction(2, 'Siège', { type: 'groups', group: [officeGroupId] })],
  };
  // Copies each field, so the lists above stay unchanged and can be used for the scores. A field
  // without an entry gets an undefined condition.
  const withConditions = (fields: Named[]) => fields.map((field) => ({ ...field, condition: conditions[field.name] }));
  // Only the selectbuttons questions count, since POINTS fits their three values. The first score
  // rests on four questions, the second on five from the other three pages.
  const pointsOf = (fields: Named[]) =>
    fields.filter(({ type }) => type === 'selectbuttons').map((field) => ({ field, points: POINTS }));
  // The key under conditions must repeat the page title exactly. The page about the tills is
  // hidden as a whole when the answer to before[5] is 'Non', whatever the conditions of its own
  // questions say.
  return {
    title: 'Inventaire annuel',
    text: 'Le formulaire vous accompagne de la préparation au dernier carton. Remplissez-le au fur et à mesure.',
    icon: 'number',
    colour: '#0b7a75',
    language: 'fr',
    days: [-15, 8],
    progress: 0.5,
    stores: 20,
    pages: {
      'Avant le comptage': withConditions(before),
      'Pendant le comptage': withConditions(counting),
      'Les caisses': withConditions(tills),
      'Après le comptage': withConditions(after),
    },
    conditions: { 'Les caisses': [when(before[5]!, 'Oui', 'En partie')] },
    form: {
      scoring: [
        scoringOf({ title: 'Préparation', isActive: true, isPercentage: true, showInCard: true }, pointsOf(before)),
        scoringOf({ title: 'Rigueur', isActive: false }, pointsOf([...counting, ...tills, ...after])),
      ],
    },
  };
}
