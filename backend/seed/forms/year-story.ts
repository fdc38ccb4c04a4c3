/** A form that asks for everything that a camera and a microphone can record. */
import type { SeedContext } from '../../backend';
import type { CampaignPlan } from './campaign-plan';
import { shelfFilm } from './films';
import { drawingName } from '../drawings/drawing-names';
import { fileAddress } from '../../media/addresses';
import { photos, text } from './form-fields';

/**
 * The film, the document and the pictures have addresses under the tenant's id, hence a function.
 * Where a helper's result is spread into a field, the settings after it win, so `maxPhotos` and
 * `given` must stay below the spread.
 */
export const yearStory = ({ tenant }: SeedContext): CampaignPlan => ({
  title: 'Your year in pictures',
  text: 'For the film of the year: show everybody the best moment in your store.',
  icon: 'videocamera',
  colour: '#fc459e',
  days: [-21, 40],
  progress: 0.2,
  pages: {
    'Your moment': [
      {
        ...photos('Pictures', 'Your own, a GIF or a stock photo.', 'display'),
        allowGif: true,
        allowUnsplash: true,
        maxPhotos: 10,
      },
      { title: 'A short film', type: 'video', allowLibrary: true },
      { title: 'In your own words', type: 'audio', duration: 120 },
      text('What happened?'),
      { title: 'A film that others made', type: 'videoplayer', ...shelfFilm(tenant._id), given: () => true },
      { title: 'Who was there?', type: 'textarea', allowMention: true, allowLinkPreview: true, given: () => 'The whole team.' },
      {
        title: 'How others tell a story',
        type: 'document',
        // There is nothing to fill in for a document, so the answer is a plain true instead of a
        // text or a file.
        given: () => true,
        document: {
          _downloadURL: fileAddress(tenant._id, 'demo-shelf-guide.pdf'),
          _filename: 'Telling a story.pdf',
          mimeType: 'application/pdf',
          size: 24_365,
        },
      },
      {
        title: 'The best of last year',
        type: 'image',
        // As with the document, the answer is just true. The three words end up in the file names
        // and so give the carousel three different pictures.
        given: () => true,
        imagesCarousel: ['one', 'two', 'three'].map((word) =>
          fileAddress(tenant._id, `${drawingName('display', 'fc459e', word)}.jpg`),
        ),
      },
    ],
  },
});
