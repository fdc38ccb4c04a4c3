/** The documents of the demo in their folders. */
type PlannedFile = [title: string, content: string];

/**
 * Folders nest through their own type, so whoever walks the tree has to recurse. The deepest path
 * here has three levels: Store operations, Opening and closing, Checklists.
 */
export interface PlannedFolder {
  name: string;
  /** Only for the first region. */
  region?: true;
  /**
   * The second value of a file is a kind, in some cases followed by a space and a word that picks
   * the variant, as in 'picture spring' or 'shelf tea'. Other kinds stand alone, like 'guide'.
   */
  files?: PlannedFile[];
  folders?: PlannedFolder[];
}

/**
 * The tree holds 30 files in six top folders. The six files of the last folder are built from
 * words: 'tea' becomes the title 'Shelf with tea' with the content 'shelf tea'. The declared type
 * makes each pair a tuple there; without it, the map would give plain string arrays.
 */
export const documentTree: PlannedFolder[] = [
  {
    name: 'Store operations',
    files: [['Handbook for stores', 'handbook']],
    folders: [
      {
        name: 'Opening and closing',
        files: [['Keys and alarms', 'guide']],
        folders: [
          {
            name: 'Checklists',
            files: [
              ['Opening checklist', 'checklist'],
              ['Closing checklist', 'checklist'],
              ['Holiday hours', 'guide'],
            ],
          },
        ],
      },
      {
        name: 'Deliveries',
        files: [
          ['What to do with damaged goods', 'guide'],
          ['Delivery days', 'guide'],
        ],
      },
      { name: 'Prices', files: [["Men's sizes & prices", 'prices']] },
    ],
  },
  {
    name: 'Displays',
    files: [
      ['The full shelf', 'film'],
      ['How a shelf is filled', 'guide'],
    ],
    folders: [
      {
        name: 'Examples',
        files: [
          ['Window in spring', 'picture spring'],
          ['Window in summer', 'picture summer'],
          ['Window in autumn', 'picture autumn'],
          ['Window in winter', 'picture winter'],
          ['Table at the entrance', 'picture table'],
          ['End of the aisle', 'picture aisle'],
        ],
      },
    ],
  },
  {
    name: 'Safety',
    files: [
      ['First aid', 'guide'],
      ['Fire drill', 'guide'],
      ['The alarm, as it sounds', 'sound'],
    ],
  },
  {
    name: 'People',
    files: [
      ['Holidays and absence', 'guide'],
      ['Welcome to the team', 'handbook'],
    ],
    folders: [{ name: 'Forms', files: [['Request for leave', 'checklist']] }],
  },
  {
    name: 'Notes of the region',
    region: true,
    files: [
      ['Round of the region', 'guide'],
      ['Phone numbers', 'checklist'],
    ],
  },
  {
    name: 'Sample shelves',
    files: ['coffee', 'tea', 'honey', 'cocoa', 'spice', 'candles'].map((word) => [`Shelf with ${word}`, `shelf ${word}`]),
  },
];
