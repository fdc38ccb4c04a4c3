/** Texts that head office has translated into French so far. All others are shown as they were written. */
export const FRENCH: Record<string, string | undefined> = {
  'Winter window display': 'Vitrine d’hiver',
  'Spring window display': 'Vitrine de printemps',
  'Summer window display': 'Vitrine d’été',
  'Autumn window display': 'Vitrine d’automne',
  'The new display goes up in every store this week. Show us how it looks from the street.':
    'La nouvelle vitrine est installée cette semaine dans tous les magasins. Montrez-nous comment on la voit de la rue.',
  'The lamps &amp; the garland first': 'D’abord les lampes &amp; la guirlande',
  'Then what we sell': 'Puis ce que nous vendons',
  'The whole plan: www.marigold.example/window': 'Tout le plan : www.marigold.example/window',
  'The window': 'La vitrine',
  'Is the window display installed?': 'La vitrine est-elle installée ?',
  Yes: 'Oui',
  Partly: 'En partie',
  No: 'Non',
  'Photos of the window': 'Photos de la vitrine',
  'From outside, the whole window, no reflections.': 'De l’extérieur, toute la vitrine, sans reflets.',
  'In the store': 'Dans le magasin',
  'Visitors counted in the first hour': 'Visiteurs comptés pendant la première heure',
  Comment: 'Commentaire',
  'What should head office know?': 'Que doit savoir le siège ?',

  'Selling on a full Saturday': 'Vendre un samedi d’affluence',
  'How to look after three customers at once:\n- greet the third,\n- serve the first,\n- do not lose the second.\n\nFilms: www.full-saturday.example':
    'Comment s’occuper de trois clients à la fois :\n- saluer le troisième,\n- servir le premier,\n- ne pas perdre le deuxième.\n\nFilms : www.full-saturday.example',
  'To begin with': 'Pour commencer',
  'Three at once': 'Trois à la fois',
  'Who comes first?': 'Qui passe en premier ?',
  'A full shelf in ten minutes': 'Un rayon plein en dix minutes',
  'Against the clock': 'Contre la montre',
  'Saturday, 3 p.m.': 'Samedi, 15 heures',
  'Two customers wait, a third comes in. What first?': 'Deux clients attendent, un troisième entre. Que faire d’abord ?',
  'Greet the third one': 'Saluer le troisième',
  'Look away': 'Regarder ailleurs',
  'Call for help at once': 'Appeler de l’aide tout de suite',
  'Who was greeted waits gladly:\n- look up,\n- smile,\n- say “I’m with you in a minute.”':
    'Qui a été salué attend volontiers :\n- levez les yeux,\n- souriez,\n- dites « J’arrive dans une minute. »',
};
