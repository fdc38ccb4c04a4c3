/** Looks for places in a process of its own: it takes a second to read the towns, and a moment to go through them. */
import { findPlaces, townsAround } from './places';
import type { PlaceQuestion } from './place-search';

process.on('message', (question: PlaceQuestion) => {
  const { language, limit, near } = question;
  const places =
    'text' in question
      ? findPlaces(question.text, language, limit, near)
      : townsAround(question.near, question.radius, language, limit);
  process.send!({ result: places });
});
