/**
 * Conversations of colleagues. A line begins with its speaker, as a letter; with ">" it answers the line before. Words in brackets stand
 * for a photo, film, sound, file or GIF. An empty line ends the conversation.
 */
export interface SaidLine {
  /** The number of the speaker. */
  by: number;
  /**
   * Missing when the line is a medium. A line that does not fit the notation still gets a text,
   * but an empty one.
   */
  text?: string;
  /**
   * Both parts are strings, even where the second looks like a number: "[sound 14]" becomes
   * ['sound', '14'].
   */
  medium?: [kind: string, what: string];
  isReply: boolean;
}

/**
 * Blank lines separate the talks, and several in a row count as one gap, so no empty talk arises
 * between two others. Trimming first removes the line breaks just inside the backticks, which
 * would otherwise add a line without a speaker at each end. The order of talks and of lines is
 * kept.
 */
const read = (talks: string): SaidLine[][] =>
  talks
    .trim()
    .split(/\n\s*\n/)
    .map((talk) =>
      talk.split('\n').map((line) => {
        // The leading whitespace lets the talks be indented in the code. After the letter, and the
        // ">" if there is one, a space must follow. A line that does not match, for example one
        // that begins with "g", raises no error: the empty array lets the defaults apply, so it
        // becomes an empty text of speaker "a". A new speaker beyond "f" therefore needs a wider
        // range here.
        const [, speaker = 'a', answer, content = ''] = /^\s*([a-f])(>?) (.*)$/.exec(line) ?? [];
        // The brackets must enclose the whole content; a sentence with brackets in its middle
        // stays text. The first word is the kind and all the rest belongs together: "[photo
        // display spring]" gives "photo" and "display spring". Without a second word, the rest is
        // an empty string.
        const [, kind, what = ''] = /^\[(\w+) ?(.*)\]$/.exec(content) ?? [];
        // 97 is the character code of "a", so "a" becomes 0 and "c" becomes 2. The pattern above
        // admits only a to f, which keeps the number between 0 and 5.
        const by = speaker.charCodeAt(0) - 97;
        // The spread gives each line either a medium or a text, never both keys. The reply is only
        // a flag: "a> Lovely!" yields by 0 and isReply true, and whoever uses it has to take the
        // line before in the same talk as the one that is answered. Moving or inserting a line
        // above a reply thus changes what it answers.
        return { by, isReply: answer === '>', ...(kind ? { medium: [kind, what] } : { text: content }) };
      }),
    );

/** Conversations of two people. */
export const directTalks = read(`
  a Good morning! Is the delivery there yet?
  b Half of it. The second truck comes at two.
  a Then I move the window to this afternoon.
  b Good idea, I keep two people free.

  a How does the window look from the street?
  b [photo display spring]
  b The third plinth is still in the stock room.
  a> Lovely! Move the plant a little to the left, then the price shows.
  b [sound 14]
  a I'll bring it up in five minutes.

  a Could you swap Saturday with me?
  b Which one?
  a The 14th. My sister moves house.
  b Sure, if you take my Tuesday evening.
  a Deal, thank you!
  b [gif dancing-mug]

  a Do you have the small baskets left? A customer wants four.
  b Two here, and one with a scratch.
  a I take the two good ones.
  b They leave with the next run.

  a The till at the back asks for an update again.
  b Just press later, it installs itself at night.
  a And if it asks during the rush?
  b Then press later twice. Seriously.

  a Somebody left a phone in the fitting room.
  b Which colour?
  a Black, with a yellow cover.
  b She has called already. She comes at six.

  a Have you read the new shelf guide?
  b Not yet, where is it?
  a [file guide]
  b Thanks. Page 2 is exactly what we talked about.

  a We are out of gift paper & ribbons.
  b All colours?
  a Only the green is left.
  b I order today, it is here on Thursday.
  a Until then we say green is the new red.

  a If stock<5 on the honey, call me before you order.
  b We have seven.
  a Then wait until Friday.

  a Can you look at this shelf? Something is off.
  b [photo shelf honey]
  a> The big jars hide the small ones.
  b You are right. Turned around it looks better.
  b [photo shelf jars]
  a Perfect.

  a Who opens tomorrow?
  b I do. The key is at the bakery.
  a Great, I come at nine then.

  a The lady from Annecy was here again.
  b The one with the dog?
  a Yes. She bought the lamp after all!
  b [gif jumping-lamp]

  a Your audit went really well. 94 points.
  b Where did we lose the six?
  a Two price cards and the fire door.
  b The fire door again… I put up a sign.

  a Is the heating broken at your place, too?
  b No, but ours makes a noise like a kettle.
  a Could you send the number of the technician?
  b 04 72 00 11 22, ask for Denis.

  a Three people asked for the blue mug today.
  b It comes back in March.
  a Can we reserve them?
  b Write their names on the list at the till.

  a Quick question: do returns need the box?
  b No, only the receipt number.
  a Even for lamps?
  b Lamps with the bulb, please.

  a I have finished the mission about the summer window.
  b Already? It was published an hour ago.
  a It was a quiet hour.

  a Are you in the meeting at ten?
  b Yes, I bring the figures for the region.
  a And I bring croissants.
  b Then nobody will look at my figures.

  a [photo delivery pallets]
  a Four pallets, all complete.
  b That was fast. Nothing broken?
  a One candle. I send the photo with the form.

  a Look at this film, it shows how the shelf is filled in two minutes.
  a [film shelf]
  b We need twelve minutes for that…
  a The secret is in the first ten seconds.

  a Thank you for yesterday, without you the queue would still be there.
  b You would have done the same!
  a [gif dancing-plant]

  a The new colleague starts on Monday. Can you show her the stock room?
  b With pleasure. Does she know the scanner?
  a Not yet. There is a short course for it.
  b I send it to her.

  a We sold more soap today than in the whole last month.
  b What happened?
  a We put it next to the till.
  b Stolen for tomorrow.

  a Are the price cards for Monday printed?
  b They are in the top drawer, sorted by aisle.
  a You are an angel.
`);

/** Conversations in a team. */
export const teamTalks = read(`
  a Who has the key to the stock room?
  b It hangs behind the door.
  a> Found it. It was in my pocket.
  c Every single time…

  a The garland came this morning. Who puts it up before the rush?
  b I can do it at two.
  c I hold the ladder.
  b [photo display garland]
  b [photo display plinths]
  a Beautiful. Move the plant a little to the left, then the price shows.

  a New opening hours from Monday: 9:30 to 19:00.
  b Also on Saturdays?
  a Saturdays stay as they are.
  c Noted, the sign is changed.

  a I am looking for one more person from 14 to 18 on Saturday.
  b I can until five.
  c And I come from five on.
  a Solved, thank you!

  a [file guide]
  a This is the new guide for the shelves. Page 2 is the important one.
  b Is there a version for the small shops?
  a Use the left column there.

  a Our cheese counter has its own sound now:
  a [sound 21]
  b Please make it stop.
  c I like it!

  a What sells best next to the till at your place?
  b Soap, by far.
  c Candles until Christmas, then nothing.
  d We have tried chocolate. The team has eaten it.

  a The parcel with the lamps is missing. Did anybody get two?
  b We have one too many!
  a Could you send it back with the next truck?
  b It leaves at four.

  a Reminder: the photos for the window are due tonight.
  b Ours are in.
  c Five minutes…
  c [photo display night]
  a Thank you all, every store has sent them.

  a A customer asks whether the blue mug can go into the dishwasher.
  b Yes. The gold one cannot.
  c Unless you want a white one.

  a Best Saturday of the year. Thank you, everybody!
  b [gif dancing-basket]
  c [gif jumping-mug]
  d My feet disagree.

  a The truck is late, it stands in Valence.
  b How late?
  a About two hours.
  c Then we begin with the window.

  a Who can explain the new return form to me?
  b Three questions, the receipt number is the only new one.
  a And without a receipt?
  b Then the name and the day. The till finds it.

  a Fire drill tomorrow at 8:45, before we open.
  b In the rain?
  a Also in the rain.

  a How do you keep the plants alive in the window?
  b We swap them every Monday.
  c Ours are made of silk, and nobody has noticed.
`);
