/** All facts about a course, for people at a desk: what its summary has no room for. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { typedMarkdown } from '../foundation/fields/user-markup';
import { baseStyles } from '../foundation/theme/base-styles';
import { css } from '../foundation/theme/css';
import { ZuxElement } from '../foundation/zux-element';
import { type CourseRecord, type PlanRecord, lessonsText } from '../cards/learning/course-card';
import { iconOf } from '../cards/entries/record-parts';
import '../widgets/zux-tag';

/**
 * Every field is optional, but a badge without `_id` never reaches the page, because `render` uses
 * the id to tell badges apart.
 */
interface Badge {
  _id?: string;
  title?: string;
  icon?: string;
  color?: string;
}
/**
 * One entry stands for one lesson. `sectionUid` decides which section it is counted in, while
 * `section` only supplies the title.
 */
interface LessonPart {
  section?: string;
  sectionUid?: string;
  badge?: Badge | null;
}
/**
 * Both the wrapper objects and their titles may be absent or null, so reads need optional chaining
 * at each step. Because the added fields are optional, a plain `PlanRecord` can be assigned to
 * this type as well.
 */
interface DescribedPlan extends PlanRecord {
  coursecategory?: { title?: string } | null;
  competency?: { title?: string | null } | null;
}

@customElement('zux-course-detail')
export class ZuxCourseDetailComponent extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: grid;
        align-content: start;
        gap: var(--spacing-24);
        min-width: 0;
      }
      h3 {
        margin: 0 0 var(--spacing-08);
        font-size: var(--font-size-16);
        font-weight: var(--font-weight-900);
      }
      .about {
        max-width: 40rem;
        line-height: 1.5;
        overflow-wrap: anywhere;
      }
      .about > * {
        margin-block: 0;
      }
      .about > * + * {
        margin-top: var(--spacing-08);
      }
      dl {
        display: grid;
        gap: var(--spacing-08);
        margin: 0;
      }
      dl div {
        display: flex;
        justify-content: space-between;
        gap: var(--spacing-16);
        padding-block: var(--spacing-08);
        border-bottom: var(--border-width-01) solid var(--line);
      }
      dd {
        margin: 0;
        color: var(--ink-soft);
      }
      .badges {
        display: flex;
        flex-wrap: wrap;
        gap: var(--spacing-16);
      }
      .badge {
        display: grid;
        justify-items: center;
        gap: var(--spacing-04);
        font-size: var(--font-size-14);
      }
    `,
  ];

  @property({ attribute: false }) course?: CourseRecord | null;
  /**
   * Takes precedence over the plan inside `course`; passing either one is enough for the page to
   * render.
   */
  @property({ attribute: false }) plan?: DescribedPlan | null;
  @property() planDueDate?: string;
  @property({ attribute: false }) lessons: LessonPart[] = [];

  protected override render() {
    // The annotation matters: `course.plan` is read here as a `DescribedPlan`, which is what lets
    // the category and competency be looked up on it. With neither source there is nothing to
    // describe and the host stays empty.
    const plan: DescribedPlan | null | undefined = this.plan ?? this.course?.plan;
    if (!plan) return nothing;
    // The order here is the order of the rows. A null competency title is turned into undefined to
    // fit the tuple type.
    const facts: [string, string | undefined][] = [
      ['COURSECATEGORY', plan.coursecategory?.title],
      ['COMPETENCY', plan.competency?.title ?? undefined],
      ['DUEDATE', this.planDueDate],
    ];
    // Drops facts that are undefined or empty, so no row shows a bare label. The filter does not
    // narrow the type, which is why the row still falls back with `value ?? ''`.
    const known = facts.filter(([, value]) => value);
    // Several lessons may carry the same badge, so the map keeps one per `_id`. For badges a, b, a
    // the result is a, b: a repeated key stays at its first position but takes the later object.
    const badges = new Map(this.lessons.flatMap(({ badge }) => (badge?._id ? [[badge._id, badge] as const] : [])));
    return html`
      ${
        plan.description
          ? html`
              <section>
                <h3>${translateKey('ABOUTTHECOURSE')}</h3>
                <div class="about" dir="auto">${typedMarkdown(translateStoredText(plan.description))}</div>
              </section>
            `
          : nothing
      }
      ${
        known.length
          ? html`
              <dl>${known.map(([key, value]) => this.renderRow(translateKey(key), translateStoredText(value ?? '')))}</dl>
            `
          : nothing
      }
      ${
        this.lessons.length
          ? html`
              <section>
                <h3>${translateKey('LESSONS')}</h3>
                <dl>${this.sections.map(([title, count]) => this.renderRow(title, lessonsText(count)))}</dl>
              </section>
            `
          : nothing
      }
      ${
        badges.size
          ? html`
              <section>
                <h3>${translateKey('BADGESTOWIN')}</h3>
                <div class="badges">${[...badges.values()].map((badge) => this.renderBadge(badge))}</div>
              </section>
            `
          : nothing
      }
    `;
  }

  /** The sections of the course, each with the number of its lessons. */
  private get sections(): [title: string, count: number][] {
    // A map keeps the order in which keys were first added, so sections appear in the order of
    // their first lessons, even when lessons of one section are not adjacent.
    const counts = new Map<string, [string, number]>();
    for (const { sectionUid = '', section } of this.lessons) {
      // The title comes from the first lesson seen for the uid; later titles are ignored. Lessons
      // without a uid share one group. Two lessons of "Intro" and one with neither uid nor title
      // give ["Intro", 2] and [the text of LESSONS, 1].
      const [title, count] = counts.get(sectionUid) ?? [translateStoredText(section ?? '') || translateKey('LESSONS'), 0];
      counts.set(sectionUid, [title, count + 1]);
    }
    return [...counts.values()];
  }

  /**
   * Expects both texts already translated, since section titles are stored texts and fact labels
   * are keys. Each cell has its own `dir="auto"`, so a label and its value can run in different
   * directions.
   */
  private renderRow(title: string, value: string) {
    return html`
      <div>
        <dt dir="auto">${title}</dt>
        <dd dir="auto">${value}</dd>
      </div>
    `;
  }

  private renderBadge({ title, icon, color }: Badge) {
    return html`
      <div class="badge">
        <zux-tag size="extra-large" .icon=${iconOf(icon)} .customColor=${color}></zux-tag>
        <span dir="auto">${translateStoredText(title ?? '')}</span>
      </div>
    `;
  }
}
