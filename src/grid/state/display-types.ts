/** Cards that are a picture, a tile or a post in themselves stand on the page without a box around them. */
const OWN_BOX = /cell|media|sticky|recommendation|feed|course|battle|incentive|image|template|file/;
export const hasOwnBox = (cardType: string): boolean => OWN_BOX.test(cardType);
