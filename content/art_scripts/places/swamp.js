// The swamp at dusk: the last light at the horizon, and something that glows between the reeds.
const {
  round, random, between, start, radial, linear, box, ellipse, shape, hills, randomX, scaleCount, glow, rays, circle,
  addLayer, addPart, sky, tuft, verge,
} = require('../lib/place.js');
const { tree, hut, lilyPad, catTail, mushroom } = require('../pieces/swamp.js');

start(307);
const SUN_X = 600;
const SUN_Y = 330;
addLayer(
  'sky',
  sky([[0, '#041a2e'], [115, '#08384a'], [209, '#14705a'], [281, '#7cc43c'], [338, '#f2f56a']]) +
    `<ellipse cx="${SUN_X}" cy="${SUN_Y + 10}" rx="560" ry="250" fill="${radial([[0, '#ffffb0', 1], [0.25, '#ecf75e', 0.85], [0.6, '#9ad83a', 0.4], [1, '#5fb83a', 0]])}"/>`,
  0.5,
);
addPart(
  'rays', SUN_X, SUN_Y + 20, 1540, 1540,
  rays(SUN_X, SUN_Y + 20, 760, 40, '#eaff6a', 0.34, { uneven: 0.7, thickness: 0.42 }), 0.6,
);
let drawing = '';
for (let i = 0; i < scaleCount(20); i++) {
  const [x, y, width] = [randomX(), between(90, 270), between(90, 260)];
  drawing += box(
    x - width / 2, y, width, between(7, 13), 6, y > 210 ? '#cfe066' : '#0d4a48',
    `opacity="${round(between(0.25, 0.55))}"`,
  );
}
addLayer('clouds', drawing, 0.7);

drawing = hills(
  [[0, 352], [140, 330], [330, 346], [520, 352], [760, 350], [960, 336], [1130, 324], [1280, 346]], 420, '#6aa04c',
);
for (const [x, height, seed] of [[470, 130, 5], [560, 96, 77], [690, 110, 41], [780, 140, 93], [900, 120, 17]])
  drawing += tree(x, 362, height, '#7caa4a', seed);
addLayer('far', drawing, 0.9);

drawing = hills([[0, 356], [200, 346], [420, 360], [640, 364], [860, 358], [1080, 344], [1280, 356]], 430, '#3f8050');
for (const [x, height, seed] of [
  [330, 210, 31],
  [1010, 230, 57],
  [-60, 190, 12],
  [-170, 240, 45],
  [1340, 190, 17],
  [1450, 240, 50],
  [150, 170, 8],
])
  drawing += tree(x, 376, height, '#2f7050', seed);
drawing += hut(1130, 400, 1.05);
addLayer('trees', drawing, 1.1);
addPart('window', 1130, 346, 160, 160, glow(1130, 346, 76, '#ffc04a', 0.9), 0.7);

drawing = hills(
  [[0, 372], [640, 368], [1280, 372]], 490, linear([[0, '#e6ee78'], [0.2, '#8fb84a'], [0.6, '#2f6f50'], [1, '#134a48']]),
);
for (const [x, y, radius] of [
  [180, 410, 26],
  [236, 422, 20],
  [700, 408, 24],
  [760, 420, 30],
  [900, 412, 22],
  [960, 424, 26],
  [60, 424, 28],
  [-100, 416, 24],
  [1360, 420, 28],
]) {
  drawing += lilyPad(x, y, radius);
}
addLayer('water', drawing, 1);
for (const name of ['glitter1', 'glitter2']) {
  drawing = '';
  for (let i = 0; i < 60; i++) {
    const x = randomX();
    drawing += box(
      x, 374 + random() * 54, between(20, 100), 2.4, 1.2, i % 3 ? '#f4ffa0' : '#123f40',
      `opacity="${round(Math.max(0.1, between(0.3, 0.8) * (1 - Math.abs(x - SUN_X) / 900)))}"`,
    );
  }
  addLayer(name, drawing, 0.9);
}

// lane: a bank of moss
drawing = hills([[-10, 438], [300, 428], [640, 425], [980, 428], [1290, 438]], 640, '#c4e05a');
drawing += hills([[-10, 444], [300, 434], [640, 431], [980, 434], [1290, 444]], 640, '#0f3a3c');
drawing += hills(
  [[-10, 450], [300, 440], [640, 437], [980, 440], [1290, 450]], 640,
  linear([[0, '#f0f57a'], [0.14, '#b4d050'], [0.48, '#56965a'], [1, '#1f5a58']]),
);
for (let i = 0; i < scaleCount(34); i++) {
  const width = between(18, 54);
  drawing += ellipse(
    randomX(), between(462, 586), width, width * 0.17, i % 2 ? '#2a5f52' : '#cfe07a', `opacity="${i % 2 ? 0.4 : 0.28}"`,
  );
}
for (const [x, y, width] of [[170, 522, 70], [620, 556, 80], [1090, 530, 60]]) {
  drawing +=
    ellipse(x, y, width, width * 0.17, '#1c4f4c', 'opacity=".8"') +
    ellipse(x, y + 2, width * 0.9, width * 0.13, '#7fae5a', 'opacity=".7"');
  drawing += ellipse(x - width * 0.2, y, width * 0.4, width * 0.04, '#f4ffa0', 'opacity=".8"');
}
for (let i = 0; i < 34; i++) {
  const x = i < 17 ? between(-200, 250) : between(930, 1480);
  drawing += catTail(x, 448 - Math.sin((x / 1280) * 3.14) * 8, between(26, 62), between(-9, 9));
}
for (const [x, y, scale] of [
  [196, 452, 0.9],
  [214, 456, 0.6],
  [880, 448, 0.9],
  [900, 452, 0.65],
  [1236, 462, 1.1],
  [20, 462, 1],
])
  drawing += mushroom(x, y, scale);
drawing += verge('#0f3238', '#a8cc4a', (x, y, size, i) =>
  i % 4 == 1
    ? catTail(x, y, 56 * size, -6) + catTail(x + 12 * size, y + 3, 40 * size, 8)
    : i % 4 == 3
      ? tuft(x, y, size * 0.8, '#1f5a4c', '#5a8c42')
      : lilyPad(x, y, 26 * size),
);
addLayer('lane', drawing);
addPart(
  'bubble', 0, 0, 30, 30,
  circle(0, 0, 12, '#c8f06a', 'opacity=".55" stroke="#f4ffa0" stroke-width="2"') + circle(-4, -4, 3, '#fff'), 1,
);
addPart(
  'fog', 0, 0, 560, 120,
  ellipse(0, 0, 270, 54, radial([[0, '#d8ff9a', 0.7], [0.5, '#c0f08a', 0.3], [1, '#b0e07a', 0]])), 0.5,
);

// the frame in the foreground: dead trees with hanging moss
addPart('tree_left', -30, 480, 900, 1180, tree(-30, 480, 470, '#05202c', 1234), 1);
addPart('tree_right', 1312, 480, 900, 1180, tree(1312, 480, 480, '#05202c', 777), 1);
drawing =
  shape('M-224,810V470H-30Q20,500 40,560Q60,640 130,690Q190,730 210,810Z', '#061d28') +
  shape('M-224,470H-30Q20,500 40,560Q60,640 130,690Q52,650 30,566Q12,512 -30,482H-224Z', '#3f8a4a');
addLayer('front', drawing + `<g transform="translate(1280,0) scale(-1,1)">${drawing}</g>`, 0.9);
