/** How the choice field draws an option in each of its displays, and how it shows an answer that can only be read. */
import { html, nothing } from 'lit';
import { loadElement } from '@design-system/element-registry';
import { type ValueLook, lookOf, storedValueOf, titleOfChoice } from '@design-system/foundation/fields/choices';
import { userMarkup } from '@design-system/foundation/fields/user-markup';
import { isEmptyValue } from '@helpers/objects';
import { tintSvgElement } from '@helpers/svg-tint';
import { translateKey } from '@helpers/texts';
import '@design-system/foundation/components/zux-icon';

export interface CardChoice {
  value?: unknown;
  title?: string;
  description?: string;
  /** The heading above the first card of a group. */
  group?: string;
  icon?: string;
  /** The address of an animation. */
  lottie?: string;
  image?: string;
  emoji?: string;
  hideCheckbox?: boolean;
}
export interface PictureChoice {
  text?: string;
  image?: string;
}

/** The value that a card stands for: its `value`, else its title. */
export const cardValueOf = (choice: unknown): unknown =>
  choice !== null && typeof choice === 'object' ? (choice as CardChoice).value || (choice as CardChoice).title : choice;

/** The value that a picture stands for: its caption, else its address. */
export const pictureValueOf = (choice: unknown): unknown => {
  const { text, image } = (choice ?? {}) as PictureChoice;
  return text || storedValueOf(choice) || image;
};

export const iconOf = (choice: unknown, icons: ValueLook[] | undefined): string | undefined =>
  (choice as { icon?: string } | null)?.icon || lookOf(icons, storedValueOf(choice));

export function renderButton(title: string, icon: string | undefined) {
  return html`
    ${
      icon
        ? html`
            <zux-icon name=${icon} size="small"></zux-icon>
          `
        : nothing
    }
    <span class="title">${title}</span>
  `;
}

/** Whether the cards show pictures or animations. Then the chosen card is marked by its colour only, without a box. */
export const isPictureSet = (choices: readonly unknown[]): boolean => {
  const [first] = choices as CardChoice[];
  return Boolean(first && typeof first === 'object' && ('image' in first || 'lottie' in first));
};

interface CardLook {
  title: string;
  /** In pixels; 0 means no limit. */
  maxWidth: number;
  hasMark: boolean;
}

export function renderCard(choice: CardChoice, isSelected: boolean, { title, maxWidth, hasMark }: CardLook) {
  const { icon, lottie, image, emoji, description, hideCheckbox } = choice;
  // The player of animations only loads when a card needs it.
  if (lottie) void loadElement('zux-lottie');
  if (image) void loadElement('zux-img');
  return html`
    ${
      icon
        ? html`
            <zux-icon name=${icon} size="extra-large"></zux-icon>
          `
        : nothing
    }
    ${
      lottie
        ? html`
            <zux-lottie class="picture" type=${lottie} autoplay loop></zux-lottie>
          `
        : nothing
    }
    ${
      image
        ? html`
            <zux-img class="picture" contained src=${image} .svgOptions=${{ afterLoad: tint }}></zux-img>
          `
        : nothing
    }
    ${
      emoji
        ? html`
            <span class="emoji">${emoji}</span>
          `
        : nothing
    }
    <span class="title" style=${maxWidth > 0 ? `max-width:${maxWidth}px` : nothing}>${title}</span>
    ${
      description
        ? html`
            <span class="description">${translateKey(description)}</span>
          `
        : nothing
    }
    ${
      hasMark && !hideCheckbox
        ? html`
            <span class="mark round ${isSelected ? 'on' : ''}"></span>
          `
        : nothing
    }
  `;
}
const tint = (svg: SVGElement): void => tintSvgElement(svg);

interface Tile {
  isSelected: boolean;
  isPdf: boolean;
  /** The picture has a box in which it can be chosen. */
  hasMark: boolean;
  open?: (event: Event) => void;
}

export function renderPicture({ text, image }: PictureChoice, { isSelected, isPdf, hasMark, open }: Tile) {
  void loadElement('zux-img');
  const title = titleOfChoice(text);
  return html`
    <zux-img class="picture" src=${image ?? ''} alt=${title} .cloudinaryOptions=${{ pad: true }} ?scaled-up=${isPdf}></zux-img>
    ${
      hasMark
        ? html`
            <span class="mark ${isSelected ? 'on' : ''}"></span>
          `
        : nothing
    }
    ${
      open
        ? html`
            <button type="button" class="zoom" aria-label=${`${translateKey('EXPAND')}: ${title}`} @click=${open}>
              <zux-icon name="maximize" size="small"></zux-icon>
            </button>
          `
        : nothing
    }
    <span class="title">${title}</span>
  `;
}

/** The CSS class that marks a value as correct or wrong; undefined for a question without correct answers. */
export function gradeOf(value: unknown, answer: readonly unknown[] | null | undefined): string | undefined {
  const correct = (answer ?? []).map(pictureValueOf).filter((entry) => !isEmptyValue(entry));
  if (!correct.length) return undefined;
  return correct.includes(value) ? 'correct-answer' : 'wrong-answer';
}

export function renderAnswer(title: string, grade: string | undefined, color: string | undefined) {
  const icon = grade === 'correct-answer' ? 'check' : 'cross';
  return html`
    <p class=${grade ?? nothing} style=${color ? `--chosen:${color}` : nothing}>
      ${
        grade
          ? html`
              <zux-icon
                name=${icon}
                size="small"
                role="img"
                aria-label=${translateKey(grade === 'correct-answer' ? 'CORRECTANSWER' : 'WRONGANSWER')}
              ></zux-icon>
            `
          : nothing
      }
      <span>${userMarkup(title)}</span>
    </p>
  `;
}
