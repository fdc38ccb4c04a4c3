/** Lets users write and change posts, also posts that share another post or a photo. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { ProceduresService } from '@core/data/procedures.service';
import { ConfigService } from '@core/services/config.service';
import { FeedPushes } from '@core/services/feeds/feed-pushes';
import { LocalForageService } from '@core/services/local-forage.service';
import { NetworkService } from '@core/services/network.service';
import { TenantTexts } from '@core/services/tenant-texts';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { formatDate, isDateAfter } from '@helpers/dates';
import { FormFieldType } from '@helpers/field-types';
import { escapeMarkup } from '@helpers/markup';
import { passedOn } from '@helpers/shared-post';
import { translateStoredText, userDisplayName } from '@helpers/text';
import { words } from '@helpers/words';
import type { FormPage } from '@forms/engine/form-options';
import { addressesOf } from '@media/slides/slide-item';
import type { FormField } from '@models';
import type { Feed } from '@models/feed.model';
import { is } from '@models/filters';
import type { Photo } from '@models/photo.model';
import type { StoredFile } from '@models/shared/entity';
import { PostType } from '@models/shared/enumerations';
import type { FormDialogAction } from '@shell/dialogs/form-dialog-options';
import { FormThenSave, type NewId } from '@shell/dialogs/form-then-save';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { FeedUtilsService } from './feed-utils.service';
import { POLL_TEXTS, PollForm, hasShortPoll } from './poll-form';

type Draft = Partial<Feed>;

/** What the user fills in, and what the client adds to it. Everything else of a post is counted or joined by the backend. */
// prettier-ignore
const WRITTEN = [
  'title', 'description', 'photosSrc', 'videoSrc', 'audioSrc', 'documentsRef', 'linkPreviews', 'mentions', 'tags', ...POLL_TEXTS,
  'pollHideResults', 'pollRef', 'pollIsLong', 'sharedFeedRef', 'group', 'language', 'postType', 'startDate', 'showCalendar',
  'endDate', 'sticky', 'requireReadReceipts', 'disableNotifications', 'disableLikes', 'disableComments', 'disableSharing',
  'enableTranslation', 'userLanguage',
] satisfies (keyof Feed)[];
const OF_POLL = [...POLL_TEXTS, 'pollHideResults', 'enableTranslation'] as const;
const MADE = ['date', 'userRef', 'planRef', 'questionRef'] as const satisfies (keyof Feed)[];
/** A post needs at least one of these. */
const CONTENT = ['description', 'photosSrc', 'videoSrc', 'audioSrc', 'documentsRef', 'pollRef', 'sharedFeed'] as const;

/** The post, course or article that the post is about. The form does not contain it. */
const attachedTo = ({ sharedFeed, plan, question }: Draft): Draft => ({ sharedFeed, plan, question });

const EXCERPT = 160;
const isFilled = (value: unknown): boolean => (Array.isArray(value) ? value.length > 0 : Boolean(value));
const partOf = <Name extends keyof Feed>(post: Draft, names: readonly Name[]): Pick<Draft, Name> =>
  Object.fromEntries(names.flatMap((name) => (post[name] === undefined ? [] : [[name, post[name]]]))) as Pick<Draft, Name>;

/** A post that was written offline: nobody has been notified of it yet. */
interface Untold {
  id: string;
  isNew: boolean;
  told: string[];
}

@Injectable({ providedIn: 'root' })
export class PostEditor {
  private readonly utils = inject(UtilsService);
  private readonly feedUtils = inject(FeedUtilsService);
  private readonly pollForm = inject(PollForm);
  private readonly pushes = inject(FeedPushes);
  private readonly broker = inject(BrokerService);
  private readonly procedures = inject(ProceduresService);
  private readonly formThenSave = inject(FormThenSave);
  private readonly dialog = inject(DialogService);
  private readonly network = inject(NetworkService);
  private readonly storage = inject(LocalForageService);
  private readonly session = inject(SessionService);
  private readonly config = inject(ConfigService);
  private readonly translate = inject(TranslateService);
  private readonly texts = inject(TenantTexts);

  /** Returns the saved post, or nothing if the user cancels. */
  async showFeedUpsert(given?: Draft | null, isUnsaved = false): Promise<Feed | null> {
    const known = given?._id ? (given as Feed) : undefined;
    const [isAnswered] = await Promise.all([known ? this.isAnswered(known) : false, this.texts.know(known)]);
    const data = { ...(known ? editable(known) : this.feedUtils.getDefaultFeed()), ...(known ? {} : given) };
    const options = {
      collectionName: 'Feed',
      title: known ? 'EDITPOST' : 'NEWPOST',
      saveText: known ? 'UPDATE' : 'POSTVERB',
      height: 'large' as const,
      showSaveAsFooter: true,
      isUnsaved,
      footerButtons: [this.preview()],
      slidesTransform: (pages: FormPage[], _: boolean, now?: object | null) =>
        withShared(arranged(pages, (now ?? data) as Draft, isAnswered), data.sharedFeed, this.translate),
    };
    const formExtraOptions = {
      saveValidateFn: async (save: () => unknown, answers: Draft) => {
        if (!hasContent(answers)) return this.tellEmpty();
        return (await this.isForItsReaders({ ...attachedTo(data), ...answers })) ? save() : undefined;
      },
    };
    const saved = await this.formThenSave.open<Feed, Draft>({ data, options, formExtraOptions }, (answers, _, newId) =>
      this.save({ ...data, ...answers }, known, newId),
    );
    if (!saved) return null;
    const user = known?.user ?? (this.session.user as Feed['user']);
    this.utils.feedUpsert$.emit({ item: { ...known, ...saved, user }, updateOnly: Boolean(known) });
    this.sayWhere(saved);
    return saved;
  }

  /** Shares a post to other groups. If the post itself shares another one, that one is shared. */
  shareFeedToGroups(post: Feed): Promise<Feed | null> {
    const original = post.sharedFeed ?? post;
    const sharedFeed = { ...passedOn(original), user: original.user, documents: original.documents } as Feed;
    return this.showFeedUpsert({ sharedFeed, sharedFeedRef: post.sharedFeedRef ?? post._id, group: [] });
  }

  /** Starts a post about a course or an article, for the groups that may see it. */
  postAbout(about: Pick<Draft, 'plan' | 'question'>): Promise<Feed | null> {
    const { plan, question } = about;
    const { title, group } = plan ?? question ?? {};
    const description = escapeMarkup(translateStoredText(title ?? ''));
    return this.showFeedUpsert({
      ...about,
      planRef: plan?._id,
      questionRef: question?._id,
      description,
      ...(group?.length && { group }),
    });
  }

  sharePhotoToFeed(photo: Photo, title?: string | null): Promise<Feed | null> {
    const photosSrc = addressesOf(photo as { value?: string }).slice(0, 1);
    return this.showFeedUpsert({ photosSrc, description: translateStoredText(title ?? '') });
  }

  /** After posts that were written offline have been sent: notifies their readers. */
  async announceSentPosts(): Promise<void> {
    const waiting = await this.readUntold();
    await this.storage.remove(this.untoldKey);
    for (const entry of waiting) {
      try {
        const post = await firstValueFrom(this.broker.getById<Feed>('feeds', entry.id));
        // It still waits on this device.
        if (!post) {
          await this.keepUntold(entry);
          continue;
        }
        this.tell(post, entry);
        // Lists that were loaded before the post was sent do not contain it.
        const user = post.user ?? (this.session.user as Feed['user']);
        this.utils.feedUpsert$.emit({ item: { ...post, user }, updateOnly: !entry.isNew });
      } catch {
        // The network has failed again: the post is announced after the next upload.
        await this.keepUntold(entry);
      }
    }
  }

  private async save(answers: Draft, known: Feed | undefined, newId: NewId): Promise<Feed> {
    const isNew = !known;
    const hasOwnDay = (answers.postType === PostType.SCHEDULE || answers.showCalendar) && answers.startDate;
    const documents = answers.documents as { _id: string }[] | undefined;
    let post: Draft = {
      ...answers,
      documentsRef: documents?.map(({ _id }) => _id) ?? [],
      mentions: mentionsIn(answers.description),
      date: known?.date ?? new Date(),
      startDate: hasOwnDay ? new Date(answers.startDate as string) : firstDayOf(known),
      // What is for the readers of one language is written in it, also by somebody whose own menus speak another.
      userLanguage: !answers.language || answers.language === 'all' ? answers.userLanguage : answers.language,
    };
    const long = answers.poll?._id;
    post.pollIsLong = Boolean(long && !answers.pollTitle);
    if (post.pollIsLong) post.pollRef = long;
    else if (!hasShortPoll(post)) post.pollRef = undefined;
    // An unchanged poll is not written: its author may have corrected it on another device.
    else if (!known || !ownPollOf(known) || OF_POLL.some((name) => changeOf(name, post, known).length))
      post = await this.savePoll({ ...post, pollRef: ownPollOf(known) ?? newId('poll') }, known);
    const saved = await firstValueFrom(
      known
        ? this.broker.change<Draft>('feeds', Object.fromEntries(WRITTEN.flatMap((name) => changeOf(name, post, known))), {
            ...partOf(known, WRITTEN),
            _id: known._id,
          })
        : this.broker.upsert('feeds', { ...partOf(post, [...WRITTEN, ...MADE]), _id: newId() }, undefined, false, true),
    );
    // The network may have gone meanwhile.
    const isOffline = this.network.isOffline() || 'isOffline' in saved;
    const told = (known?.mentions ?? []).map(({ id }) => id);
    if (isOffline) await this.keepUntold({ id: saved._id, isNew, told });
    else this.tell({ ...saved, sharedFeed: post.sharedFeed }, { isNew, told });
    return { ...post, ...saved };
  }

  /** The form is saved before its translations, because the right to translate a form depends on it. */
  private async savePoll(post: Draft, known?: Feed): Promise<Draft> {
    const isNew = !ownPollOf(known);
    if (known) post = { ...post, ...Object.fromEntries(POLL_TEXTS.map((name) => [name, keyOrText(post[name], known[name])])) };
    await this.pollForm.save(post.pollRef as string, post, isNew);
    const translated = await this.pollForm.prepareFeedForTranslation(post, post.group);
    if (translated !== post) await this.pollForm.save(post.pollRef as string, translated, false);
    return translated;
  }

  /** A post that waits for approval is announced by the user who approves it. */
  private tell(post: Feed, { isNew, told }: Omit<Untold, 'id'>): void {
    if (post.validated === false) return;
    if (isNew) void this.pushes.notify(post);
    const mentions = (post.mentions ?? []).filter(({ id }) => !told.includes(id));
    this.pushes.sendFeedMentionNotification({ ...post, mentions });
  }

  private sayWhere({ validated, postType, startDate }: Feed): void {
    const isAhead = postType === PostType.SCHEDULE && isDateAfter(startDate, new Date());
    const key = this.network.isOffline()
      ? 'POSTWAITSOFFLINE'
      : validated === false
        ? 'POSTWAITS'
        : isAhead
          ? 'POSTPLANNED'
          : 'POSTPUBLISHED';
    const message = this.translate.get(key, { moment: formatDate(startDate, 'L LT') });
    const closeButtonText = this.translate.get('ZUVEXAOK');
    void this.dialog.toast({ message, icon: 'check', iconColor: 'app-color', closable: true, closeButtonText });
  }

  /** Shows the post as readers will see it. It can be published from there. */
  private preview(): FormDialogAction {
    return {
      text: () => 'PREVIEW',
      color: () => 'light',
      handler: async (answers, page) => {
        if (!hasContent(answers as Draft)) return void (await this.tellEmpty());
        const { _id: _, ...draft } = answers as Draft;
        const user = this.session.user as Feed['user'];
        const feed = { ...draft, _id: 'draft', user, validated: true, startDate: draft.startDate ?? new Date() };
        const postHandler = async () => ((await this.isForItsReaders(answers as Draft)) ? page.closeModal(answers) : undefined);
        await this.utils.showFeedDialog({ feed, previewMode: true, postHandler });
      },
    };
  }

  /** Documents, surveys and courses have readers of their own: asks the author if some readers of the post cannot open them. */
  private async isForItsReaders({ group = [], documents, poll, sharedFeed, plan, question }: Draft): Promise<boolean> {
    const brought = [
      ...([...(documents ?? []), ...(sharedFeed?.documents ?? [])] as (StoredFile & { _id: string })[]).map(
        ({ _id, _filename }) => ({
          id: _id,
          collection: 'files',
          name: _filename,
        }),
      ),
      ...Object.entries({ missiondescriptions: poll, plans: plan, questions: question }).flatMap(([collection, record]) =>
        record?._id ? [{ id: record._id, collection, name: translateStoredText(record.title) }] : [],
      ),
    ];
    if (!brought.length || this.network.isOffline()) return true;
    const records = brought.map(({ id, collection }) => ({ id, collection }));
    const closed = await firstValueFrom(this.procedures.call('closedToReaders', { groups: group, records })).catch(
      () => undefined,
    );
    const names = brought.flatMap(({ id, name }) => (closed?.includes(id) === false ? [] : `“${name}”`));
    if (!names.length) return true;
    const text = closed ? 'NOTFORALLREADERS' : 'PERHAPSNOTFORALLREADERS';
    const message = this.translate.get(text, { names: names.join(', '), smart_count: names.length });
    const answer = await this.dialog.confirm({ header: 'NOTFORALL', message, acceptText: 'POSTANYWAY', cancelText: 'CANCEL' });
    return answer === true;
  }

  private tellEmpty(): Promise<unknown> {
    return this.dialog.alert('NOTHINGTOPOST', 'EMPTYPOST', 'warning', 'energized');
  }

  private async isAnswered({ pollRef, pollIsLong }: Feed): Promise<boolean> {
    if (!pollRef || pollIsLong || this.network.isOffline()) return false;
    const filters = [[is('descriptionRef', 'eq', pollRef), is('status', 'eq', 'finished')]];
    const found = await firstValueFrom(this.broker.getCount({ collectionName: 'missions', filters })).catch(() => ({ count: 0 }));
    return found.count > 0;
  }

  private get untoldKey(): string {
    return `feeds.untold.${this.config.ownerOfWork}`;
  }
  private async keepUntold(entry: Untold): Promise<void> {
    await this.storage.set(this.untoldKey, [...(await this.readUntold()), entry]);
  }
  private async readUntold(): Promise<Untold[]> {
    return (await this.storage.get<Untold[]>(this.untoldKey)) ?? [];
  }
}

const hasContent = (post: Draft): boolean =>
  hasShortPoll(post) || isFilled(post.documents) || isFilled(post.poll) || CONTENT.some((name) => isFilled(post[name]));

/** The form of a short poll. A survey that the post only opens is a campaign of its own, which must not be overwritten. */
const ownPollOf = (known?: Feed): string | undefined => (known?.pollIsLong ? undefined : known?.pollRef);

/** The post as the form shows it: with texts in the user's language, and with the groups for which it is meant. */
function editable(post: Feed): Draft {
  const texts = Object.fromEntries(POLL_TEXTS.map((name) => [name, translateStoredText(post[name])]));
  const group = post.group?.length ? post.group : post.unvalidatedGroup;
  return { ...post, ...texts, group, poll: post.pollIsLong ? post.poll : undefined };
}

/** The day on which the post was published. A scheduled post that is no longer scheduled is published now. */
const firstDayOf = (known?: Feed): string | Date => {
  const day = known?.startDate;
  return day && (known.postType !== PostType.SCHEDULE || new Date(day) < new Date()) ? day : new Date();
};

/** The form shows the text in the user's language. If he has not changed it, the key of its translations stays. */
const keyOrText = (now: string | undefined, before: string | undefined): string | undefined =>
  before && now === translateStoredText(before) ? before : now;

/** The change of a field that is sent: nothing if it is the same, null if it was emptied. An unchanged text of a poll keeps its key. */
function changeOf(name: (typeof WRITTEN)[number], post: Draft, known: Feed): [string, unknown][] {
  const [before, after] = [known[name], post[name]];
  if (after === translateStoredText(before) || JSON.stringify(after) === JSON.stringify(before)) return [];
  return isFilled(before) || isFilled(after) || typeof after === 'boolean' ? [[name, after ?? null]] : [];
}

function mentionsIn(markup: string | undefined): Feed['mentions'] {
  if (!markup?.includes('<zux-mention-tag')) return [];
  const { body } = new DOMParser().parseFromString(markup, 'text/html');
  return Array.from(body.querySelectorAll<HTMLElement>('zux-mention-tag[data-id]'), ({ dataset, textContent }) => ({
    id: dataset['id'] as string,
    content: textContent,
  }));
}

/** Fields that few posts need: the form shows them under "advanced". */
// prettier-ignore
const RARE = [
  'language', 'poll', 'showCalendar', 'sticky', 'requireReadReceipts', 'enableTranslation', 'disableNotifications',
  'disableLikes', 'disableComments', 'disableSharing',
] satisfies (keyof Feed)[] as string[];

/** Text and photos come first. Only posts that have a title already show the field for it. */
function arranged(pages: FormPage[], { title, linkPreviews }: Draft, isAnswered: boolean): FormPage[] {
  const fixed = [...POLL_TEXTS, 'poll'] as string[];
  return pages.map((page) => ({
    ...page,
    items: page.items
      .filter((field) => field.name !== 'title' || title)
      .map((field) => ({
        ...field,
        advanced: RARE.includes(field.name),
        ...(field.name === 'description' && { linkPreviews, title: 'WHATSNEW2' }),
        ...(field.name === 'photosSrc' && { secondary: false }),
        ...(isAnswered && fixed.includes(field.name) && { readonly: true }),
      })),
  }));
}

/** Adds a note that says which post is shared. */
function withShared(pages: FormPage[], shared: Feed | undefined, translate: TranslateService): FormPage[] {
  if (!shared) return pages;
  const text = words(translateStoredText(shared.description || shared.title)).trim();
  const said = text.length > EXCERPT ? `${text.slice(0, EXCERPT).trimEnd()}…` : text;
  const lines = said ? [{ icon: 'share', text: said }] : [];
  const value = `**${translate.get('SHAREDPOSTOF', { name: userDisplayName(shared.user) })}**`;
  const note = { name: 'sharedNote', type: FormFieldType.information, value, lines } as FormField;
  return pages.map((page, index) => (index ? page : { ...page, items: [note, ...page.items] as FormPage['items'] }));
}
