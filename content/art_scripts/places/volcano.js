// The foot of the erupting volcano, with a lake of lava behind the lane.
const {
  round, between, start, linear, box, ellipse, shape, polygon, hills, canvas, randomX, scaleCount, glow, addLayer,
  addPart, sky, verge,
} = require('../lib/place.js');
const { smokePuff, lavaStream, rock, crack } = require('../pieces/volcano.js');

start(51);
const VOLCANO_X = 420;
const VOLCANO_Y = 196;
addLayer(
  'sky',
  sky([[0, '#1d0f3a'], [122, '#5c1f58'], [230, '#c23a4c'], [331, '#ff7a32'], [410, '#ffcc5a']]) +
    glow(VOLCANO_X, VOLCANO_Y + 20, 560, '#ff6a2a', 0.8, 380),
  0.5,
);

// two layers of smoke, which drift at different speeds
let drawing = '';
for (let x = canvas.left - 60; x < canvas.right + 90; x += between(46, 86)) {
  const radius = between(38, 78);
  drawing += smokePuff(
    x, 66 - radius * 0.62 + between(-12, 10), radius, '#4a1c50', Math.abs(x - VOLCANO_X) < 200 ? '#ff8a3c' : '#c4503f',
  );
}
addLayer(
  'smoke1', drawing + `<rect x="${canvas.left}" y="${canvas.top}" width="1728" height="120" fill="#4a1c50"/>`, 0.8,
);
drawing = '';
for (let x = canvas.left - 60; x < canvas.right + 90; x += between(60, 110)) {
  const radius = between(44, 84);
  drawing += smokePuff(x, 22 - radius * 0.55 + between(-10, 8), radius, '#27103f', '#7d2c4c');
}
addLayer(
  'smoke2', drawing + `<rect x="${canvas.left}" y="${canvas.top}" width="1728" height="80" fill="#27103f"/>`, 0.8,
);

// distant peaks and the volcano
drawing = polygon(
  [[-230, 430], [-150, 320], [-90, 350], [-30, 290], [60, 300], [120, 340], [190, 272], [260, 430]], '#a23c4e',
);
drawing += polygon(
  [[820, 430], [930, 290], [980, 322], [1060, 250], [1150, 330], [1220, 286], [1320, 340], [1400, 280], [1510, 430]],
  '#a8404c',
);
drawing +=
  polygon([[1060, 250], [1150, 330], [1120, 430], [1080, 430]], '#7d2c4a') +
  polygon([[190, 272], [260, 430], [200, 430]], '#7d2c4a') +
  polygon([[1400, 280], [1510, 430], [1430, 430]], '#7d2c4a');
drawing += shape('M130,430Q300,350 366,196Q420,212 476,196Q540,350 730,430Z', linear([[0, '#5a2548'], [1, '#8a3547']]));
drawing += shape('M476,196Q540,350 730,430H520Q470,320 440,204Z', '#3f1a40') + ellipse(421, 198, 55, 10, '#fff0a0');
addLayer('volcano', drawing, 1.1);
drawing =
  lavaStream('M400,202Q392,250 366,280T340,350T290,420', 10) +
  lavaStream('M430,204Q440,260 428,300T450,360T440,420', 13) +
  lavaStream('M456,202Q476,250 500,290T560,370T600,420', 8);
addLayer('streams', drawing, 1.1);
addPart('crater', 421, 190, 380, 300, glow(421, 190, 170, '#ffd04a', 1, 120), 0.6);
addPart(
  'flame', 421, 200, 120, 260,
  shape('M392,200Q404,130 398,96Q424,130 430,84Q436,132 456,108Q444,150 450,200Z', '#ffb02e', 'opacity=".9"') +
    shape('M404,200Q414,150 412,126Q426,150 430,122Q434,154 440,200Z', '#fff3b0'),
  1.4,
);
addPart('puff', 0, 0, 130, 130, smokePuff(0, 0, 54, '#4a1c50', '#c4503f'), 1);

// lava lake
addLayer(
  'lake', hills([[0, 404], [640, 398], [1280, 404]], 490, linear([[0, '#ffe478'], [0.3, '#ff9430'], [1, '#d8342c']])),
  0.8,
);
for (const name of ['glitter1', 'glitter2']) {
  drawing = '';
  for (let i = 0; i < scaleCount(46); i++) {
    drawing += box(
      randomX(), between(406, 440), between(24, 100), 3, 1.5, i % 3 ? '#fff0a0' : '#c22f2c',
      `opacity="${round(between(0.4, 0.9))}"`,
    );
  }
  addLayer(name, drawing, 0.9);
}
addLayer('heat', glow(640, 410, 860, '#ffb03a', 0.75, 80), 0.5);

drawing = '';
for (const [x, width, height] of [
  [40, 90, 150],
  [170, 50, 66],
  [1240, 96, 170],
  [1110, 52, 74],
  [690, 44, 40],
  [880, 56, 58],
  [300, 40, 40],
  [-130, 70, 90],
  [-190, 80, 130],
  [1410, 70, 80],
  [1480, 80, 120],
]) {
  drawing += rock(x, 446, width, height);
}
addLayer('rocks', drawing);

// lane
drawing = hills([[-10, 440], [300, 430], [640, 427], [980, 430], [1290, 440]], 640, '#ffb03a');
drawing += hills([[-10, 447], [300, 437], [640, 434], [980, 437], [1290, 447]], 640, '#5a2440');
drawing += hills(
  [[-10, 452], [300, 442], [640, 439], [980, 442], [1290, 452]], 640,
  linear([[0, '#ffc09a'], [0.2, '#d58a84'], [0.6, '#a05f78'], [1, '#653660']]),
);
for (let i = 0; i < scaleCount(46); i++) {
  const [x, y, width] = [randomX(), between(460, 580), between(16, 50)];
  drawing += polygon(
    [
      [x - width, y],
      [x - width * 0.5, y - width * 0.16],
      [x + width * 0.6, y - width * 0.14],
      [x + width, y + 1],
      [x + width * 0.3, y + width * 0.16],
      [x - width * 0.6, y + width * 0.12],
    ],
    i % 2 ? '#d89488' : '#6b3858', 'opacity=".35"',
  );
}
drawing += crack(60, 480, 4, 26) + crack(540, 470, 4, 24) + crack(1090, 476, 4, 22) + crack(300, 548, 3, 26);
drawing += verge('#2c1540', '#ff9a3c', (x, y, size, i) =>
  i % 2 ? rock(x, y, 34 * size, 22 * size) : crack(x - 40 * size, y - 6, 4, 22 * size),
);
addLayer('lane', drawing);

const FRONT = '#1a0c2c';
const crags = [
  [-60, 810],
  [-60, 420],
  [-8, 380],
  [14, 470],
  [44, 520],
  [40, 590],
  [84, 566],
  [112, 640],
  [164, 664],
  [190, 810],
];
const rim = 'M-8,380L14,470L44,520L40,590L84,566L112,640L164,664';
drawing =
  polygon(crags, FRONT) +
  `<path d="${rim}" fill="none" stroke="${linear([[0, '#ff9a3c'], [0.6, '#ff7a32'], [1, '#ff7a32', 0]])}" stroke-width="4" stroke-linejoin="round"/>`;
addLayer(
  'front', `<g transform="translate(-18,0)">${drawing}</g><g transform="translate(1298,14) scale(-1,1)">${drawing}</g>`,
  0.9,
);
