// The yard of a castle on the day of a tournament. Guards watch from the wall.
const {
  round, start, linear, radial, box, ellipse, shape, polygon, hills, canvas, glow, mirrored, addLayer, addPart, sky,
  tuft, verge,
} = require('../lib/place.js');
const { cloud, tower, flag, STONE, stones, watcher, banner, torch, bunting } = require('../pieces/castle.js');

start(409);
const SUN_X = 1060;
addLayer(
  'sky',
  sky([[0, '#1f7ff0'], [100, '#4fb4ff'], [187, '#b4e6ff'], [245, '#fff2c8']]) +
    glow(SUN_X, 60, 460, '#fff4c0', 0.7, 320),
  0.5,
);
for (const [name, x, y, scale] of [
  ['cloud1', 520, 190, 0.8],
  ['cloud2', 700, 130, 0.6],
  ['cloud3', 220, 130, 0.9],
  ['cloud4', 930, 180, 0.7],
]) {
  addPart(name, x, y, 340 * scale, 180 * scale, cloud(x, y, scale, 0.85), 1.1);
}

// the keep behind the wall, paler
let drawing = '';
for (const [x, height] of [[446, 178], [800, 178], [620, 226]]) {
  drawing += tower(x, 330, x === 620 ? 92 : 64, height, {
    roof: '#e0484e',
    roofHeight: x === 620 ? 110 : 84,
    flag: 'none',
    windows: [[0, 24], [0, 60]],
  });
}
drawing +=
  tower(60, 330, 70, 150, { roof: '#4b73a8', roofHeight: 80, flag: 'none', windows: [[0, 24]] }) +
  tower(1230, 330, 70, 160, { roof: '#4b73a8', roofHeight: 80, flag: 'none', windows: [[0, 24]] });
drawing =
  `<g opacity=".86">${drawing}</g>` + box(0, 0, 1280, 330, 0, linear([[0, '#fff2d0', 0], [1, '#fff2d0', 0.35]]));
addLayer('keep', drawing, 1.17);
addPart('flag', 0, 0, 90, 60, flag(0, 10, '#ffc53d', 1.2), 1.6);
addPart('watcher1', 0, 0, 50, 100, watcher(0, 14, 1, '#c9404e', '#c7cddd'), 1.5);
addPart('watcher2', 0, 0, 50, 100, watcher(0, 14, 0.95, '#3f7fd0', '#7a4a3a'), 1.5);
addPart('watcher3', 0, 0, 50, 100, watcher(0, 14, 0.9, '#8a5ac0', '#9aa4bc'), 1.5);

// the wall, which encloses the yard
drawing = box(-20, 222, 1320, 228, 0, linear([[0, '#ffdd98'], [0.4, '#f9bf78'], [1, '#d4866a']]));
drawing += stones(canvas.left, 236, canvas.right - canvas.left, 190, 220, '#d99a74');
for (let x = canvas.left - 14; x < canvas.right + 10; x += 46) {
  drawing +=
    box(x, 200, 30, 26, 2, linear([[0, STONE.bright], [1, STONE.light]])) + box(x, 200, 5, 26, 1, STONE.middle);
}
drawing += box(-20, 222, 1320, 8, 0, STONE.bright) + box(-20, 230, 1320, 8, 0, STONE.dark, 'opacity=".5"');
// the shadows of the towers on the wall
drawing += polygon(
  [[canvas.left - 20, 238], [150, 238], [330, 450], [canvas.left - 20, 450]], STONE.darkest, 'opacity=".45"',
);
drawing += polygon([[500, 238], [620, 238], [790, 450], [650, 450]], STONE.darkest, 'opacity=".4"');
drawing += polygon([[1180, 238], [1300, 238], [1474, 450], [1354, 450]], STONE.darkest, 'opacity=".3"');
// gate
drawing +=
  tower(856, 446, 70, 268, { flat: 1, windows: [[0, 48], [0, 118]] }) +
  tower(1046, 446, 70, 268, { flat: 1, windows: [[0, 48], [0, 118]] });
drawing += box(890, 196, 122, 252, 0, linear([[0, STONE.light], [1, STONE.middle]])) + stones(892, 206, 118, 100, 12);
drawing += [0, 1, 2].map(i => box(896 + i * 40, 178, 26, 22, 2, STONE.bright)).join('');
drawing += `<path d="M898,448V356A53,53 0 0 1 1004,356V448Z" fill="${STONE.dark}"/><path d="M906,448V358A45,45 0 0 1 996,358V448Z" fill="${linear([[0, '#3a2a66'], [1, '#8a6a9a']])}"/>`;
drawing += [918, 935, 951, 967, 984]
  .map(
    x =>
      `<path d="M${x},${318 + Math.abs(x - 951) * 0.35}V362l-4,-2l4,12l4,-12l-4,2" stroke="#2b2140" stroke-width="4.5" fill="#2b2140"/>`,
  )
  .join('');
drawing += `<path d="M910,340H992" stroke="#2b2140" stroke-width="4.5"/>`;
for (const x of [-163, 177, 347, 517, 684, 1104, 1427]) drawing += torch(x, 330, 0.95);
addLayer('wall', drawing);
addPart('banner_lion', 0, 0, 90, 320, banner(0, 0, 68, 150, '#e03a48', 'lion'), 1.5);
addPart('banner_crown', 0, 0, 90, 320, banner(0, 0, 68, 150, '#e03a48', 'crown'), 1.5);
addPart('bunting_left', -10, 70, 1200, 300, bunting(-10, 70, 560, 100, 36, 15), 1.2);
addPart('bunting_right', 1290, 60, 1200, 300, bunting(700, 100, 1290, 60, 36, 16), 1.2);

// yard
drawing = hills([[-10, 444], [300, 434], [640, 431], [980, 434], [1290, 444]], 640, STONE.darkest);
drawing += hills(
  [[-10, 449], [300, 439], [640, 436], [980, 439], [1290, 449]], 640,
  linear([[0, '#fff8e4'], [0.18, '#fae3bc'], [0.55, '#e0b48f'], [1, '#a5788a']]),
);
for (let row = 0; row < 4; row++) {
  const y = 460 + row * row * 9 + row * 20;
  drawing += mirrored(
    `<path d="M0,${y + 6}Q640,${y - 8} 1280,${y + 6}" fill="none" stroke="#b98a7c" stroke-width="${2 + row * 0.5}" opacity=".45"/>`,
  );
  for (let i = -3; i < 18; i++) {
    const t = (i + (row % 2) * 0.5) / 14;
    const [x, x2] = [640 + (t - 0.5) * (1350 + row * 160), 640 + (t - 0.5) * (1450 + row * 190)];
    drawing += `<path d="M${round(x)},${y - 2}L${round(x2)},${y + 20 + row * 14}" stroke="#b98a7c" stroke-width="2.4" opacity=".38"/>`;
  }
}
for (const [x, width] of [[700, 86], [930, 76]]) {
  drawing += ellipse(x, 530, width * 1.9, 32, radial([[0, '#fffce0', 0.8], [0.6, '#fff4c0', 0.5], [1, '#fff4c0', 0]]));
}
// Steps lead down to the viewer. This draws the joints between their stones, and plants.
drawing += verge(
  '#7d5a86', '#fff0cc',
  (x, y, size, i, [top, bottom]) =>
    box(x, top + 12, 2.6 * size, bottom - top - 14, 1, '#573a68', 'opacity=".5"') +
    box(x + 9 * size, top + 13, 34 * size, 3.4 * size, 2, '#e4c4b4', 'opacity=".4"') +
    (i % 3 == 1 ? tuft(x, bottom - 4, size * 0.6, '#5f7a58', '#8fa066') : ''),
);
addLayer('yard', drawing);

// sunlight that shines over the wall into the yard
const light = linear(
  [[0, '#fff0b0', 0], [0.3, '#fff0b0', 0.36], [0.6, '#fff0b0', 0.26], [1, '#fff0b0', 0]], 0, -60, 0, 590, true,
);
addLayer(
  'shafts',
  [[1160, 700, 30, 90], [1270, 930, 24, 78], [1040, 560, 12, 36]]
    .map(([from, to, width, width2]) =>
      polygon([[from - width, -60], [from + width, -60], [to + width2, 590], [to - width2, 590]], light),
    )
    .join(''),
  0.6,
);

// the frame in the foreground: the camera is in a dark gallery. The arch is attached to the upper edge of the screen,
// whatever its aspect ratio.
const stoneFill = linear([[0, '#2c1a4e'], [1, '#3f2660']]);
const lines = (heights, endX) =>
  heights.map(y => `<path d="M-60,${y}H${endX(y)}" stroke="#22123e" stroke-width="4" opacity=".8"/>`).join('');
const pillar =
  shape('M-60,-110H52V810H-60Z', stoneFill) +
  shape('M44,-110H52V810H44Z', '#ffc27a', 'opacity=".85"') +
  lines([-90, -30, 30, 90, 150, 206, 262, 330, 398, 466, 534, 602, 670], () => 46);
addLayer(
  'front', `<g transform="translate(-30,0)">${pillar}</g><g transform="translate(1310,0) scale(-1,1)">${pillar}</g>`, 1,
);
const arch =
  shape('M-60,-60H330Q96,60 52,300H-60Z', '#2c1a4e') +
  shape('M330,-60Q96,60 52,300H44Q86,56 300,-60Z', '#ffc27a', 'opacity=".9"') +
  lines([-20, 40, 100, 160, 220], y => round(46 + 200 * ((240 - y) / 280) ** 2));
addPart('arch_left', -30, 0, 800, 640, `<g transform="translate(-30,0)">${arch}</g>`, 1.17);
addPart('arch_right', 1310, 0, 800, 640, `<g transform="translate(1310,0) scale(-1,1)">${arch}</g>`, 1.17);
