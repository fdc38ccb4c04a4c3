/** Grey shapes for lists that still load, one for each card that will follow. Sizes are pixels, or texts with their unit. */
import { type TemplateResult, html, nothing } from 'lit';
import '../../foundation/components/zux-icon';

/**
 * A number is turned into rem at 16 pixels each, so 12 becomes 0.75rem; a text such as 60% goes
 * into the style as it is.
 */
type Size = number | string;
/**
 * Shapes get the whole view, though many ignore it. One that returns nothing leaves the
 * placeholder empty.
 */
type Shape = (view: PlaceholderView) => TemplateResult | typeof nothing;

/**
 * A missing display or entity type is looked up as an empty text, which leads to the fallback
 * shapes.
 */
export interface PlaceholderView {
  displayType?: string;
  entityType?: string;
  /**
   * Only the value search changes which shape a list gets. A stripe also takes the text over as a
   * class, and a cell shows its header block for any text that is not empty.
   */
  header?: string;
}

/** Pixels at the usual font size: with larger fonts the shapes grow along. */
const sized = (size: Size): string => (typeof size === 'number' ? `${size / 16}rem` : size);

/**
 * Lit renders the array in order, and an entry that is nothing leaves no element, so callers can
 * drop a part in place.
 */
const box = (className: string, ...content: unknown[]): TemplateResult => html`
  <div class=${className}>${content}</div>
`;

/** A block that pulses by itself. */
const pulsing = (className: string, width: Size = '100%', height: Size = 12): TemplateResult => html`
  <div class="pulsing ${className}" style="width:${sized(width)};height:${sized(height)}"></div>
`;

/** Covers a part of the moving ground; without width or height up to the edge. */
const mask = (className: string, start: Size, top: Size, width?: Size, height?: Size): TemplateResult => html`
  <div
    class="masker ${className}"
    style="inset-inline-start:${sized(start)};top:${sized(top)};${width === undefined ? 'inset-inline-end:0' : `width:${sized(width)}`};${
      height === undefined ? 'bottom:0' : `height:${sized(height)}`
    }"
  ></div>
`;

const icon = (name: string, size = 'small', color = 'stable-alt-to-text-color'): TemplateResult => html`
  <zux-icon name=${name} size=${size} color=${color}></zux-icon>
`;
const separator = (className = ''): TemplateResult => box(`separator ${className}`);

// Rows

/** Masks that leave only a heading and a line below it visible. */
const LINE_MASKS: Record<string, TemplateResult> = {
  'container-top': mask('container-top', 0, 0, undefined, '14%'),
  'container-left': mask('container-left', 0, '42%', undefined, '20%'),
  'container-middle': mask('container-middle', '55%', '14%', undefined, '28%'),
  'container-middle-2': mask('container-middle-2', '85%', '62%', undefined, '22%'),
  'container-right': mask('container-right', '70%', '42%', undefined, '42%'),
  'container-right-2': mask('container-right-2', '30%', '62%', 12, '22%'),
  'container-bottom': mask('container-bottom', 0, '84%'),
};

/**
 * These are class names whose position is in the stylesheet, unlike the line masks, which carry
 * theirs inline. The first covers what surrounds the picture, the second what lies below it.
 */
const PICTURE = ['container-image', 'container-image-2'];
/**
 * Short names: row puts "container-" before them to find the mask, so each one needs its key in
 * LINE_MASKS. A wrong name would draw no mask and leave that part of the ground visible.
 */
const USUAL_LINES = ['top', 'left', 'middle', 'bottom'];
/**
 * The two additional masks cut the lower line: one covers it from 70% to the end, the other leaves
 * a gap of 12 pixels at 30%.
 */
const FULL_LINES = ['top', 'left', 'middle', 'right', 'right-2', 'bottom'];

/** Which masks lie over the picture and over the words. */
const ROWS: Partial<Record<string, [picture: string[], lines: string[]]>> = {
  feedsComments: [['container-image'], ['top', 'left', 'middle', 'middle-2', 'bottom']],
  files: [PICTURE, ['top', 'left', 'bottom']],
  filesFolders: [PICTURE, ['top', 'left', 'bottom']],
  notifications: [PICTURE, ['top', 'left', 'middle', 'right', 'bottom']],
  missiondescriptions: [PICTURE, FULL_LINES],
  locations: [[], FULL_LINES],
  dashboards: [[], FULL_LINES],
  environnement: [[], ['top', 'right', 'bottom']],
};

function row({ entityType = '' }: PlaceholderView): TemplateResult {
  // Only own keys count, so an entity type such as toString does not pick up an inherited
  // function, which could not be destructured. A type without an entry, such as users, gets the
  // picture and the usual lines.
  const [picture, lines] = (Object.hasOwn(ROWS, entityType) && ROWS[entityType]) || [PICTURE, USUAL_LINES];
  // The entity type becomes a class too, by which the stylesheet rounds the picture of users, for
  // example. With an empty picture list the picture area is left out, and the words start at the
  // edge.
  return box(
    `card-list ${entityType}`,
    box(
      'animated-background',
      picture.length ? box('image-area', ...picture.map((name) => box(`masker ${name}`))) : nothing,
      box('content-area', ...lines.map((name) => LINE_MASKS[`container-${name}`])),
    ),
  );
}

/**
 * For an empty header the expression yields an empty text and adds no class. With search the
 * classes are "search header", and the stylesheet then shows a plain bar instead of cutting the
 * block into a picture and two lines.
 */
const stripe = (header = ''): TemplateResult => html`
  <div class="pulsing stripe ${header && `${header} header`}"></div>
`;

/**
 * For these types a whole row is one pulsing block, cut to shape by the stylesheet, in place of a
 * moving ground with masks.
 */
const STRIPES = ['missions', 'memolist', 'visits', 'contacts', 'notes', 'productbatchlist', 'custommodels'];

const courseCategory = (): TemplateResult =>
  box('card-course-category', box('row', icon('store'), pulsing('title', '50%', 16), box('rest'), icon('right')), separator());

const lesson = (): TemplateResult =>
  box(
    'card-list lessons row',
    pulsing('icon round', 48, 48),
    box(
      'info column',
      pulsing('title', '60%', 16),
      pulsing('order', '30%'),
      box('row remaining-points', icon('star'), pulsing('text', 64)),
    ),
    box('extra-icon'),
  );

/**
 * The empty rest box takes the free width and so pushes the star, the points and the arrow to the
 * far end.
 */
const rank = (): TemplateResult =>
  box(
    'userranks',
    box(
      'row',
      ...[pulsing('rank', 16, 16), pulsing('avatar round', 40, 40), pulsing('name', '40%', 16), box('rest')],
      ...[icon('star'), pulsing('points', 32), icon('right')],
    ),
    separator(),
  );

/**
 * The order of the tests decides. The types in STRIPES come first, with or without a header. A
 * course category keeps its own shape even under a search header, because it is tested before the
 * header is. For users, search gives a stripe, while no header leads on to the row.
 */
function list(view: PlaceholderView): TemplateResult {
  const { entityType = '', header } = view;
  if (STRIPES.includes(entityType)) return stripe(header);
  if (entityType === 'coursecategory') return courseCategory();
  // Has to stand before the tests for lessons and ranks, which would otherwise show a row of
  // content where the search bar goes.
  if (header === 'search') return stripe(header);
  if (entityType === 'lessons') return lesson();
  return entityType === 'userranks' ? rank() : row(view);
}

// Posts and questions

const post = (): TemplateResult =>
  box(
    'card-feed',
    box(
      'animated-background',
      box(
        'feed-heading',
        ...[box('masker feed-heading-left'), mask('feed-heading-middle', 52, 0, undefined, 4)],
        ...[mask('feed-heading-right', '60%', 4, undefined, 14), mask('feed-heading-right-2', '40%', 26, undefined, 10)],
        ...[mask('feed-heading-bottom-2', 52, 18, undefined, 8), mask('feed-heading-bottom', 0, 36)],
      ),
      box('feed-image'),
      box('feed-under-img', mask('feed-under-img-top', 0, 0, undefined, 8), mask('feed-under-img-middle', 0, 8)),
      box(
        'feed-icon',
        ...[
          mask('feed-icon-left', 24, 0, 16, 24),
          mask('feed-icon-left-2', 64, 0, undefined, 24),
          mask('feed-icon-bottom', 0, 24),
        ],
      ),
      box('feed-like', mask('feed-like-left', '30%', 0, undefined, 12), mask('feed-like-bottom', 0, 12)),
      box('feed-description', mask('feed-description-bottom', 0, 12)),
    ),
  );

/**
 * Whatever is passed comes after the name column, at the end of the line: a question puts its like
 * icon there, an answer passes nothing.
 */
const author = (...end: unknown[]): TemplateResult =>
  box('row top', pulsing('avatar round', 40, 40), box('column', pulsing('name', '40%', 14), pulsing('store', '25%')), ...end);

const question = (): TemplateResult => {
  // The two blocks differ in that only the last one has a picture, and in the class of their
  // separator.
  const block = (isLast: boolean): TemplateResult =>
    box(
      'question column',
      author(icon('like')),
      isLast ? pulsing('image', '100%', 160) : nothing,
      pulsing('question-line', '85%', 16),
      box('row', pulsing('post-date', 80), pulsing('answers-count', 64)),
      html`
        <div class="pulsing extra">#</div>
      `,
      separator(isLast ? 'last' : 'first'),
    );
  return box('card-questions column', block(false), block(true));
};

const answers = (): TemplateResult =>
  box(
    'card-question-answers column',
    author(),
    ...[pulsing('answer first'), pulsing('answer last', '70%')],
    box('row', pulsing('post-date', 80), pulsing('reply', 48), box('rest'), icon('like')),
    separator(),
  );

/**
 * Other entity types under card-feed, such as users, are not listed and draw nothing at all,
 * instead of falling back to a post.
 */
const FEEDS: Partial<Record<string, Shape>> = { feeds: post, blog: post, questions: question, questionsAnswers: answers };

// Learning and games

const course = (): TemplateResult =>
  box(
    'card-course column',
    ...[pulsing('course-image', '100%', 144), pulsing('course-title', '70%', 16), pulsing('course-content')],
    box('row badge-row', box('pulsing badge', icon('star')), pulsing('due-date', 80)),
    ...[pulsing('course-lessons-count', '30%'), pulsing('course-progress', '100%', 4)],
  );

const courseRow = (): TemplateResult =>
  box(
    'card-course-row row',
    pulsing('image', 96, 96),
    box(
      'column content',
      box('row lesson-count', icon('todo-quelm'), pulsing('count', 64)),
      ...[pulsing('description', '80%', 14), pulsing('description', '55%', 14)],
      box('row points-row', icon('star'), pulsing('points', 48)),
      separator(),
    ),
  );

/**
 * The pulsing box of the points has no inline size, since it wraps an icon; its width and height
 * come from the stylesheet.
 */
const battle = (): TemplateResult =>
  box(
    'card-battle column',
    box(
      'row top',
      pulsing('avatar round', 40, 40),
      box('column', pulsing('opponent-name', '50%', 14), box('row course-line', icon('lesson'), pulsing('course-name', '40%'))),
      box('pulsing points', icon('star', 'small', 'light-to-energized')),
    ),
    box('row bottom', pulsing('action', '100%', 32)),
  );

/**
 * Draws two games, each with a participant on either side of the score. The parts are functions,
 * so every use makes its own template.
 */
const battleHistory = (): TemplateResult => {
  const participant = (): TemplateResult => box('column participant', pulsing('avatar round', 40, 40), pulsing('user-name', 64));
  const score = (): TemplateResult =>
    box(
      'column score',
      pulsing('text', 56),
      box(
        'row',
        pulsing('number', 20, 20),
        html`
          <span>&nbsp;-&nbsp;</span>
        `,
        pulsing('number', 20, 20),
      ),
    );
  const game = (): TemplateResult => box('row game', participant(), score(), participant());
  return box('card-battle-history column', game(), game());
};

// Tiles

const sticky = (): TemplateResult => {
  // The outer box sets the height and is the positioned parent. The masker inside is placed
  // absolutely and takes only its width from here: 96 becomes 6rem. Here the masks are themselves
  // the visible lines, lying on the moving ground.
  const line = (name: string, width: Size): TemplateResult =>
    box(
      `masker-line ${name}`,
      html`
        <div class="masker ${name}-content" style="width:${sized(width)}"></div>
      `,
    );
  return box(
    'card-sticky',
    box('animated-background tile', box('gradient', line('category', '30%'), line('title', '80%'), line('button', 96))),
  );
};

/**
 * Fixes the class while the table below is built and returns the shape that makes the template for
 * each view. The picture pulses as a whole, with its title lines inside.
 */
const titledPicture =
  (className: string): Shape =>
  () =>
    box(className, box('pulsing image tile', box('title-line first'), box('title-line last')));

/**
 * The keys are entity types. Others, feeds among them, get the general tile with its three lines.
 */
const STICKIES: Partial<Record<string, Shape>> = {
  plans: titledPicture('card-sticky-plans'),
  'courses-small': titledPicture('card-sticky-courses-small'),
};

/**
 * Without a header, four masks of 4 pixels cover the edges of the square. The right one starts at
 * 100% less 0.25rem and has no width, so it runs to the edge. Any header replaces them with one
 * block, but only search adds the class that makes the cell a low bar instead of a square.
 */
const cell: Shape = ({ header }) =>
  box(
    `card-cell ${header === 'search' ? 'header' : ''}`,
    box(
      'animated-background',
      ...(header
        ? [box('header-block')]
        : [
            ...[mask('cell-top', 0, 0, undefined, 4), mask('cell-left', 0, 0, 4)],
            ...[mask('cell-right', 'calc(100% - 0.25rem)', 0), mask('cell-bottom', 0, 'calc(100% - 0.25rem)')],
          ]),
    ),
  );

/**
 * Returns a shape that chooses again by entity type whenever it is called. Inherited names are
 * ruled out as in the rows: "toString" under card-sticky gives the general tile.
 */
const byEntity =
  (shapes: Partial<Record<string, Shape>>, other: Shape): Shape =>
  (view) =>
    ((Object.hasOwn(shapes, view.entityType ?? '') && shapes[view.entityType ?? '']) || other)(view);

/**
 * Stands below the shapes because it reads these constants while the module loads; above them it
 * would throw. A display type without an entry, such as card-kanban, goes to list, and incentives
 * borrow the shape of a course.
 */
const SHAPES: Partial<Record<string, Shape>> = {
  'card-sticky': byEntity(STICKIES, sticky),
  'card-feed': byEntity(FEEDS, () => nothing),
  'card-course': course,
  'card-incentive': course,
  'card-course-row': courseRow,
  'card-cell': cell,
  'card-battle': battle,
  'card-battle-history': battleHistory,
};

/**
 * The fallback gets the same view, so an unknown or empty display type is still told apart by
 * entity type and header.
 */
export const shapeOf: Shape = (view) =>
  ((Object.hasOwn(SHAPES, view.displayType ?? '') && SHAPES[view.displayType ?? '']) || list)(view);
