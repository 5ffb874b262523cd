// Draws the village's notice board with the quests: a morning in the background, the wood, the paper on it, and the
// raccoon who has put it up.
const paint = require('./lib/paint.js');
const { writeDrawings } = require('./lib/content.js');

const {
  COLOURS, INK, box, circle, clipTo, ellipse, hills, icon, linear, radial, randomNumbers, round, shape, sparkle,
  squareArea,
} = paint;

const BEYOND = 300; // how far the background continues on both sides of the screen (1280 x 720)

const rays = (x, y, radius, count, colour, opacity) => {
  const random = randomNumbers(count);
  let outline = '';
  for (let i = 0; i < count; i++) {
    const angle = ((i + random() * 0.4) / count) * 2 * Math.PI;
    const halfAngle = (Math.PI / count) * (0.3 + random() * 0.3);
    const point = turn => `${round(x + radius * Math.cos(turn))} ${round(y + radius * Math.sin(turn))}`;
    outline += `M${x} ${y}L${point(angle - halfAngle)}L${point(angle + halfAngle)}Z`;
  }
  return shape(
    outline, radial([[0, colour, 1], [0.5, colour, 0.5], [1, colour, 0]], x, y, radius, true), `opacity="${opacity}"`,
  );
};

const cloud = (x, y, size, opacity) =>
  `<g opacity="${opacity}">${[[-0.3, 0, 0.15], [-0.12, -0.07, 0.2], [0.1, -0.05, 0.19], [0.28, 0.02, 0.13]]
    .map(([right, down, radius]) => circle(x + right * size, y + down * size, radius * size, '#fff'))
    .join('')}${box(x - size * 0.42, y - size * 0.02, size * 0.82, size * 0.15, size * 0.07, '#fff')}</g>`;

// ---------- a morning in the village, in the pale colours of a distant background
const tree = (x, y, size, name) =>
  ellipse(x, y + size * 0.46, size * 0.4, size * 0.07, '#1f5a40', 'opacity=".35"') + icon(name, x, y, size);

const morning = () => {
  const [from, to] = [-BEYOND, 1280 + BEYOND];
  const [sunX, sunY] = [1130, 110];
  let drawing = box(
    from, 0, to - from, 720, 0,
    radial(
      [[0, '#fffbe0'], [0.12, '#fff0b0'], [0.32, '#ffe0a0'], [0.55, '#a8e0ee'], [0.8, '#62b8ee'], [1, '#3f92dc']], sunX,
      sunY, 1250, true,
    ),
  );
  drawing += rays(sunX, sunY, 1350, 24, '#ffffff', 0.55);
  for (const [x, y, size, opacity] of [
    [-170, 190, 300, 0.75],
    [150, 120, 250, 0.85],
    [500, 62, 190, 0.6],
    [900, 66, 180, 0.7],
    [1440, 230, 280, 0.7],
  ])
    drawing += cloud(x, y, size, opacity);
  drawing += hills(
    [[from, 380], [-80, 430], [200, 350], [420, 400], [700, 330], [1000, 390], [1290, 330], [to, 400]], 720,
    linear([[0, '#b4e0ac'], [0.5, '#7cc48a']]),
  );
  for (const [x, y, size, name] of [
    [-215, 392, 120, 'house'],
    [1392, 352, 120, 'house-with-garden'],
    [1490, 372, 90, 'house'],
  ])
    drawing += `<g opacity=".9">${icon(name, x, y, size)}</g>`;
  drawing += hills(
    [[from, 500], [-60, 470], [300, 470], [640, 510], [1000, 460], [1290, 500], [to, 470]], 720,
    linear([[0, '#a6dd62'], [0.3, '#62b04a'], [1, '#2f7a4a']]),
  );
  for (const [x, y, size, name] of [
    [-240, 470, 200, 'evergreen-tree'],
    [-120, 500, 220, 'deciduous-tree'],
    [22, 520, 230, 'deciduous-tree'],
    [1262, 500, 250, 'deciduous-tree'],
    [1400, 500, 210, 'evergreen-tree'],
    [1520, 490, 230, 'deciduous-tree'],
  ])
    drawing += tree(x, y, size, name);
  drawing += hills(
    [[from, 640], [0, 610], [400, 650], [800, 640], [1280, 600], [to, 640]], 720,
    linear([[0, '#8fd84e'], [0.3, '#4a9c44'], [1, '#1f6a45']]),
  );
  const random = randomNumbers(5);
  for (let i = 0; i < 60; i++)
    drawing += icon(
      ['blossom', 'white-flower', 'tulip'][i % 3], from + random() * (to - from), 655 + random() * 60,
      16 + random() * 12,
    );
  return (
    drawing +
    box(
      from, 0, to - from, 720, 0,
      radial([[0, '#2a1560', 0], [0.6, '#2a1560', 0], [1, '#2a1560', 0.4]], 700, 300, 1000, true),
    )
  );
};

// ---------- the board: 1140 x 584. The paper begins 38 from its edges
const BOARD = { x: 70, y: 118, width: 1140, height: 584 };

const board = () => {
  const { x, y, width, height } = BOARD;
  const random = randomNumbers(12);
  let drawing = '';
  for (const [left, lean] of [[x + 44, -1.2], [x + width - 80, 1]]) {
    const post =
      box(left - 5, 74, 46, 640, 9, INK) +
      box(left, 79, 36, 640, 6, linear([[0, '#c98246'], [0.5, '#b0703a'], [1, '#7d4326']], 0, 0, 1, 0)) +
      box(left + 4, 82, 28, 6, 3, '#ffdcb0', 'opacity=".7"');
    drawing += `<g transform="rotate(${lean},${left},700)">${post}</g>`;
  }
  drawing += box(x - 6, y - 6, width + 12, height + 16, 32, INK);
  drawing +=
    box(x, y, width, height + 4, 27, '#7d4326') +
    box(x, y, width, height - 4, 27, linear([[0, '#d99250'], [0.4, '#c07a40'], [1, '#9a5a30']]));
  let grain = '';
  for (let i = 0; i < 8; i++) {
    const top = y + 4 + (i * height) / 7.6;
    grain +=
      box(x, top, width, 3.4, 0, '#7d4326', 'opacity=".55"') +
      box(x, top + 3.4, width, 2, 0, '#ffd0a0', 'opacity=".4"');
    for (let line = 0; line < 9; line++) {
      const [grainX, grainY, long] = [x + random() * width, top + 14 + random() * 48, 40 + random() * 110];
      grain += shape(
        `M${round(grainX)} ${round(grainY)}q${round(long / 2)} ${round(random() * 8 - 4)} ${round(long)} 0`, 'none',
        'stroke="#8a4e2a" stroke-width="2.4" stroke-linecap="round" opacity=".4"',
      );
    }
  }
  drawing +=
    clipTo(grain, box(x, y, width, height - 4, 27, '#000')) +
    box(x + 8, y + 3, width - 16, 7, 4, '#ffe4bc', 'opacity=".75"');
  const paper = [x + 22, y + 24, width - 44, height - 46];
  drawing += box(paper[0] - 2, paper[1] - 5, paper[2] + 4, paper[3] + 6, 22, '#6a3a26');
  drawing += box(...paper, 20, linear([[0, '#fffaf0'], [0.5, '#fff3da'], [1, '#ffeac2']]));
  for (const [left, top] of [
    [paper[0] + 16, paper[1] + 14],
    [paper[0] + paper[2] - 16, paper[1] + 14],
    [paper[0] + 16, paper[1] + paper[3] - 16],
    [paper[0] + paper[2] - 16, paper[1] + paper[3] - 16],
  ]) {
    drawing +=
      circle(left, top + 2, 6.5, '#8a6a3c', 'opacity=".5"') +
      circle(left, top, 6.5, INK) +
      circle(left, top - 0.5, 4.6, '#d0cadc') +
      circle(left - 1.4, top - 2, 1.7, '#fff');
  }
  return drawing;
};

// ---------- the pins of the notes
const pin = colours => () =>
  ellipse(5, 11, 17, 8, '#5a3a1a', 'opacity=".3"') +
  circle(0, 0, 19, INK) +
  circle(0, 0, 14.5, colours[1]) +
  circle(0, -1.5, 13, colours[0]) +
  ellipse(-4.5, -6, 5, 3.6, '#fff', 'opacity=".85" transform="rotate(-28,-4.5,-6)"');

// The light behind a note whose reward can be claimed. It has the shape of the note.
const light = () => {
  let drawing = '';
  for (let i = 12; i > 0; i--)
    drawing += box(
      -110 - i * 3.2, -130 - i * 3.2, 220 + i * 6.4, 260 + i * 6.4, 28 + i * 3, '#ffd65c', 'opacity=".11"',
    );
  for (const [x, y, size] of [[-112, -118, 20], [110, -134, 15], [122, 96, 22], [-124, 116, 13], [-4, -146, 11]])
    drawing += sparkle(x, y, size, '#fff');
  return drawing;
};

const paw = () =>
  box(-17, -13, 34, 28, 13, '#636363') +
  shape('M-6 2V13M6 2V13', 'none', `stroke="${INK}" stroke-width="3.4" stroke-linecap="round"`);

const pictures = {
  morning: { draw: morning, size: 760, area: { left: -BEYOND, width: 1280 + 2 * BEYOND } },
  board: { draw: board, size: 990, area: { left: 56, top: 70, width: 1168, height: 650 } },
  pin_easy: { draw: pin(COLOURS.go), size: 60, area: squareArea(24) },
  pin_normal: { draw: pin(COLOURS.blue), size: 60, area: squareArea(24) },
  pin_hard: { draw: pin(COLOURS.red), size: 60, area: squareArea(24) },
  light: { draw: light, size: 500, area: { left: -170, top: -190, width: 340, height: 380 } },
  paw: { draw: paw, size: 56, ink: 5, area: { left: -21, top: -17, width: 42, height: 38 } },
};

// The icons for types of quests. The game database refers to them by name.
const SUBJECTS = {
  map: 'world-map',
  forest: 'deciduous-tree',
  beach: 'palm-tree',
  snow: 'snow-capped-mountain',
  swamp: 'frog',
  volcano: 'volcano',
  castle: 'castle',
  grow: 'seedling',
  cards: 'joker',
  arena: 'trophy',
  crown: 'crown',
  star: 'glowing-star',
  clothes: 'top-hat',
  friends: 'handshake',
  family: 'chicken',
  globe: 'globe-showing-europe-africa',
  swords: 'crossed-swords',
  spell: 'magic-wand',
  broom: 'broom',
  goblin: 'goblin',
  chest: 'package',
  medal: 'sports-medal',
  gift: 'wrapped-gift',
  coins: 'money-bag',
  bow: 'bow-and-arrow',
  fist: 'oncoming-fist',
  pirate: 'pirate-flag',
  boxing: 'boxing-glove',
  elephant: 'elephant',
  fire: 'fire',
  mouse: 'mouse',
  scroll: 'scroll',
};
const subjectImages = Object.entries(SUBJECTS).map(([name, emoji]) => [
  name,
  { icon: `emoji:${emoji}`, size: 190, ink: 6 },
]);
writeDrawings('quests', 'Sprites/Quests/', pictures, {
  raccoon: { icon: 'emoji:raccoon', size: 210, ink: 7 },
  ...Object.fromEntries(subjectImages),
});
