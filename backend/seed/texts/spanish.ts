/** Texts that head office has translated into Spanish, for colleagues who read it more easily. */
export const SPANISH: Record<string, string | undefined> = {
  'Winter window display': 'Escaparate de invierno',
  'Spring window display': 'Escaparate de primavera',
  'Summer window display': 'Escaparate de verano',
  'Autumn window display': 'Escaparate de otoño',
  'The new display goes up in every store this week. Show us how it looks from the street.':
    'El nuevo escaparate se monta esta semana en todas las tiendas. Enséñanos cómo se ve desde la calle.',
  'The lamps &amp; the garland first': 'Primero las lámparas &amp; la guirnalda',
  'Then what we sell': 'Después lo que vendemos',
  'The whole plan: www.marigold.example/window': 'El plan completo: www.marigold.example/window',
  'The window': 'El escaparate',
  'Is the window display installed?': '¿Está montado el escaparate?',
  Yes: 'Sí',
  Partly: 'En parte',
  No: 'No',
  'Photos of the window': 'Fotos del escaparate',
  'From outside, the whole window, no reflections.': 'Desde fuera, todo el escaparate, sin reflejos.',
  'In the store': 'En la tienda',
  'Visitors counted in the first hour': 'Visitantes contados en la primera hora',
  Comment: 'Comentario',
  'What should head office know?': '¿Qué debe saber la central?',
};
