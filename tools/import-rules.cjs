/**
 * The rules on which file may import which: a file imports from its own floor and from those below, and never in a circle.
 * `npm run imports` checks them.
 */

const { SHARED_FOLDERS, SHARED_HELPERS } = require('./shared-code.cjs');

/** The floors, from top to bottom. */
const FLOORS = [
  'src/(main|features|app[.]providers)[.]ts$',
  'src/features/',
  'src/kpis/',
  'src/shell/',
  'src/(forms|grid|media)/',
  'src/core/ui/',
  'src/design-system/',
  'src/core/(data|session|services)/',
  'src/models/',
  'src/helpers/',
  'src/core/platform/',
  'src/contract/',
];

/** The same in the backend, where only types may come from above: `backend.ts` names the types of what its parts offer each other. */
const BACKEND_FLOORS = [
  'backend/((main|settings)[.]ts$|(start|testing)/)',
  'backend/(procedures|realtime)/',
  'backend/(features|accounts|media|outbox|records|rights|seed)/',
  'backend/database/',
  'backend/(http|query|sockets|work)/',
];

/** Files of the client that the backend uses, too. */
const SHARED = `^(src/contract/|(${SHARED_FOLDERS.join('|')})/|(${SHARED_HELPERS.join('|')})[.]ts$)`;

const forbid = (name, comment, from, to) => ({
  name,
  comment,
  severity: 'error',
  from: typeof from === 'string' ? { path: from } : from,
  to: typeof to === 'string' ? { path: to } : to,
});

const upwards = (name, floors, further = {}) =>
  floors.slice(1).map((floor, index) =>
    forbid(`${name}-${index + 1}`, 'A file imports from its own floor and from those below.', `^${floor}`, {
      path: `^(${floors.slice(0, index + 1).join('|')})`,
      ...further,
    }),
  );

module.exports = {
  forbidden: [
    ...upwards('upwards', FLOORS),
    ...upwards('upwards-in-backend', BACKEND_FLOORS, { dependencyTypesNot: ['type-only'] }),
    forbid(
      'circle',
      'Files that need each other are one thing or three.',
      {},
      {
        circular: true,
        viaOnly: { dependencyTypesNot: ['type-only'] },
      },
    ),
    forbid('feature-to-feature', 'Features meet through flows and the event hub.', '^src/(features/[^/]+)/', {
      path: '^src/features/',
      pathNot: '^src/$1/',
    }),
    forbid(
      'element-to-application',
      'Elements reach the application through the host bridge.',
      '^src/design-system/',
      '^src/core/(data|session|services|ui)/|^node_modules/@angular/',
    ),
    forbid('tables-of-the-backend', 'The client reads only types from what the backend checks.', '^src/(?!contract/)', {
      path: '^src/contract/[a-z]+[.]procedures[.]ts$',
      dependencyTypesNot: ['type-only'],
    }),
    forbid(
      'models-first',
      'The registry is empty until the models have loaded; `@models` brings both.',
      { path: '^src/', pathNot: '^src/(models|core/data)/' },
      // `collection-names` can be used without the models: it only needs the names of collections.
      {
        path: '^src/models/(model-registry|registry/)',
        pathNot: '^src/models/registry/collection-names',
        dependencyTypesNot: ['type-only'],
      },
    ),
    forbid('client-to-backend', 'The client knows the backend by `contract/` only.', '^src/', '^backend/'),
    forbid(
      'backend-to-client',
      'Of the client, the backend takes the wire and what `tools/shared-code.cjs` lists.',
      { path: '^backend/', pathNot: '^backend/database/kinds[.]ts$' },
      {
        path: '^src/',
        pathNot: SHARED,
      },
    ),
    forbid(
      'kinds',
      'How a record is called and what fields it has is said once; its model runs in the client.',
      '^backend/database/kinds[.]ts$',
      {
        path: '^src/',
        pathNot: SHARED,
        dependencyTypesNot: ['type-only'],
      },
    ),
    forbid('missing', 'What is imported must exist.', {}, { couldNotResolve: true }),
  ],
  options: {
    tsConfig: { fileName: 'tsconfig.node.json' },
    tsPreCompilationDeps: true,
    doNotFollow: { path: 'node_modules' },
    exclude: { path: ['[.](spec|examples)[.]ts$', '^src/(workshop|design-system/testing)/'] },
    enhancedResolveOptions: {
      exportsFields: ['exports'],
      conditionNames: ['import', 'browser', 'default'],
      extensions: ['.ts', '.js', '.json'],
    },
  },
};
