/** What new readers see of a post that is passed on to them, since they may not read the post itself. */
const PASSED_ON = [
  ...['_id', '_ect', 'date', 'startDate', 'title', 'description', 'userRef', 'userLanguage', 'photosSrc', 'videoSrc', 'audioSrc'],
  ...['documentsRef', 'mediaDimension', 'linkPreviews', 'mentions', 'tags'],
];

export const passedOn = <Post extends object>(post: Post): Partial<Post> =>
  Object.fromEntries(Object.entries(post).filter(([name]) => PASSED_ON.includes(name))) as Partial<Post>;
