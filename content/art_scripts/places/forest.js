// A clearing in the forest: light shines through the leaves, in front of a tree with a door.
const {
  preserveSeed, blurFilter, define, round, mix, between, start, linear, radial, box, ellipse, shape, hills, icon,
  canvas, randomX, scaleCount, foliage, lightShaft, glow, silhouetteFilter, mirrored, addLayer, addPart, tuft, verge,
} = require('../lib/place.js');
const { trunk, SUN_X, burrow, mushroom, fern } = require('../pieces/forest.js');

start(101);
const SUN_Y = 150;
const TOP = canvas.top;

// the background: bright haze in the clearing, dark green around it
let drawing = `<rect x="${canvas.left}" y="${TOP}" width="1728" height="900" fill="#187a64"/>`;
drawing += `<ellipse cx="${SUN_X + 60}" cy="${SUN_Y + 90}" rx="860" ry="520" fill="${radial([[0, '#fffff0'], [0.16, '#fffcb8'], [0.32, '#e8f886'], [0.52, '#a4e068'], [0.76, '#48b068'], [1, '#187a64']])}"/>`;

const haze = (y, height, colour, opacity) =>
  box(0, y - height, 1280, height, 0, linear([[0, colour, 0], [1, colour, opacity]]));

// The trees are drawn as wide as the screen. Beyond its edges they are mirrored.
const onScreen = draw => {
  canvas.isWide = false;
  const trees = draw();
  canvas.isWide = true;
  return mirrored(trees);
};

drawing += onScreen(() => {
  let far = '';
  for (const [x, width] of [
    [20, 14],
    [52, 20],
    [110, 12],
    [150, 24],
    [210, 10],
    [345, 12],
    [372, 18],
    [430, 9],
    [455, 13],
    [640, 9],
    [668, 15],
    [720, 10],
    [778, 22],
    [820, 11],
    [880, 17],
    [905, 11],
    [964, 20],
    [1040, 13],
    [1082, 24],
    [1150, 12],
    [1190, 18],
    [1256, 22],
  ]) {
    far += trunk(x, 388, width, mix('#d4ee9c', '#8fd07c', Math.min(1, Math.abs(x - SUN_X - 60) / 620)), {
      turn: between(-16, 16),
      low: 0.55,
    });
  }
  return far + haze(400, 190, '#fdffd0', 0.85);
});

// a deer that watches from the clearing
drawing += `<g filter="url(#${silhouetteFilter('#a9d477', 1, 0.3)})">${icon('deer', 498, 352, 66, { flip: -1 })}${icon('deer', 556, 362, 44)}</g>`;
drawing += hills(
  [[0, 388], [300, 374], [640, 382], [980, 372], [1280, 388]], 620, linear([[0, '#e2f79a'], [1, '#86cf5e']]),
);
addLayer('air', drawing, 0.9);

// nearer trees and their leaves
drawing = onScreen(() => {
  let near = '';
  for (const [x, width, turn] of [
    [-10, 54, 16],
    [104, 40, -12],
    [396, 22, 8],
    [716, 26, -10],
    [922, 44, 14],
    [1088, 30, -14],
    [1172, 58, 10],
  ]) {
    near += trunk(x, 404 + width * 0.1, width, mix('#86c86c', '#3f9a6c', Math.min(1, Math.abs(x - SUN_X) / 640)), {
      turn,
      bark: 3,
      low: 0.8,
    });
  }
  near += foliage(110, 160, 240, 76, 34, ['#3f9f6a', '#5cb868', '#8cd468'], 1, 0.3, { leafSize: 6 });
  near += foliage(1120, 160, 280, 84, 40, ['#379466', '#52ae66', '#82cc66'], -1, 0.3, { leafSize: 6 });
  near += foliage(850, 120, 130, 34, 18, ['#6fc068', '#9cda70', '#d0f088'], -1, 0.4, { leafSize: 5 });
  for (const [x, y, width, height] of [
    [40, 394, 90, 36],
    [440, 402, 44, 16],
    [700, 400, 60, 22],
    [850, 396, 84, 32],
    [1100, 394, 110, 40],
    [1250, 388, 80, 48],
  ]) {
    near += foliage(
      x, y, width, height, 11, ['#2f8f56', '#4fae50', '#84cf4e', '#c8f060'], x < SUN_X + 60 ? 0.8 : -0.8, -0.9,
      { leafSize: 5 },
    );
  }
  // the canopy, with a single gap for the light
  near += foliage(130, 60, 270, 70, 44, ['#1f7a54', '#2f9458', '#56b858', '#9cdc58'], 1, 0.5, { leafSize: 7 });
  near += foliage(980, 50, 370, 76, 60, ['#1f7a54', '#2f9458', '#56b858', '#9cdc58'], -1, 0.5, { leafSize: 7 });
  return near + foliage(640, -50, 680, 60, 60, ['#166048', '#1f7a54', '#2f9458'], -1, 0.5, { leafSize: 7 });
});
addLayer('trees', drawing);

// shafts of light through the leaves, with hard edges and a common direction
const SHAFTS = [
  [404, -60, 880, 640, 44, 150, 0.62],
  [300, -60, 580, 630, 13, 46, 0.4],
  [520, -60, 1150, 630, 16, 62, 0.5],
  [600, -60, 1370, 590, 10, 46, 0.38],
  [206, -60, 340, 610, 9, 32, 0.3],
];
// Everything outside the light is multiplied by a dark colour, which makes the light shine.
const outside = define(
  'outside',
  id =>
    `<mask id="${id}"><rect x="${canvas.left}" y="${TOP}" width="1728" height="900" fill="#fff"/>` +
    `<ellipse cx="${SUN_X}" cy="${SUN_Y + 30}" rx="270" ry="290" fill="${radial([[0, '#000'], [0.5, '#000', 0.8], [1, '#000', 0]])}"/>` +
    `<g filter="url(#${blurFilter(2)})">${SHAFTS.map(([x0, y0, x1, y1, w0, w1]) => shape(`M${x0 - w0},${y0}L${x0 + w0},${y0}L${x1 + w1},${y1}L${x1 - w1},${y1}Z`, '#000')).join('')}</g></mask>`,
);
const shade = linear([[0, '#3f9a78'], [0.5, '#5fb87a'], [0.88, '#a4e08a'], [1, '#ffffff']], 0, -40, 0, 470, true);
addLayer(
  'shade',
  `<g mask="url(#${outside})"><rect x="${canvas.left}" y="${TOP}" width="1728" height="570" fill="${shade}"/></g>`, 0.8,
);
addLayer(
  'shafts',
  SHAFTS.map(([x0, y0, x1, y1, w0, w1, opacity]) => lightShaft(x0, y0, x1, y1, w0, w1, '#fff9b0', opacity)).join('') +
    glow(SUN_X, 0, 300, '#ffffe0', 0.6, 200),
  0.6,
);

// the tree with a door
drawing = burrow(286, 428);
for (const [x, y, width, height] of [[214, 416, 34, 16], [372, 418, 30, 14], [226, 146, 24, 16]]) {
  drawing += foliage(x, y, width, height, 10, ['#2f8f4a', '#58b84a', '#a8e04e'], 1, -0.6, { leafSize: 4 });
}
for (const [x, y, count] of [[206, 120, 11], [252, 100, 7]]) {
  let vine = `M${x},${y}`;
  let leaves = '';
  for (let i = 0; i < count; i++) {
    const leafX = x + Math.sin(i * 0.9) * 7;
    vine += `L${round(leafX)},${y + i * 17}`;
    leaves += `<path transform="translate(${round(leafX)},${y + i * 17}) rotate(${i % 2 ? 30 : 150})" d="M0,0Q7,-8 15,0Q7,7 0,0Z" fill="${i % 3 ? '#58b84a' : '#a8e04e'}"/>`;
  }
  drawing += `<path d="${vine}" stroke="#2f7a44" stroke-width="2.6" fill="none"/>` + leaves;
}
drawing += mushroom(402, 428, 1) + mushroom(420, 432, 0.7) + mushroom(180, 434, 0.8);
for (const [x, scale] of [
  [-170, 1.1],
  [-60, 1.3],
  [20, 1.2],
  [150, 0.9],
  [452, 0.8],
  [560, 0.7],
  [650, 0.8],
  [760, 0.9],
  [900, 1],
  [1010, 0.8],
  [1110, 1.2],
  [1230, 1.3],
  [1350, 1],
  [1450, 1.2],
]) {
  drawing += fern(x, 440, scale, '#3f9a56', '#b6e05c');
}
addLayer('burrow', drawing);

// The trees above the image, for portrait windows. Their leaves meet over the clearing.
addPart(
  'roof', 640, -260, 1728, 520,
  preserveSeed(() => {
    let leaves = box(0, -520, 1280, 400, 0, linear([[0, '#0c2f34'], [1, '#124440']]));
    const rows = [
      [-130, 70, 15, ['#124440', '#1a5a48', '#277a4e', '#3a9a54']],
      [-215, 90, 11, ['#0f3a3c', '#164e44', '#1d6046']],
      [-330, 100, 9, ['#0d3236', '#113f3d', '#164a40']],
      [-450, 100, 8, ['#0c2f34', '#0f3739', '#123f3c']],
    ];
    for (const [y, height, count, colours] of rows.reverse()) {
      for (let x = canvas.left - 40; x < canvas.right + 200; x += 190) {
        leaves += foliage(
          x + between(-30, 30), y + between(-18, 8), 150, height * 0.8, count, colours, x < SUN_X ? 0.8 : -0.8, 0.9,
          { leafSize: 8, leaves: count },
        );
      }
    }
    return leaves;
  }),
  1,
);

// lane
drawing = hills([[-10, 438], [300, 430], [640, 427], [980, 430], [1290, 438]], 640, '#c8ea6a');
drawing += hills([[-10, 445], [300, 435], [640, 432], [980, 435], [1290, 445]], 640, '#4f7a3c');
drawing += hills(
  [[-10, 450], [300, 440], [640, 437], [980, 440], [1290, 450]], 640,
  linear([[0, '#fffcd0'], [0.16, '#f9ec94'], [0.5, '#cfcb5c'], [1, '#7c9a46']]),
);
for (let x = canvas.left - 4; x < canvas.right + 10; x += between(9, 17)) {
  const y = 447 - Math.sin((x / 1280) * Math.PI) * 11;
  const height = between(7, 16);
  drawing += `<path d="M${round(x - 4)},${round(y)}Q${round(x - 2)},${round(y - height * 0.6)} ${round(x - 6)},${round(y - height)}Q${round(x + 1)},${round(y - height * 0.6)} ${round(x + 1)},${round(y - height * 1.2)}Q${round(x + 3)},${round(y - height * 0.5)} ${round(x + 7)},${round(y - height * 0.8)}Q${round(x + 4)},${round(y - height * 0.4)} ${round(x + 4)},${round(y)}Z" fill="${['#6fb04a', '#a8d858', '#559a48'][Math.floor(between(0, 3))]}"/>`;
}
// spots of sunlight on the ground, all with the same slant
for (let i = 0; i < scaleCount(38); i++) {
  const width = between(12, 46);
  drawing += ellipse(
    randomX(), between(458, 590), width, width * 0.17, i % 3 ? '#fffcc0' : '#5f7a3e', `opacity="${i % 3 ? 0.5 : 0.3}"`,
  );
}
drawing += ellipse(850, 530, 330, 50, radial([[0, '#ffffff', 0.8], [0.5, '#fffbb0', 0.6], [1, '#fffbb0', 0]]));
drawing += verge('#2f6a4a', '#a8d858', (x, y, size, i) =>
  i % 4 == 2
    ? mushroom(x, y, size * 0.8) + mushroom(x + 20 * size, y + 4, size * 0.5)
    : i % 4 == 0
      ? fern(x, y, size * 0.7, '#2a7450', '#6fb35a')
      : tuft(x, y, size * 0.8, '#2c7a4c', '#6fae50') + tuft(x + 34 * size, y + 7, size * 0.55, '#2c7a4c', '#6fae50'),
);
addLayer('lane', drawing, 1.17);

// the frame in the foreground: dark trunks and leaves
const frame = () =>
  shape('M-60,810V-110H34Q14,160 26,330Q34,470 96,600Q120,650 150,720V810Z', linear([[0, '#143a3c'], [1, '#1a4a40']])) +
  shape('M34,-110Q14,160 26,330Q34,470 96,600Q70,570 54,540Q6,420 8,320Q0,160 16,-110Z', '#9fd85a', 'opacity=".8"');
const FRONT_LEAVES = ['#0f3638', '#185042', '#2c7a4a'];
addLayer(
  'front', `<g transform="translate(-52,0)">${frame()}</g><g transform="translate(1332,0) scale(-1,1)">${frame()}</g>`,
  1,
);
addPart('leaves_left', 0, 0, 560, 360, foliage(0, 40, 200, 96, 34, FRONT_LEAVES, 0.8, 0.5, { leafSize: 11 }), 1.17);
addPart(
  'leaves_right', 1280, 0, 560, 360, foliage(1280, 40, 190, 100, 34, FRONT_LEAVES, -0.8, 0.5, { leafSize: 11 }), 1.17,
);
addPart(
  'leaf', 0, 0, 20, 14,
  '<path d="M-9,0Q0,-8 9,0Q0,7 -9,0Z" fill="#fff"/><path d="M-9,0H7" stroke="#000" stroke-opacity=".25" stroke-width="1.4"/>',
  2,
);
