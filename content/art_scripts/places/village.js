// The village at sunset, after the harvest, with a windmill and lanterns that sway.
const {
  round, between, start, radial, linear, box, circle, ellipse, hills, canvas, randomX, scaleCount, glow, rays, addLayer,
  addPart, tuft, verge,
} = require('../lib/place.js');
const { cloud, pine, SUN_X, house, windmill, sails, tree, lanterns, bigTree, bush } = require('../pieces/village.js');

start(11);
const SUN_Y = 272;

let drawing = `<rect x="${canvas.left}" y="${canvas.top}" width="1728" height="900" fill="#3a2478"/>`;
drawing += `<ellipse cx="${SUN_X}" cy="${SUN_Y + 60}" rx="1060" ry="600" fill="${radial([[0, '#fff2b0'], [0.16, '#ffd964'], [0.32, '#ffa53c'], [0.48, '#f56a4a'], [0.64, '#b8406f'], [0.82, '#6a2f8c'], [1, '#3a2478']])}"/>`;
addLayer('sky', drawing, 0.5);
addPart('rays', SUN_X, SUN_Y, 1700, 1700, rays(SUN_X, SUN_Y, 840, 22, '#ffd45a', 0.5, { uneven: 0.5 }), 0.6);
addPart(
  'sun', SUN_X, SUN_Y, 360, 360,
  circle(SUN_X, SUN_Y, 168, '#ffe9a6', 'opacity=".28"') +
    circle(SUN_X, SUN_Y, 136, '#fff0b8', 'opacity=".45"') +
    circle(SUN_X, SUN_Y, 106, linear([[0, '#fffbe0'], [1, '#ffe07a']])),
  1,
);
for (const [name, x, y, size, colour, opacity] of [
  ['cloud1', 250, 200, 250, '#ffb066', 0.85],
  ['cloud2', 1030, 190, 300, '#ffa060', 0.8],
  ['cloud3', 420, 130, 170, '#ff8a5c', 0.7],
  ['cloud4', 880, 112, 210, '#f0705f', 0.7],
]) {
  addPart(name, x, y, size * 1.6, 120, cloud(x, y, size, colour, opacity), 1);
}

// hills and a forest in the distance
drawing = hills(
  [[0, 330], [160, 285], [330, 325], [520, 350], [700, 338], [900, 300], [1090, 270], [1280, 320]], 500,
  linear([[0, '#e8826a'], [1, '#f7a764']]),
);
for (let x = canvas.left - 10; x < canvas.right + 20; x += between(22, 40)) {
  const height = between(56, 104);
  if (Math.abs(x - SUN_X) > 95) drawing += pine(x, 364 + 24 * Math.sin(x / 150), height, '#c9635f', '#f08a5c');
}
drawing += hills(
  [[0, 372], [200, 350], [420, 372], [640, 384], [860, 368], [1080, 346], [1280, 366]], 520,
  linear([[0, '#b45a56'], [1, '#d9814f']]),
);
drawing += glow(SUN_X, 380, 420, '#ffb84a', 0.55, 90);
addLayer('hills', drawing, 1);

// houses
drawing = house(470, 410, 70, { roof: '#a4485f' }) + house(812, 408, 70, { roof: '#8a4f86', colour: '#dd9a68' });
drawing += windmill(398, 412, 196);
drawing += house(228, 422, 150, { roof: '#c4444e' }) + house(1054, 422, 156, { colour: '#eab077', roof: '#4b73a8' });
drawing += house(906, 418, 104, { colour: '#e4a877', roof: '#c4444e' });
drawing += house(-110, 420, 120, { roof: '#4b73a8' }) + house(1390, 420, 130, { roof: '#c4444e' });
for (const [x, y, height, colour] of [
  [128, 430, 190, '#c9643c'],
  [548, 410, 84, '#c9734a'],
  [736, 408, 80, '#cf7a45'],
  [1172, 430, 200, '#bf5a3f'],
  [318, 430, 96, '#8f8a3c'],
  [964, 428, 92, '#9a8a3c'],
  [-10, 430, 130, '#9a8a3c'],
  [1290, 430, 120, '#8f8a3c'],
  [-200, 430, 200, '#bf5a3f'],
  [1490, 430, 190, '#c9643c'],
]) {
  drawing += tree(x, y, height, colour);
}
addLayer('houses', drawing);
addPart('sails', 398, 412 - 196 * 0.66, 200, 200, sails(398, 412, 196), 1.5);
addPart('puff', 0, 0, 44, 44, circle(0, 0, 20, '#fff'), 1);

// strings of lanterns. The joint of each is at its outer end
addPart('lanterns_left', 120, 170, 1000, 300, lanterns(120, 170, 560, 130, 46, 8), 1.5);
addPart('lanterns_right', 1170, 170, 1000, 300, lanterns(720, 130, 1170, 170, 46, 8), 1.5);

// meadow behind the lane
drawing = hills(
  [[-40, 418], [250, 404], [640, 398], [1030, 404], [1320, 418]], 620,
  linear([[0, '#b9a03c'], [0.2, '#7f8f3a'], [1, '#3f6a3c']]),
);
for (let i = 0; i < scaleCount(90); i++) {
  const x = randomX();
  const y = between(406, 424) + Math.abs(x - 640) * 0.015;
  drawing += `<path d="M${round(x - 3)},${round(y + 4)}Q${round(x - 2)},${round(y - 4)} ${round(x - 5)},${round(y - 9)}M${round(x)},${round(y + 4)}V${round(y - 11)}M${round(x + 3)},${round(y + 4)}Q${round(x + 2)},${round(y - 4)} ${round(x + 6)},${round(y - 8)}" stroke="${Math.abs(x - 640) < 330 ? '#ffd45e' : '#c9b04a'}" stroke-width="2" fill="none" stroke-linecap="round" opacity=".85"/>`;
}
for (const [from, to] of [[-220, -40], [60, 470], [810, 1220], [1330, 1500]]) {
  drawing += `<path d="M${from},421H${to}M${from},431H${to}" stroke="#8a4e42" stroke-width="4.5"/>`;
  for (let x = from + 10; x < to; x += 36) {
    drawing += box(x - 4, 408, 8, 32, 2, '#a8604a') + box(x + (x < SUN_X ? 1.5 : -4), 408, 2.5, 32, 1, '#ffc56b');
  }
}

// lane
drawing += hills([[-10, 446], [300, 434], [640, 430], [980, 434], [1290, 446]], 640, '#8a4f3c');
drawing += hills(
  [[-10, 450], [300, 438], [640, 434], [980, 438], [1290, 450]], 640,
  linear([[0, '#ffdd94'], [0.18, '#f7c077'], [0.55, '#dd9359'], [1, '#a9603f']]),
);
drawing += glow(SUN_X, 455, 430, '#ffd46a', 0.8, 80);
for (let i = 0; i < scaleCount(34); i++) {
  const [x, y, width] = [randomX(), between(456, 586), between(10, 34)];
  drawing +=
    ellipse(x, y, width, width * 0.2, '#8f4d3b', 'opacity=".28"') +
    ellipse(x, y - 2, width * 0.9, width * 0.14, '#ffe0a0', 'opacity=".35"');
}
const poppy = (x, y, size) =>
  tuft(x, y, size * 0.7, '#4a6a38', '#7d8c3e') +
  [[-9, -34, 5], [10, -40, 6]]
    .map(
      ([dx, dy, radius]) =>
        `<path d="M${x},${y}Q${x + dx * size * 0.3},${y + dy * size * 0.5} ${x + dx * size},${y + dy * size}" stroke="#4a6a38" stroke-width="2.4" fill="none"/>` +
        circle(x + dx * size, y + dy * size, radius * size, '#e8563c') +
        circle(x + dx * size, y + dy * size, radius * size * 0.35, '#4a2440'),
    )
    .join('');
drawing += verge('#3f5f3a', '#a8b04a', (x, y, size, i) =>
  i % 3 == 1 ? poppy(x, y, size) : tuft(x, y, size * 0.85, '#4a6a38', '#8a943e'),
);
addLayer('lane', drawing);

// the frame in the foreground: two old trees with dark leaves at their feet
addLayer(
  'front', `<g transform="translate(-34,0)">${bigTree(0, 1)}</g><g transform="translate(1314,0)">${bigTree(0, -1)}</g>`,
);
addPart('bush_left', -14, 676, 420, 320, bush(-14, 676, 1, 1), 1);
addPart('bush_right', 1294, 676, 420, 320, bush(1294, 676, 1, -1), 1);
