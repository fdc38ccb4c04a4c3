/*
 * Measures how long a typed letter takes in a chat of up to 2,000 made-up messages. `open` builds
 * a new chat with a composer in its slot and lets it settle; `type` then writes a sentence into it
 * letter by letter and removes the chat, so that the next measurement has only its own on the
 * page.
 */
import type { ChatMessageDisplay } from '@design-system/chat/chat-message-display';
import '@design-system/chat/composer/zux-input-bar';
import type { ZuxInputBarComponent } from '@design-system/chat/composer/zux-input-bar';
import '@design-system/chat/zux-chat';
import type { ZuxChat } from '@design-system/chat/zux-chat';
import '@design-system/foundation/components/zux-app';
import { queryShadowSelector } from '@helpers/dom';
import '@forms/inputs/zux-form-text-area';
import { nextFrame } from './next-frame';
import type { Works } from './page';

const LETTERS = 'The big jars hide the small ones';

const root = document.body.appendChild(document.createElement('app-root'));
root.className = 'mobile';
const app = root.appendChild(document.createElement('zux-app'));

const messages = Array.from({ length: 2000 }, (_, number): ChatMessageDisplay => {
  // Dividing by 10,000 gives milliseconds, so neighbours are 600,000,000 / 10,000 = 60,000 ms, or
  // one minute, apart. The numbers are above the largest safe integer, but even ones are still
  // exact up to 2 ** 54, and these are all even.
  const timetoken = String(17_900_000_000_000_000 + number * 600_000_000);
  const time = new Date(Number(timetoken) / 10_000);
  // The phrase is repeated 0 to 5 times, so the messages differ in length.
  const content = `Message ${number}: ${'the window is ready '.repeat(number % 6)}`;
  return { content, type: 'text', timetoken, time, isAlternate: number % 3 === 0, sender_id: String(number % 3) };
});

async function open(count: number): Promise<ZuxChat> {
  const chat = document.createElement('zux-chat') as ZuxChat;
  chat.style.cssText = 'display:flex;height:800px';
  chat.messages = messages.slice(0, count);
  const composer = document.createElement('zux-input-bar') as ZuxInputBarComponent;
  composer.slot = 'input-bar';
  composer.advancedOptions = { allowUrlPreview: true };
  chat.append(composer);
  app.append(chat);
  for (let frame = 0; frame < 20; frame++) await nextFrame();
  return chat;
}

/** The median of the milliseconds from typing a letter until it is shown, below `count` messages. */
async function type(count: number): Promise<number> {
  const chat = await open(count);
  const box = queryShadowSelector<HTMLElement>(chat.querySelector('zux-input-bar') as Element, 'p');
  if (!box) throw new Error('There is nowhere to write');
  box.focus();
  const times: number[] = [];
  for (const letter of LETTERS) {
    await nextFrame();
    const start = performance.now();
    // The command edits whatever has the focus, hence `focus` above, and it fires input events as
    // real typing does.
    document.execCommand('insertText', false, letter);
    // Let the chat react to the letter, then make the browser lay everything out.
    await Promise.resolve();
    // Asking for the box forces the layout at once instead of in the next frame.
    chat.getBoundingClientRect();
    await new Promise((resolve) => setTimeout(resolve));
    times.push(performance.now() - start);
  }
  chat.remove();
  // The sentence has 32 characters, so this takes index 16, the upper of the two middle times.
  return times.sort((a, b) => a - b)[times.length >> 1];
}

export const works: Works = { type: (count = 0) => type(count) };
