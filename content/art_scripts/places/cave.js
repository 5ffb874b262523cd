// A cave full of crystals: a waterfall feeds the lake behind the lane.
const {
  preserveSeed, round, mix, between, start, linear, radial, box, ellipse, shape, hills, glow, rays, mirrored, stretched,
  polygon, canvas, addLayer, addPart, sky, verge,
} = require('../lib/place.js');
const { crystal, crystals, rockRing } = require('../pieces/cave.js');

start(23);
const CYAN = ['#d8ffff', '#5fe3ff', '#2397e0', '#1b4fa8'];
const MAGENTA = ['#ffe0ff', '#ff86ec', '#b93fd8', '#5e1f9c'];
const VIOLET = ['#e6dcff', '#a98bff', '#6a48d8', '#36238a'];

// the background: a large hall
let drawing =
  sky([[0, '#141043'], [216, '#27409c'], [374, '#3fb8c9'], [432, '#8ff0dc']]) +
  glow(700, 300, 520, '#4ff0e0', 0.6, 330);
for (const [x, width, colour] of [
  [520, 40, '#3f8fc0'],
  [610, 26, '#4aa5c8'],
  [790, 34, '#4aa0c8'],
  [900, 52, '#3a7fbc'],
  [420, 58, '#3570b4'],
  [1010, 60, '#3168ae'],
  [280, 70, '#2c5ca4'],
  [1150, 76, '#2a559c'],
]) {
  drawing += shape(
    `M${x - width},-98Q${x - width * 0.3},200 ${x - width * 0.55},410H${x + width * 0.55}Q${x + width * 0.3},200 ${x + width},-98Z`,
    linear([[0, mix(colour, '#1b1a5c', 0.75)], [1, colour]]),
  );
}
drawing += shape(
  'M642,-98Q650,220 636,408H700Q688,220 696,-98Z', linear([[0, '#7fe9ff', 0.2], [0.7, '#c9fff8', 0.85], [1, '#fff']]),
);
drawing += hills([[0, 392], [640, 388], [1280, 392]], 490, linear([[0, '#b6fff0'], [0.4, '#3fc2d6'], [1, '#2a5fae']]));
drawing += glow(700, 396, 200, '#dffff8', 0.9, 46);
addLayer('hall', drawing, 0.8);
drawing = '';
for (let i = 0; i < 60; i++) {
  drawing += box(
    between(-100, 1380), between(394, 432), between(20, 90), 2.4, 1.2, '#eafffb',
    `opacity="${round(between(0.25, 0.8))}"`,
  );
}
addLayer('glitter', drawing, 0.9);
addPart('drop', 0, 0, 8, 90, box(-2, -44, 4, 88, 2, '#fff'), 1);

// the large crystal
drawing = '';
for (const [dx, height, width, angle] of [
  [-74, 120, 40, -34],
  [80, 130, 44, 32],
  [-46, 190, 52, -17],
  [52, 206, 56, 15],
  [0, 282, 74, -1],
]) {
  drawing += crystal(800 + dx * 0.7, 410, height, width, angle, MAGENTA);
}
addLayer(
  'crystal',
  crystals(560, 402, 0.6, CYAN) +
    crystals(968, 408, 0.62, CYAN) +
    drawing +
    ellipse(800, 410, 130, 14, '#ffd0fa', 'opacity=".8"'),
  1.4,
);
addPart(
  'shine', 800, 290, 900, 900,
  glow(800, 290, 330, '#ff6fe8', 0.75) + rays(800, 290, 430, 18, '#ffb0f4', 0.5, { uneven: 0.7 }), 0.6,
);

// walls with crystals on floor and ceiling
drawing = stretched(rockRing(226, 300, '#2c4fa6', '#4f86d6', 9, 90));
addLayer('back_wall', drawing);
drawing = stretched(rockRing(186, 190, '#27307f', '#4152b8', 8, 110));
drawing +=
  crystals(232, 428, 0.9, VIOLET, CYAN) +
  crystals(1076, 424, 1.05, CYAN, MAGENTA) +
  crystals(60, 432, 0.7, CYAN) +
  crystals(1230, 432, 0.8, VIOLET);
drawing += stretched(rockRing(128, 84, '#191246', '#33297c', 7, 96));
for (const [x, y, height, width, angle, colours] of [
  [880, 84, 84, 24, 183, CYAN],
  [912, 84, 50, 16, 168, CYAN],
  [1010, 96, 64, 20, 190, MAGENTA],
  [1036, 92, 40, 14, 172, MAGENTA],
  [150, 96, 60, 18, 184, VIOLET],
  [380, 88, 46, 15, 176, CYAN],
]) {
  drawing += glow(x, y + 30, 60, colours[1], 0.6) + crystal(x, y - 8, height, width, angle, colours);
}
drawing += `<rect x="${canvas.left}" y="${canvas.top}" width="1728" height="160" fill="#191246"/>`;
addLayer('walls', drawing);
// The vault above the image, for portrait windows.
addPart(
  'vault', 640, -260, 1728, 520,
  preserveSeed(() => {
    let rock = box(0, -520, 1280, 520, 0, linear([[0, '#0c0830'], [0.6, '#130d3e'], [1, '#191246']]));
    const tooth = (x, y, width, height, colour, bright) =>
      polygon(
        [[x - width, y], [x + width, y], [x + width * 0.15, y + height], [x - width * 0.15, y + height * 0.86]], colour,
      ) + polygon([[x + width * 0.25, y], [x + width, y], [x + width * 0.15, y + height]], bright);
    for (const [y, height, colour, bright] of [
      [-92, 86, '#221a5c', '#33297c'],
      [-230, 130, '#1a134c', '#2a2270'],
      [-390, 160, '#120c3a', '#1f185a'],
    ]) {
      rock += box(0, -520, 1280, y + 524, 0, colour);
      for (let x = canvas.left; x < canvas.right + 60; x += between(50, 110))
        rock += tooth(x, y, between(26, 62), height * between(0.35, 1), colour, bright);
    }
    for (const [x, y, size, colours] of [
      [-60, -90, 0.7, CYAN],
      [250, -96, 0.9, VIOLET],
      [990, -94, 0.8, CYAN],
      [1340, -90, 0.8, VIOLET],
      [90, -230, 0.9, CYAN],
      [700, -226, 1, VIOLET],
      [1190, -230, 0.8, MAGENTA],
    ]) {
      rock +=
        glow(x, y + 40, 80 * size, colours[1], 0.5) +
        crystal(x, y, 84 * size, 24 * size, 184, colours) +
        crystal(x + 26 * size, y, 50 * size, 15 * size, 170, colours);
    }
    return rock;
  }),
  1,
);
addPart(
  'bat', 0, 0, 70, 40,
  `<path d="M0,2Q-4,-10 -8,-12L-7,-5Q-14,-14 -32,-12Q-26,-4 -28,6Q-20,0 -14,6Q-8,2 0,12Q8,2 14,6Q20,0 28,6Q26,-4 32,-12Q14,-14 7,-5L8,-12Q4,-10 0,2Z" fill="#141043"/>`,
  1.4,
);

// ground
drawing = hills(
  [[0, 424], [260, 414], [640, 410], [1020, 414], [1280, 424]], 700,
  linear([[0, '#3a3a94'], [0.2, '#2b2670'], [1, '#1a1447']]),
);
drawing += hills([[-10, 444], [300, 434], [640, 431], [980, 434], [1290, 444]], 640, '#1f1a5a');
drawing += hills(
  [[-10, 449], [300, 439], [640, 436], [980, 439], [1290, 449]], 640,
  linear([[0, '#dfe6ff'], [0.14, '#b3b6f8'], [0.55, '#8880da'], [1, '#5048a4']]),
);
for (let row = 0; row < 4; row++) {
  const y = 458 + row * row * 9 + row * 20;
  drawing += mirrored(
    `<path d="M0,${y + 6}Q640,${y - 8} 1280,${y + 6}" fill="none" stroke="#4a4296" stroke-width="${2 + row * 0.5}" opacity=".45"/>`,
  );
  for (let i = -3; i < 16; i++) {
    const t = (i + (row % 2) * 0.5) / 12;
    const [x, x2] = [640 + (t - 0.5) * (1350 + row * 160), 640 + (t - 0.5) * (1450 + row * 190)];
    drawing += `<path d="M${round(x)},${y - 2}L${round(x2)},${y + 20 + row * 14}" stroke="#4a4296" stroke-width="2.4" opacity=".38"/>`;
  }
}
drawing += ellipse(800, 478, 320, 34, radial([[0, '#ffd0fa', 0.75], [0.6, '#ffb0f4', 0.35], [1, '#ffb0f4', 0]]));
for (let x = canvas.left; x < canvas.right; x += between(26, 60)) {
  drawing += crystal(
    x, 446 - Math.sin((x / 1280) * Math.PI) * 10, between(12, 30), between(6, 12), between(-30, 30),
    [CYAN, MAGENTA, VIOLET][Math.floor(between(0, 3))],
  );
}
drawing += verge('#231a5e', '#8f7ff0', (x, y, size, i) => {
  const slab =
    polygon(
      [[x - 44 * size, y + 8], [x - 30 * size, y - 10 * size], [x + 22 * size, y - 13 * size], [x + 46 * size, y + 8]],
      '#3a2f80',
    ) +
    polygon(
      [
        [x - 30 * size, y - 10 * size],
        [x + 22 * size, y - 13 * size],
        [x + 30 * size, y - 7 * size],
        [x - 34 * size, y - 5 * size],
      ],
      '#6257b8',
    );
  const colours = [CYAN, VIOLET, MAGENTA][i % 3];
  return i % 2
    ? slab
    : crystal(x - 10 * size, y, 26 * size, 11 * size, -22, colours, 0.8) +
        crystal(x + 9 * size, y, 40 * size, 14 * size, 12, colours, 0.8);
});
addLayer('ground', drawing);

const FRONT = [['#5a4fc0', '#3d348c', '#2a2368', '#1a1447'], ['#a04fc0', '#6a348c', '#3f2368', '#1a1447']];
drawing =
  crystal(-14, 650, 200, 66, 12, FRONT[0]) +
  crystal(52, 672, 120, 46, 26, FRONT[0]) +
  crystal(-10, 700, 150, 50, 40, FRONT[1]);
drawing +=
  crystal(1296, 654, 180, 62, -12, FRONT[1]) +
  crystal(1236, 676, 104, 42, -26, FRONT[1]) +
  crystal(1290, 700, 150, 50, -42, FRONT[0]);
const spike = (x, width, height) =>
  polygon(
    [[x - width, -100], [x + width, -100], [x + width * 0.2, height], [x - width * 0.1, height - 20]], '#120c3a',
  ) + polygon([[x + width * 0.2, -100], [x + width, -100], [x + width * 0.2, height]], '#2a2270');
addLayer('front', drawing);
const spikes = list => list.map(([x, width, height]) => spike(x, width, height)).join('');
addPart('spikes_left', 0, 0, 480, 460, spikes([[-10, 90, 210], [70, 50, 120], [140, 34, 60]]), 1.17);
addPart('spikes_right', 1280, 0, 480, 460, spikes([[1290, 90, 190], [1206, 46, 112], [1140, 30, 52]]), 1.17);
