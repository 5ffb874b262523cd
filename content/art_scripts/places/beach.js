// The beach at noon: a deep blue sky, a ship in the distance, and palms that sway over the surf.
const {
  round, random, between, start, linear, box, circle, shape, hills, randomX, scaleCount, canvas, glow, rays, icon,
  addLayer, addPart, sky, verge,
} = require('../lib/place.js');
const { cloud, palm, shell, starfish } = require('../pieces/beach.js');

start(211);
const SUN_X = 316;
const SUN_Y = 170;

addLayer(
  'sky',
  sky([[0, '#0a6fe0'], [144, '#1f9cf5'], [274, '#6fd6ff'], [338, '#d4fbff']]) + glow(SUN_X, SUN_Y, 430, '#fff8c8', 0.8),
  0.5,
);
addPart('rays', SUN_X, SUN_Y, 1560, 1560, rays(SUN_X, SUN_Y, 770, 20, '#ffffff', 0.32, { uneven: 0.6 }), 0.6);
addPart(
  'sun', SUN_X, SUN_Y, 180, 180,
  circle(SUN_X, SUN_Y, 78, '#fff6c0', 'opacity=".35"') +
    circle(SUN_X, SUN_Y, 58, '#fff9d0', 'opacity=".55"') +
    circle(SUN_X, SUN_Y, 42, '#fffef0'),
  1.2,
);
for (const [name, x, y, scale] of [
  ['cloud1', 1090, 322, 1.25],
  ['cloud2', 930, 318, 0.7],
  ['cloud3', 70, 318, 0.95],
  ['cloud4', 520, 322, 0.6],
]) {
  addPart(name, x, y, 400 * scale, 280 * scale, cloud(x, y, scale), 1.1);
}

let drawing = shape('M110,338Q150,300 190,306Q214,270 246,300Q290,310 320,338Z', '#58b8d8');
drawing += shape('M190,306Q214,270 246,300Q290,310 320,338H232Z', '#3f9cc8');
drawing += hills(
  [[0, 334], [1280, 334]], 480, linear([[0, '#0f8fd8'], [0.25, '#18b4dc'], [0.6, '#38dcd4'], [0.8, '#a6f7dc']]),
);
addLayer('sea', drawing, 0.9);

// light on the water, as two images that alternate
for (const name of ['glitter1', 'glitter2']) {
  drawing = '';
  for (let i = 0; i < 70; i++) {
    const y = 338 + random() * random() * 88;
    const scale = (y - 330) / 90;
    drawing += box(
      between(canvas.left - 20, canvas.right - 20), y, between(14, 60) * (0.5 + scale), 1.5 + scale * 2, 1.5, '#fff',
      `opacity="${round(between(0.35, 0.9))}"`,
    );
  }
  addLayer(name, drawing, 1);
}

addPart(
  'ship', 812, 336, 90, 90,
  `<g transform="translate(812,322) scale(.62)">` +
    `<path d="M-30,8H34Q28,24 16,24H-16Q-28,22 -30,8Z" fill="#8a4a3c"/><path d="M0,6V-52" stroke="#6a3b33" stroke-width="3"/>` +
    `<path d="M3,-50Q34,-26 32,2H3Z" fill="#ffffff"/><path d="M-3,-44Q-26,-22 -25,2H-3Z" fill="#ffe0c0"/>` +
    `<path d="M0,-52l15,-5l-15,-6Z" fill="#f2545b"/></g>`,
);
addPart(
  'gull', 0, 0, 60, 30,
  `<path d="M-26,-4Q-14,-14 0,2Q14,-14 26,-4Q13,-8 0,8Q-13,-8 -26,-4Z" fill="#fff" stroke="#7fb0d8" stroke-width="1.5"/>`,
  1.5,
);

for (const [name, x, y, height, lean, light, dark] of [
  ['palm1', 196, 438, 170, -30, '#5fc84a', '#2f9a5a'],
  ['palm2', 56, 442, 230, 36, '#56c24a', '#288c58'],
  ['palm3', 1130, 438, 180, 26, '#5fc84a', '#2f9a5a'],
  ['palm4', 1290, 442, 240, -34, '#56c24a', '#288c58'],
]) {
  addPart(name, x, y, height * 2, height * 2.9, palm(x, y, height, lean, light, dark), 1.3);
}
addPart(
  'umbrella', 262, 436, 150, 240,
  `<g transform="translate(262,436) rotate(-10)"><path d="M-2,0V-84H2V0Z" fill="#fff3da"/>` +
    `<path d="M-58,-66Q-50,-108 0,-112Q50,-108 58,-66Q44,-74 29,-66Q14,-74 0,-66Q-14,-74 -29,-66Q-44,-74 -58,-66Z" fill="#f2545b"/>` +
    `<path d="M-29,-66Q-26,-100 0,-112Q26,-100 29,-66Q14,-74 0,-66Q-14,-74 -29,-66Z" fill="#fff"/></g>`,
);

// the surf runs up the sand and back
addLayer(
  'surf',
  hills([[-10, 424], [300, 414], [640, 411], [980, 414], [1290, 424]], 470, '#eafff4') +
    hills([[-10, 431], [300, 421], [640, 418], [980, 421], [1290, 431]], 470, '#7fdcd0') +
    hills([[-10, 440], [300, 430], [640, 427], [980, 430], [1290, 440]], 480, '#f4fffa'),
  1,
);

drawing = hills([[-10, 446], [300, 436], [640, 433], [980, 436], [1290, 446]], 640, '#c98f56');
drawing += hills(
  [[-10, 451], [300, 441], [640, 438], [980, 441], [1290, 451]], 640,
  linear([[0, '#fffbe2'], [0.2, '#ffeab2'], [0.6, '#f7cd84'], [1, '#d99a5c']]),
);
for (let i = 0; i < scaleCount(44); i++) {
  const [x, y, width] = [randomX(), between(460, 588), between(16, 52)];
  drawing += `<path d="M${round(x - width)},${round(y)}q${round(width * 0.5)},-6 ${round(width)},0t${round(width)},0" stroke="${i % 2 ? '#fffbe8' : '#d99f62'}" stroke-width="3" fill="none" stroke-linecap="round" opacity=".55"/>`;
}
drawing +=
  shell(200, 470, 1, '#ff9ac0') +
  shell(1000, 466, 0.9, '#ffb08a') +
  starfish(1110, 470, 11, '#ff7a5c') +
  starfish(430, 566, 11, '#ff7a5c');
const ripple = (x, y, size) =>
  [0, 13]
    .map(
      lower =>
        `<path d="M${x - 46 * size},${y + lower * size}q${23 * size},${-9 * size} ${46 * size},0t${46 * size},0" stroke="${lower ? '#b97a48' : '#f3cd92'}" stroke-width="${round(3.4 * size)}" fill="none" stroke-linecap="round" opacity=".7"/>`,
    )
    .join('');
drawing += verge('#d99a5c', '#fff3c8', (x, y, size, i) =>
  i % 5 == 1
    ? shell(x, y, size, ['#ff9ac0', '#ffd0a0'][i % 2])
    : i % 5 == 3
      ? starfish(x, y, 11 * size, '#ef6f56')
      : ripple(x, y, size),
);
addLayer('sand', drawing);

// a crab in the foreground, and palm leaves at the top of the screen
addPart('crab', 0, 0, 60, 60, icon('crab', 0, 0, 56), 1.5);
const roof = side => {
  let leaves = '';
  for (const [angle, length] of [[8, 330], [30, 300], [54, 250], [80, 210]]) {
    leaves += `<g transform="rotate(${angle})">${palmLeaf(length)}</g>`;
  }
  return `<g transform="scale(${side},1)">${leaves}</g>`;
};
const palmLeaf = length => {
  let outline = 'M0,0';
  for (let i = 1; i <= 12; i++)
    outline += `L${(length * i) / 12},${round(-34 * Math.sin((i / 12) * 3))}L${(length * i) / 12 - 8},${round(-10 * Math.sin((i / 12) * 3))}`;
  outline += `L${length + 20},14`;
  for (let i = 12; i >= 1; i--)
    outline += `L${(length * i) / 12 - 8},${round(10 + 8 * Math.sin((i / 12) * 3))}L${(length * i) / 12 - 2},${round(16 + 42 * Math.sin((i / 12) * 3))}`;
  return `<path d="${outline}Z" fill="#14685a"/><path d="M0,2Q${length / 2},-8 ${length + 14},14" stroke="#56c24a" stroke-width="4" fill="none"/>`;
};
addPart('roof_left', -10, -10, 800, 700, `<g transform="translate(-10,-10)">${roof(1)}</g>`, 1);
addPart('roof_right', 1290, -10, 800, 700, `<g transform="translate(1290,-10)">${roof(-1)}</g>`, 1);
