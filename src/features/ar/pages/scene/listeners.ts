/** A list of listeners, which are all told the same news. */
export class Listeners<News> {
  private readonly all = new Set<(news: News) => void>();

  add(listener: (news: News) => void): void {
    this.all.add(listener);
  }

  tell(news: News): void {
    for (const listener of this.all) listener(news);
  }
}
