// A winter night below a castle with lit windows, with moving northern lights.
const {
  round, between, start, linear, circle, box, ellipse, shape, hills, sparkle, canvas, randomX, scaleCount, glow,
  blurred, addLayer, addPart, sky, verge,
} = require('../lib/place.js');
const { aurora, mountain, litWindow, tower, STONE, wall, snowyPine, brazier } = require('../pieces/snow.js');

start(37);
const MOON_X = 590;
const MOON_Y = 214;
addLayer(
  'sky',
  sky([[0, '#0b0d3a'], [158, '#1d2a80'], [302, '#3f64c8'], [418, '#9fd0ff']]) +
    glow(MOON_X, MOON_Y, 330, '#bfe0ff', 0.8),
  0.5,
);
for (const name of ['stars1', 'stars2']) {
  let stars = '';
  for (let i = 0; i < scaleCount(60); i++) {
    const [x, y] = [randomX(), between(canvas.top, 330)];
    stars +=
      i % 9
        ? circle(x, y, between(0.7, 1.9), '#fff', `opacity="${round(between(0.4, 1))}"`)
        : sparkle(x, y, between(4, 8), '#fff', 0.9);
  }
  addLayer(name, stars, 1);
}
addLayer('aurora1', blurred(5, aurora(250, '#2fe8a0', 0.85, 0.4, 26)), 0.5);
addLayer(
  'aurora2', blurred(4, aurora(200, '#a05bff', 0.8, 2.2, 22)) + blurred(3, aurora(292, '#4ff0d0', 0.45, 3.6, 16)), 0.5,
);
let drawing =
  circle(MOON_X, MOON_Y, 150, '#bfdcff', 'opacity=".16"') + circle(MOON_X, MOON_Y, 122, '#d4e8ff', 'opacity=".26"');
drawing += circle(MOON_X, MOON_Y, 94, linear([[0, '#ffffff'], [1, '#cfe2ff']]));
for (const [dx, dy, radius] of [[-24, -44, 14], [38, 10, 22], [46, -40, 10], [8, -62, 8], [62, 34, 8], [22, 52, 9]]) {
  drawing += circle(MOON_X + dx, MOON_Y + dy, radius, '#b4cdf5', 'opacity=".75"');
}
addPart('moon', MOON_X, MOON_Y, 320, 320, drawing, 1);

drawing =
  mountain(110, 400, 250, 190, '#6f93dd', '#5577c4', '#dcecff') +
  mountain(560, 400, 210, 120, '#7ea3e6', '#6284cf', '#e4f1ff');
drawing +=
  mountain(1190, 400, 260, 210, '#6488d6', '#4a69b8', '#d4e6ff') +
  mountain(-200, 400, 230, 150, '#7ea3e6', '#6284cf', '#e4f1ff');
drawing += mountain(1480, 400, 240, 170, '#6f93dd', '#5577c4', '#dcecff') + glow(640, 400, 700, '#cfe8ff', 0.5, 80);
addLayer('mountains', drawing, 0.9);

drawing = glow(700, 300, 300, '#7fa9ff', 0.5);
drawing +=
  tower(760, 404, 50, 200, { windows: [[36]], flag: '#ffc53d' }) + tower(660, 404, 46, 176, { windows: [[34]] });
drawing += tower(710, 404, 84, 236, { roofHeight: 96, windows: [[42], [92, -18], [92, 18]], flag: '#f2545b' });
drawing +=
  tower(590, 406, 48, 132, { windows: [[36]] }) +
  tower(836, 406, 50, 142, { windows: [[36]] }) +
  wall(520, 410, 390, 76);
drawing +=
  tower(520, 412, 58, 116, { flat: 1, windows: [[34]] }) + tower(905, 412, 60, 122, { flat: 1, windows: [[34]] });
drawing += box(674, 340, 78, 74, 0, STONE.middle);
drawing += `<path d="M682,412V366A31,31 0 0 1 744,366V412Z" fill="#1e1740"/><path d="M688,412V368A25,25 0 0 1 738,368V412Z" fill="#ffb84d"/>`;
drawing +=
  `<path d="M700,344V412M713,342V412M726,344V412M688,366H738M688,388H738" stroke="#2b2140" stroke-width="3"/>` +
  glow(713, 392, 80, '#ffb23e', 0.9);
for (const x of [600, 640, 790, 846]) drawing += litWindow(x, 374, 0.9);
addLayer('castle', `<g transform="translate(500,416) scale(.95) translate(-712,-412)">${drawing}</g>`, 1.4);

drawing = hills(
  [[0, 404], [300, 392], [640, 400], [980, 392], [1280, 404]], 520, linear([[0, '#e6f3ff'], [1, '#9cc0f5']]),
);
for (const [x, height] of [
  [292, 58],
  [262, 76],
  [330, 44],
  [716, 60],
  [742, 84],
  [772, 54],
  [880, 66],
  [910, 48],
  [1010, 58],
  [1060, 72],
]) {
  drawing += snowyPine(x, 412, height, '#4f74c4', '#3c5cae');
}
for (const [x, height] of [
  [30, 200],
  [104, 136],
  [172, 166],
  [240, 104],
  [1040, 112],
  [1102, 140],
  [1172, 186],
  [1252, 214],
  [980, 84],
  [-60, 150],
  [-130, 200],
  [-200, 130],
  [1340, 140],
  [1410, 190],
  [1480, 130],
]) {
  drawing += snowyPine(x, 432, height);
}
addLayer('pines', drawing, 1.17);

drawing = hills(
  [[0, 420], [300, 410], [640, 408], [980, 410], [1280, 420]], 640,
  linear([[0, '#f4faff'], [0.2, '#bcd8ff'], [1, '#6f8fe0']]),
);
drawing += hills([[-10, 450], [300, 439], [640, 436], [980, 439], [1290, 450]], 640, '#4f6cc4');
drawing += hills(
  [[-10, 455], [300, 444], [640, 441], [980, 444], [1290, 455]], 640,
  linear([[0, '#8fb2f6'], [0.25, '#6a8ce0'], [1, '#3f52ab']]),
);
for (let i = 0; i < scaleCount(60); i++) {
  const width = between(14, 44);
  drawing += ellipse(
    randomX(), between(458, 580), width, width * 0.16, i % 2 ? '#c4dcff' : '#4a63bd', `opacity="${i % 2 ? 0.32 : 0.4}"`,
  );
}
for (let x = canvas.left - 10; x < canvas.right + 20; x += between(34, 60)) {
  drawing += ellipse(x, 448 - Math.sin((x / 1280) * Math.PI) * 11, between(22, 40), between(7, 12), '#f6fbff');
}
drawing += brazier(312, 440) + brazier(668, 436, 0.9) + brazier(1040, 440, 1);
const heap = (x, y, size) =>
  shape(
    `M${x - 64 * size},${y + 6}Q${x - 34 * size},${y - 20 * size} ${x - 4 * size},${y - 12 * size}Q${x + 26 * size},${y - 26 * size} ${x + 66 * size},${y + 6}Z`,
    linear([[0, '#f4faff'], [0.5, '#d4e4ff'], [1, '#a8c4f6', 0]]),
  );
const twigs = (x, y, size) =>
  `<path d="M${x},${y}V${y - 36 * size}M${x},${y - 12 * size}L${x + 14 * size},${y - 28 * size}M${x},${y - 18 * size}L${x - 12 * size},${y - 32 * size}" stroke="#4a5aa8" stroke-width="${round(3.4 * size)}" stroke-linecap="round"/>` +
  circle(x + 14 * size, y - 29 * size, 4 * size, '#e8566a') +
  circle(x - 12 * size, y - 33 * size, 3.4 * size, '#e8566a');
drawing += verge(
  '#8fb0f0', '#f4faff',
  (x, y, size, i) => (i % 3 == 2 ? twigs(x, y, size) : '') + heap(x, y, size * (i % 3 == 2 ? 0.5 : 1)),
);
addLayer('lane', drawing);

// snow-covered fir branches
const branch = (length, turn) => {
  let needles = '';
  for (let i = 0; i < 14; i++) {
    const x = (length * (i + 1)) / 15;
    const reach = 46 * Math.sin((i / 14) * 2.4 + 0.5);
    needles += `M${round(x)},0L${round(x + 26)},${round(reach)}L${round(x + 12)},0L${round(x + 26)},${round(-reach * 0.7)}Z`;
  }
  return (
    `<g transform="rotate(${turn})"><path d="M0,-7L${length},0L0,7Z" fill="#10184c"/><path d="${needles}" fill="#152464" stroke="#152464" stroke-width="9" stroke-linejoin="round"/>` +
    `<path d="M10,-14Q${length * 0.3},-40 ${length * 0.62},-26Q${length * 0.85},-20 ${length * 0.98},-4Q${length * 0.7},-8 ${length * 0.5},-10Q${length * 0.25},-14 10,2Z" fill="#e8f4ff"/></g>`
  );
};
const firs = [[4, 330], [24, 280], [50, 220], [78, 190]].map(([turn, length]) => branch(length, turn)).join('');
addPart('fir_left', -20, 0, 800, 700, `<g transform="translate(-20,0)">${firs}</g>`, 1);
addPart('fir_right', 1300, 0, 800, 700, `<g transform="translate(1300,0) scale(-1,1)">${firs}</g>`, 1);
const drift = 'M-224,810V628H-20Q40,600 96,640Q150,676 210,700Q250,720 280,810Z';
addLayer(
  'front',
  shape(drift, linear([[0, '#ffffff'], [1, '#a9c4f8']])) +
    `<g transform="translate(1280,0) scale(-1,1)">${shape(drift, linear([[0, '#ffffff'], [1, '#a9c4f8']]))}</g>`,
  0.8,
);
