// Landscapes as SVG, so that pictures of the editor show an edit and no test card. They are wider than a tall film, which
// pans over them.

import { whiteNoise } from '../support/noisySpeech';

/**
 * A film is 1080 x 1920, so the width leaves 420 pixels to pan over and the height none. Anything
 * smaller would break the crop in sampleEdit.
 */
export const SCENE = { width: 1500, height: 1920 };
const SEA_Y = 1090;

/** The same in every run. */
let noise = whiteNoise();
/**
 * Reckons with noise from -1 to 1: -1 gives the least, 0 the middle, 1 the most. Each call uses up
 * one number, so adding or moving a call changes everything drawn after it.
 */
const between = (least: number, most: number) => least + ((noise() + 1) / 2) * (most - least);

const many = (count: number, draw: (at: number) => string) =>
  Array.from({ length: count }, (_, at) => draw(at)).join('');
const shape = (path: string, fill: string, opacity = 1) =>
  `<path d="${path}" fill="${fill}" opacity="${opacity}"/>`;
const circle = (x: number, y: number, radius: number, fill: string, opacity = 1) =>
  `<circle cx="${x}" cy="${y}" r="${radius}" fill="${fill}" opacity="${opacity}"/>`;
/**
 * The round caps reach half the width beyond both ends, so the mark is longer than its length by
 * one width.
 */
const line = (x: number, y: number, length: number, width: number, color: string, opacity: number) =>
  `<path d="M${x} ${y}h${length}" stroke="${color}" stroke-width="${width}" stroke-linecap="round" opacity="${opacity}"/>`;
/**
 * Translating comes before scaling, so x and y are in the units of the landscape and the parts
 * grow around their own origin.
 */
const place = (x: number, y: number, scale: number, ...parts: string[]) =>
  `<g transform="translate(${x} ${y}) scale(${scale})">${parts.join('')}</g>`;

/** Fills everything from a height down. The last colour is reached at this share of it. */
function plane(y: number, end: number, ...colors: string[]): string {
  // The colours are spread evenly up to the end: four of them with an end of 0.58 stand at 0,
  // 0.19, 0.39 and 0.58, and the last one holds from there down. It takes at least two colours, as
  // one would divide by zero.
  const stops = colors.map((color, at) => {
    return `<stop offset="${(end * at) / (colors.length - 1)}" stop-color="${color}"/>`;
  });
  // The height is part of the id, so sky and sea in one drawing keep their own gradients. Two
  // planes from the same height would share an id.
  const gradient = `<linearGradient id="from${y}" x2="0" y2="1">${stops.join('')}</linearGradient>`;
  return gradient + shape(`M0 ${y}H${SCENE.width}V${SCENE.height}H0z`, `url(#from${y})`);
}

function sun(x: number, y: number, radius: number): string {
  // The light fades over eight radii: a sun of 74 shines out to 592, and a third of the way there
  // an opacity of 0.35 is left.
  const stops = [0.9, 0.35, 0.1, 0].map((opacity, at) => {
    return `<stop offset="${at / 3}" stop-color="#ffe4b0" stop-opacity="${opacity}"/>`;
  });
  const glow = `<radialGradient id="glow">${stops.join('')}</radialGradient>`;
  return glow + circle(x, y, radius * 8, 'url(#glow)') + circle(x, y, radius, '#fff8e6');
}

/** From the left edge to the right one. */
function hills(y: number, height: number, turns: number, start: number, fill: string): string {
  // Begins at the bottom left corner, follows the ridge and is closed along the bottom, so the
  // hill is filled down to the lower edge.
  let path = `M0 ${SCENE.height}`;
  // 1500 is 125 steps of 12, so the last point lies exactly on the right edge. A width that 12
  // does not divide would leave a strip bare.
  for (let x = 0; x <= SCENE.width; x += 12) {
    // The angle is in radians: 1.6 turns cover 3.2, about half a wave of the slowest sine.
    const turn = (x / SCENE.width) * turns * 2 + start;
    // Three sines of unlike pace keep the ridge from looking regular. Together they stay below
    // 1.55, so hills of height 80 rise less than 124 above their y.
    const rise = Math.sin(turn) + Math.sin(turn * 2.3) / 2.5 + Math.sin(turn * 4.1) / 7;
    path += `L${x} ${(y - rise * height).toFixed(1)}`;
  }
  return shape(`${path}V${SCENE.height}z`, fill);
}

const pines = (count: number, y: number, size: number, fill: string) =>
  many(count, (at) => {
    // Each pine has its own slot, 58 wide for 26 pines, and stands in the middle six tenths of it.
    // They look scattered but leave no large gaps.
    const x = ((at + between(0.2, 0.8)) / count) * SCENE.width;
    // 110 high and 100 wide, with its foot 10 below the origin. A size of 2.8 makes it 308 high
    // before the random share.
    const pine = shape('M0-100l24 40h-10l22 32h-12l26 38h-100l26-38h-12l22-32h-10z', fill);
    return place(x, y + between(-20, 30), size * between(0.7, 1.3), pine);
  });

const cloud = (x: number, y: number, scale: number, opacity: number) => {
  const path = 'M-150 0a34 34 0 0 1 30-60a62 62 0 0 1 112-28a50 50 0 0 1 84 34a28 28 0 0 1 54 54z';
  return place(x, y, scale, shape(path, '#fff', opacity));
};

const GULL = shape('M0 0q-20-26-48-22q28 4 46 34q4 0 6 0q16-32 46-38q-30-4-50 26z', '#fdfbf4');

/**
 * Drawn around a point near the waterline: the mast reaches 182 up, the hull 36 down. Later parts
 * cover earlier ones, and three ever shorter and fainter lines make the reflection.
 */
const boat = (hull: string, sail: string) =>
  [
    shape('M-62 4h128l-24 32h-84z', hull),
    shape('M-62 4h128l-5 7h-118z', '#fff', 0.75),
    shape('M-1-182h4V4h-4z', '#5b4636'),
    shape('M6-176q64 78 60 160l-60 4z', sail),
    shape('M-5-150q-20 84-46 136l46 2z', sail, 0.82),
    many(3, (at) => line(18 * at - 50, 44 + 12 * at, 100 - 32 * at, 5, '#fff', 0.4 - at / 10)),
  ].join('');

/** A lighthouse and the house beside it, on their rock. */
const island = (rock: string, light: string, wall: string, roof: string, panes: string) =>
  place(
    1010,
    1110,
    1,
    shape('M-230 26q20-40 70-44q30-34 96-30q60-24 130 2q70 0 96 36q50 6 68 36z', rock),
    shape('M-50-40l14-330h52l14 330z', '#f7f2e4'),
    shape('M-38-320h56l4 76h-64zM-45-164h70l5 76h-80z', '#dc5a48'),
    shape('M-6-370h22l14 330h-30z', '#1f3550', 0.14),
    shape('M-36-426h52v56h-52z', light),
    shape('M-44-426l34-46l34 46zM-46-376h72v10h-72z', '#31435a'),
    shape('M66-86h88v62h-88z', wall),
    shape('M56-84l28-46h52l28 46z', roof),
    shape('M82-66h16v22h-16zM122-66h16v22h-16z', panes),
  );

/** Light on the water, broader towards whoever looks. */
const glitter = (count: number, color: string, x: number, spread: number) =>
  many(count, () => {
    // The power pulls numbers towards 0, so more glints lie near the horizon: 0.5 becomes 0.38.
    const near = between(0, 1) ** 1.4;
    const length = 20 + near * between(30, 150);
    // Half the length is taken off so that the glint is centred on its place. With a spread of 360
    // the centres stay within 63 of x at the horizon and within 243 at the front.
    const start = x + between(-0.5, 0.5) * spread * (0.35 + near) - length / 2;
    // Glints lie between 1104 and 1904, so they stay below the horizon and inside the picture.
    return line(start, SEA_Y + 14 + near * 800, length, 3 + near * 6, color, between(0.15, 0.5));
  });

/**
 * Functions, so that noise is drawn only when a scene is asked for. The parts are listed from far
 * to near, since later ones cover earlier ones.
 */
const SCENES = {
  Dawn: () => [
    plane(0, 0.58, '#2b4570', '#6f6b99', '#f2a98a', '#ffdcae'),
    sun(860, 940, 74),
    cloud(420, 640, 1.1, 0.18),
    cloud(1180, 520, 0.8, 0.14),
    hills(1090, 80, 1.6, 0.4, '#c08f9c'),
    hills(1200, 80, 2, 2.6, '#94708f'),
    hills(1330, 70, 1.8, 4.4, '#66587f'),
    hills(1480, 60, 2.2, 0.6, '#434468'),
    pines(26, 1640, 1.5, '#2a3152'),
    hills(1630, 26, 1.4, 2, '#1d2441'),
    pines(11, 1900, 2.8, '#141a33'),
  ],
  Harbour: () => [
    plane(0, 0.56, '#2c7fb0', '#8fd0dc', '#fbeccb'),
    sun(420, 770, 58),
    cloud(900, 560, 1.3, 0.75),
    cloud(250, 430, 0.9, 0.55),
    cloud(1330, 400, 1, 0.6),
    hills(1030, 60, 1.7, 5.6, '#8db8b8'),
    hills(1070, 36, 2.4, 1.2, '#5c9196'),
    plane(SEA_Y, 1, '#4fa6b0', '#237a94', '#17506f'),
    glitter(70, '#fff3cf', 420, 360),
    glitter(70, '#bfeaec', 750, 1500),
    island('#4c5d68', '#ffe9a0', '#fbf3e0', '#c9523f', '#6f9fb4'),
    place(640, 700, 0.8, GULL),
    place(760, 640, 0.55, GULL),
    place(820, 730, 0.6, GULL),
    place(290, 1230, 1.2, boat('#c04e3e', '#fff9ec')),
    place(810, 1180, 0.75, boat('#31485c', '#ffdf9f')),
    place(600, 1420, 2.1, boat('#20496a', '#fffaf0')),
  ],
  // Both beams start at 1000, 712, the middle of the lantern on the island that is placed at 1010,
  // 1110. Whoever moves the island must move the beams too.
  Evening: () => [
    plane(0, 0.57, '#0d1533', '#352f6b', '#a3578b', '#f7a27a'),
    many(150, () => circle(between(0, 1500), between(0, 800), between(1, 3.4), '#fff', between(0.2, 0.9))),
    shape('M560 354a66 66 0 1 0 60 90a66 66 0 0 1-60-90z', '#fdf3d8'),
    hills(1040, 50, 1.7, 5.6, '#6b4277'),
    hills(1076, 30, 2.4, 1.2, '#432f5c'),
    plane(SEA_Y, 1, '#8a5278', '#3a2f62', '#131a3a'),
    glitter(60, '#ffc9a0', 750, 1500),
    shape('M1000 712L0 480V760zM1000 712L1500 600V800z', '#ffeeb0', 0.16),
    island('#1d1f42', '#fff3bd', '#3a3560', '#1c1a3c', '#ffd27a'),
    place(420, 1330, 1.7, boat('#1b1d40', '#8d6a95')),
  ],
};

/**
 * Taken from the table, so a scene added there can be named at once.
 */
export type SceneName = keyof typeof SCENES;

export function drawScene(name: SceneName): string {
  // Starting the noise afresh makes a drawing depend on its name alone, not on what was drawn
  // before it. The recipe in sampleEdit contains the drawing, so it stays the same as well.
  noise = whiteNoise(7);
  const { width, height } = SCENE;
  const size = `width="${width}" height="${height}"`;
  return `<svg xmlns="http://www.w3.org/2000/svg" ${size}>${SCENES[name]().join('')}</svg>`;
}
