/** Draws products as a catalogue shows them: one thing on a soft ground. */
import { backdrop, drawing, hexColour, tint } from './svg';

/**
 * Builds the markup of one product from the name of its shape and a colour. product prepares the
 * colour and the ground, thing adds a shadow and looks up the drawing function in SHAPES, and that
 * function returns its parts from back to front, some of them in tints of the colour. scenes.ts
 * uses thing as well and places the same 600 by 600 drawing at smaller scales, so a change to a
 * shape shows there too.
 */
type Shape = (colour: string) => string;

/** Each shape is drawn around the point (300, 300) and stands at the height 470. */
const SHAPES: Record<string, Shape> = {
  // The glass is 190 wide and the content 170, which leaves a rim of 10 at the sides and at the
  // bottom: 262 + 172 + 26 = 460 against 470.
  jar: (c) => `
    <rect x="205" y="210" width="190" height="260" rx="34" fill="#fff" opacity=".75"/>
    <path d="M215 262h170v172a26 26 0 0 1-26 26H241a26 26 0 0 1-26-26z" fill="${c}"/>
    <rect x="213" y="160" width="174" height="56" rx="12" fill="${tint(c, -0.45)}"/>
    <rect x="205" y="310" width="190" height="92" fill="#fffaf0"/>
    <circle cx="300" cy="356" r="26" fill="${c}"/><path d="M300 338q22 16 0 36-22-20 0-36z" fill="#fffaf0"/>`,
  bottle: (c) => `
    <path d="M268 120h64v80c0 30 46 40 46 96v140a34 34 0 0 1-34 34h-88a34 34 0 0 1-34-34V296c0-56 46-66 46-96z" fill="${c}"/>
    <path d="M268 120h20v84c0 34-46 46-46 94v172h14a34 34 0 0 1-34-34V296c0-56 46-66 46-96z" fill="#fff" opacity=".25"/>
    <rect x="260" y="98" width="80" height="34" rx="8" fill="${tint(c, -0.5)}"/>
    <rect x="222" y="318" width="156" height="96" fill="#fffaf0"/>
    <path d="M250 350h100M250 378h64" stroke="${c}" stroke-width="10" stroke-linecap="round"/>`,
  bag: (c) => `
    <path d="M196 176l14-26h180l14 26 8 278a18 18 0 0 1-18 18H206a18 18 0 0 1-18-18z" fill="${c}"/>
    <path d="M196 176h208l-2-26H198z" fill="${tint(c, -0.3)}"/><path d="M196 176h208v14H196z" fill="#fff" opacity=".35"/>
    <circle cx="300" cy="312" r="66" fill="#fffaf0"/>
    <path d="M272 336c-20-30 4-66 38-62 22 34 0 66-38 62zm4-6l34-48" fill="${tint(c, -0.2)}" stroke="#fffaf0" stroke-width="7"/>
    <path d="M238 414h124" stroke="#fffaf0" stroke-width="12" stroke-linecap="round"/>`,
  // The handle is painted first, so that the body, which reaches to 394, covers its ends at 382.
  // Its arc spans 116 with a radius of 52; SVG enlarges a radius that is too small, here to 58.
  mug: (c) => `
    <path d="M382 268h30a52 52 0 0 1 0 116h-30" fill="none" stroke="${tint(c, -0.18)}" stroke-width="26"/>
    <path d="M190 226h204v196a48 48 0 0 1-48 48H238a48 48 0 0 1-48-48z" fill="${c}"/>
    <ellipse cx="292" cy="226" rx="102" ry="24" fill="${tint(c, 0.45)}"/><ellipse cx="292" cy="230" rx="84" ry="16" fill="#5a3a28"/>
    <path d="M258 180c-16-26 18-32 4-62M306 180c-16-26 18-32 4-62" fill="none" stroke="#fff" stroke-width="11" stroke-linecap="round" opacity=".8"/>
    <path d="M190 330h204" stroke="#fff" stroke-width="16" opacity=".4"/>`,
  // The first path is the whole outline in the plain colour; tints for the left side and the top
  // go over it, and what stays visible is the right side. thing falls back on this shape, so the
  // key has to stay.
  box: (c) => `
    <path d="M176 208l124-48 124 48v210l-124 52-124-52z" fill="${c}"/>
    <path d="M176 208l124 48v214l-124-52z" fill="${tint(c, -0.16)}"/><path d="M176 208l124-48 124 48-124 48z" fill="${tint(c, 0.35)}"/>
    <path d="M236 184l124 50v52l24-9v-52L260 175z" fill="#fffaf0"/>
    <path d="M326 384l70-28M326 414l40-16" stroke="#fffaf0" stroke-width="11" stroke-linecap="round"/>`,
  // The wick goes down to 232 and the wax, painted later, starts at 216, so no gap shows. The
  // flame keeps its colours whatever colour is passed.
  candle: (c) => `
    <path d="M300 128c34 38 22 66 0 66s-34-28 0-66z" fill="#fcae49"/><path d="M300 156c14 18 10 32 0 32s-14-14 0-32z" fill="#fff3c9"/>
    <path d="M300 188v44" stroke="#2b2326" stroke-width="7" stroke-linecap="round"/>
    <rect x="200" y="226" width="200" height="244" rx="26" fill="${c}"/><ellipse cx="300" cy="236" rx="94" ry="20" fill="${tint(c, 0.6)}"/>
    <rect x="238" y="300" width="124" height="108" rx="8" fill="#fffaf0"/><path d="M262 336h76M274 366h52" stroke="${c}" stroke-width="9" stroke-linecap="round"/>`,
  // The leaves meet between 330 and 336, behind the rim that starts at 310, so the pot has to come
  // last.
  plant: (c) => `
    <g fill="#3aa76d"><path d="M296 330C180 320 160 214 172 176c84 6 130 70 124 154z"/><path d="M304 330c116-10 136-116 124-154-84 6-130 70-124 154z"/></g>
    <path d="M300 336c-66-76-40-184 0-220 40 36 66 144 0 220z" fill="#2b8455"/><path d="M300 336V160" stroke="#6fd3a0" stroke-width="6"/>
    <path d="M204 326h192l-22 128a20 20 0 0 1-20 16H246a20 20 0 0 1-20-16z" fill="${c}"/><rect x="194" y="310" width="212" height="42" rx="10" fill="${tint(c, 0.2)}"/>`,
  bread: (c) => `
    <path d="M150 352c0-92 70-132 150-132s150 40 150 132c0 62-30 116-66 118H216c-36-2-66-56-66-118z" fill="${c}"/>
    <path d="M168 350c0-80 62-112 132-112 60 0 116 24 128 84-60-44-170-50-260 28z" fill="#fff" opacity=".25"/>
    <g stroke="#fff3dc" stroke-width="16" stroke-linecap="round"><path d="M226 300l40 58M290 286l40 64M352 296l34 56"/></g>`,
  cheese: (c) => `
    <path d="M140 330l250-120c44 12 70 62 70 120z" fill="${tint(c, 0.3)}"/><path d="M140 330h320v124a16 16 0 0 1-16 16H156a16 16 0 0 1-16-16z" fill="${c}"/>
    <g fill="${tint(c, -0.16)}"><circle cx="210" cy="404" r="24"/><circle cx="310" cy="374" r="18"/><circle cx="390" cy="420" r="28"/><ellipse cx="350" cy="286" rx="26" ry="14"/></g>`,
  cushion: (c) => `
    <path d="M160 176c92 22 188 22 280 0 14 8 18 14 20 24-22 84-22 158 0 244-2 12-8 18-20 24-92-22-188-22-280 0-12-6-18-12-20-24 22-86 22-160 0-244 2-10 6-16 20-24z" fill="${c}"/>
    <g fill="none" stroke="#fff" stroke-width="14" opacity=".45"><path d="M170 262q130 26 260 0M166 322h268M170 382q130-26 260 0"/></g>`,
  lamp: (c) => `
    <path d="M300 300v152" stroke="#2f3a56" stroke-width="16"/><ellipse cx="300" cy="460" rx="76" ry="16" fill="#2f3a56"/>
    <path d="M236 132h128l66 176H170z" fill="${c}"/><path d="M236 132h40l-40 176h-66z" fill="#fff" opacity=".3"/><ellipse cx="300" cy="308" rx="130" ry="16" fill="#fff3c9"/>`,
  // The rim comes last and covers 274 to 308, which hides the ends of the handle and of the
  // upright strands at 296.
  basket: (c) => `
    <path d="M196 296c0-180 208-180 208 0" fill="none" stroke="${tint(c, -0.3)}" stroke-width="20"/>
    <path d="M156 290h288l-34 164a20 20 0 0 1-20 16H210a20 20 0 0 1-20-16z" fill="${c}"/>
    <g stroke="${tint(c, -0.22)}" stroke-width="10"><path d="M166 336h268M174 382h252M184 428h232M236 296l12 170M300 296v170M364 296l-12 170"/></g>
    <rect x="144" y="274" width="312" height="34" rx="14" fill="${tint(c, 0.2)}"/>`,
  // Two bars start at 316, one 150 and one 110 high, so 40 of the first stay visible as the lower
  // edge.
  soap: (c) => `
    <rect x="150" y="316" width="300" height="150" rx="44" fill="${c}"/><rect x="150" y="316" width="300" height="110" rx="44" fill="${tint(c, 0.3)}"/>
    <ellipse cx="300" cy="370" rx="88" ry="30" fill="none" stroke="#fff" stroke-width="9"/>
    <g fill="#fff" opacity=".75"><circle cx="220" cy="256" r="34"/><circle cx="284" cy="212" r="20"/><circle cx="346" cy="250" r="26"/><circle cx="318" cy="160" r="12"/></g>`,
  book: (c) => `
    <path d="M182 140h220a20 20 0 0 1 20 20v290H200a22 22 0 0 1-22-22z" fill="${tint(c, -0.35)}"/>
    <path d="M196 428a16 16 0 0 0 16 30h210v-34H212z" fill="#fffaf0"/><path d="M200 132h222v290H206a28 28 0 0 0-28 24V154a22 22 0 0 1 22-22z" fill="${c}"/>
    <path d="M206 132v290" stroke="#000" stroke-width="6" opacity=".12"/>
    <circle cx="316" cy="238" r="46" fill="#fffaf0" opacity=".9"/><path d="M262 330h108M282 360h68" stroke="#fffaf0" stroke-width="12" stroke-linecap="round"/>`,
  // The ribbon hangs down to 504, below the ground at 470; product still shows it, as 504 × 1.16 −
  // 54 is about 531 of 600.
  notebook: (c) => `
    <rect x="184" y="134" width="240" height="336" rx="16" fill="${tint(c, -0.3)}"/><rect x="196" y="126" width="232" height="332" rx="16" fill="${c}"/>
    <path d="M378 126h22v332h-22z" fill="${tint(c, -0.4)}"/><rect x="226" y="186" width="126" height="64" rx="6" fill="#fffaf0"/>
    <path d="M244 210h88M244 230h52" stroke="${c}" stroke-width="7" stroke-linecap="round"/>
    <path d="M260 458v46l12-12 12 12v-46z" fill="#fc459e"/>`,
  // Drawn upright and then turned by 38 degrees about (300, 300), which takes the tip from (300,
  // 462) to about (200, 428). The written line stands outside the group and is not turned.
  pen: (c) => `
    <g transform="rotate(38 300 300)"><path d="M276 116h48v270l-24 76-24-76z" fill="${c}"/><path d="M276 386h48l-24 76z" fill="#f0c2a0"/><path d="M292 436h16l-8 26z" fill="#2b2326"/>
    <rect x="276" y="116" width="48" height="52" rx="10" fill="${tint(c, -0.4)}"/><path d="M288 168v218" stroke="#fff" stroke-width="9" opacity=".4"/></g>
    <path d="M150 470c40-22 60 14 92-6s44-10 60 2" fill="none" stroke="${c}" stroke-width="9" stroke-linecap="round"/>`,
  // The pencils stand 46 apart and are 36 wide, from 212 to 386. Colours and tops go by the same
  // index: a fifth colour without a fifth top would put NaN into the path. The cup comes later and
  // hides the lower ends.
  pencils: (c) => `
    ${['#fcae49', '#fc459e', '#276ef1', '#3aa76d']
      .map((colour, index) => {
        const x = 212 + index * 46;
        const top = [150, 118, 164, 132][index]!;
        return `<path d="M${x} ${top + 44}l18-44 18 44v180h-36z" fill="${colour}"/><path d="M${x + 12} ${top + 16}l6-16 6 16z" fill="#2b2326"/>`;
      })
      .join('')}
    <path d="M194 286h212l-14 168a18 18 0 0 1-18 16H226a18 18 0 0 1-18-16z" fill="${c}"/><path d="M198 330h204M204 398h192" stroke="#fff" stroke-width="12" opacity=".35"/>`,
  globe: (c) => `
    <path d="M204 168a136 136 0 1 0 196 188" fill="none" stroke="#b07a45" stroke-width="16"/><circle cx="312" cy="252" r="116" fill="${c}"/>
    <path d="M240 190c40-40 70-8 66 22s-44 20-52 48-36-10-46-30 12-24 32-40zM330 268c36-20 76 4 62 40s-40 46-56 34-32-60-6-74z" fill="#6fd3a0"/>
    <path d="M300 396v56" stroke="#b07a45" stroke-width="16"/><ellipse cx="300" cy="460" rx="86" ry="16" fill="#b07a45"/>`,
  // The flap meets at (311, 348), so the seal at (311, 346) sits on its tip; the parts of the
  // envelope turn together by 6 degrees.
  cards: (c) => `
    <g transform="rotate(-10 300 320)"><rect x="160" y="180" width="250" height="180" rx="12" fill="${tint(c, 0.5)}"/></g>
    <g transform="rotate(6 300 340)"><rect x="176" y="232" width="270" height="196" rx="12" fill="#fffaf0"/><path d="M176 244l135 104 135-104" fill="none" stroke="${c}" stroke-width="12"/><circle cx="311" cy="346" r="24" fill="${c}"/></g>`,
  backpack: (c) => `
    <path d="M244 158c0-70 112-70 112 0" fill="none" stroke="${tint(c, -0.35)}" stroke-width="18"/>
    <path d="M178 270c0-80 50-122 122-122s122 42 122 122v166a34 34 0 0 1-34 34H212a34 34 0 0 1-34-34z" fill="${c}"/>
    <rect x="212" y="330" width="176" height="120" rx="20" fill="${tint(c, -0.18)}"/><path d="M212 366h176M230 244h140" stroke="#fffaf0" stroke-width="10" stroke-linecap="round"/>`,
};

/** The thing alone, 600 wide and high, for drawings that show several things. */
export function thing(shape: string, colour: string): string {
  // An unknown shape becomes a box. The colour goes into the markup as it is, so callers pass a
  // form that SVG understands, such as '#d9574a'.
  return `<ellipse cx="300" cy="472" rx="150" ry="16" fill="#1a1a2e" opacity=".1"/>${(SHAPES[shape] ?? SHAPES['box']!)(colour)}`;
}

export function product(shape: string, colour: string): string {
  // A drawing name carries the colour without '#', as in drawn-product-mug-7577ff, so it passes
  // through hexColour first.
  const main = hexColour(colour);
  const ground = backdrop(600, 600, tint(main, 0.9), tint(main, 0.74));
  // Enlarges the thing about its middle: 300 × 1.16 − 48 = 300 across, while the ground height of
  // 470 comes to about 491 of 600.
  return drawing(600, 600, `${ground}<g transform="translate(-48 -54) scale(1.16)">${thing(shape, main)}</g>`);
}
