// Draws the shop: a market stall with its awning and lights, heaps of coins and gems, and the posters of packs.
const fs = require('fs');
const path = require('path');
const sharp = require('sharp');
const paint = require('./lib/paint.js');
const { writePictures } = require('./lib/content.js');

const { INK, box, circle, clip, define, icon, linear, mix, radial, randomNumbers, round, shape, sparkle } = paint;

const inside = (drawing, area) => `<g clip-path="url(#${clip(area)})">${drawing}</g>`;
const glow = (x, y, radius, colour, opacity = 1) =>
  circle(x, y, radius, radial([[0, colour, 1], [0.3, colour, 0.6], [0.6, colour, 0.2], [1, colour, 0]]), `opacity="${opacity}"`);
const rays = (x, y, radius, count, colour, opacity) => {
  const random = randomNumbers(count);
  let outline = '';
  for (let i = 0; i < count; i++) {
    const angle = ((i + random() * 0.25) / count) * 2 * Math.PI;
    const half = (Math.PI / count) * (0.4 + random() * 0.3);
    const at = turn => `${round(x + radius * Math.cos(turn))} ${round(y + radius * Math.sin(turn))}`;
    outline += `M${x} ${y}L${at(angle - half)}L${at(angle + half)}Z`;
  }
  return shape(outline, radial([[0, colour, 1], [0.5, colour, 0.6], [1, colour, 0]], x, y, radius, true), `opacity="${opacity}"`);
};

// An ink outline, and an edge of light from above.
const lit = ink =>
  `url(#${define(`lit${ink}`, id => `<filter id="${id}" x="-25%" y="-25%" width="150%" height="150%" color-interpolation-filters="sRGB">
    <feOffset in="SourceAlpha" dy="${ink * 1.1}"/><feGaussianBlur stdDeviation=".5" result="moved"/>
    <feFlood flood-color="#fffbe6" flood-opacity=".75"/><feComposite in2="moved" operator="out"/><feComposite in2="SourceAlpha" operator="in" result="rim"/>
    <feGaussianBlur in="SourceAlpha" stdDeviation="${ink * 0.62}"/><feComponentTransfer result="swollen"><feFuncA type="linear" slope="14" intercept="-.75"/></feComponentTransfer>
    <feFlood flood-color="${INK}"/><feComposite in2="swollen" operator="in" result="ink"/>
    <feMerge><feMergeNode in="ink"/><feMergeNode in="SourceGraphic"/><feMergeNode in="rim"/></feMerge></filter>`)})`;
const thing = (name, x, y, size, turn = 0, stretch = 1, ink = 3) => icon(name, x, y, size, { turn, stretch, filter: lit(ink) });

// ---------- what is sold, 200 x 200: the more for the money, the more there is to see

const heap = (name, places) => () => places.map(([x, y, size, turn, stretch]) => thing(name, x, y, size, turn, stretch)).join('');
const whole = drawing => `<g transform="translate(100,100) scale(.88) translate(-100,-100)">${drawing}</g>`;
const stars = places => places.map(([x, y, size]) => sparkle(x, y, size, '#fff')).join('');

const coinsFree = heap('coin', [[62, 122, 84, -12, 0.92], [138, 122, 84, 12, 0.92], [100, 80, 92]]);
const coinsPile = heap('coin', [[100, 52, 74], [62, 88, 80, 8], [138, 88, 80, -8], [34, 138, 74, -10, 0.9], [166, 138, 74, 10, 0.9], [100, 138, 94]]);
const coinsPack = () => {
  const drawing = heap('coin', [[30, 128, 62, -14, 0.85], [170, 126, 62, 14, 0.85], [150, 66, 58, 20, 0.8], [52, 64, 52, -20, 0.8]])();
  return drawing + thing('money-bag', 100, 92, 168) + heap('coin', [[58, 160, 66, -8, 0.92], [142, 160, 66, 10, 0.92], [100, 168, 72]])();
};
const coinsSafe = () =>
  heap('coin', [[36, 60, 56, -20, 0.8], [164, 58, 56, 18, 0.8], [100, 34, 66], [64, 58, 66, 8], [136, 58, 66, -8], [100, 66, 70]])() +
  chestFull(['#ffe28a', '#ffb52e', '#d97a0b']) +
  heap('coin', [[22, 172, 56, -14, 0.85], [178, 172, 56, 14, 0.85]])() + stars([[40, 26, 16], [170, 24, 13]]);
const gemsFree = heap('gem-stone', [[58, 126, 76, -14], [142, 126, 76, 14], [100, 78, 98]]);
const gemsPile = heap('gem-stone', [[100, 46, 72], [50, 88, 78, -12], [150, 88, 78, 12], [100, 92, 70], [30, 142, 72, -18], [170, 142, 72, 18], [100, 130, 102]]);
const gemsPack = () =>
  heap('gem-stone', [[64, 42, 62, -16], [136, 42, 62, 16], [100, 30, 66], [30, 92, 70, -20], [170, 92, 70, 20], [68, 94, 80, -6], [132, 94, 80, 6], [22, 150, 66, -22], [178, 150, 66, 22], [62, 152, 80, -8], [138, 152, 80, 8], [100, 142, 98]])() +
  stars([[182, 30, 14]]);
const gemsSafe = () =>
  heap('gem-stone', [[34, 62, 60, -24], [166, 60, 60, 24], [100, 30, 72], [66, 56, 68, -8], [134, 56, 68, 8], [100, 68, 72]])() +
  chestFull(['#e0b8ff', '#a95cf7', '#6a2cc0']) +
  heap('gem-stone', [[20, 170, 60, -18], [180, 170, 60, 18]])() + stars([[34, 24, 17], [172, 22, 13], [186, 96, 9]]);

// The lower half of a chest, open and full.
function chestFull([pale, middle, dark]) {
  const strap = x => box(x, 92, 18, 92, 3, linear([[0, '#fff0b0'], [0.4, '#ffc53d'], [1, '#d9860b']]), `stroke="${INK}" stroke-width="3"`);
  return (
    shape('M26 94H174L166 178Q165 188 155 188H45Q35 188 34 178Z', linear([[0, pale], [0.3, middle], [1, dark]]), `stroke="${INK}" stroke-width="6" stroke-linejoin="round"`) +
    shape('M36 120H164M37 150H162', 'none', `stroke="${dark}" stroke-width="3" opacity=".7"`) +
    strap(46) + strap(136) +
    box(20, 86, 160, 20, 7, linear([[0, '#fff0b0'], [0.45, '#ffc53d'], [1, '#e08e0b']]), `stroke="${INK}" stroke-width="5"`) +
    box(82, 94, 36, 42, 9, linear([[0, '#fff0b0'], [0.45, '#ffc53d'], [1, '#d9860b']]), `stroke="${INK}" stroke-width="5"`) +
    circle(100, 110, 6, INK) + shape('M97 110H103L105 126H95Z', INK)
  );
}

// ---------- the stall

const STRIPES = 14;
const WIDTH = 1160;
const awning = () => {
  const width = WIDTH / STRIPES;
  let drawing = box(12, 60, WIDTH - 24, 60, 0, linear([[0, '#140c38', 0.6], [1, '#140c38', 0]]));
  let cloth = '';
  for (let i = 0; i < STRIPES; i++) {
    const colours = i % 2 ? ['#ffffff', '#fff3da', '#dcc394'] : ['#ff8d8f', '#f2545b', '#b92f3a'];
    const x = round(4 + i * (WIDTH - 8) / STRIPES);
    const far = round(4 + (i + 1) * (WIDTH - 8) / STRIPES);
    const middle = round((x + far) / 2);
    cloth += shape(`M${x} 8H${far}V68Q${far} 98 ${middle} 98Q${x} 98 ${x} 68Z`, linear([[0, colours[0]], [0.45, colours[1]], [1, colours[2]]]), `stroke="${INK}" stroke-width="5"`);
  }
  drawing += cloth + box(4, 6, WIDTH - 8, 14, 6, '#fff', 'opacity=".45"') + box(2.5, 3.5, WIDTH - 5, 20, 8, 'none', `stroke="${INK}" stroke-width="6"`);
  return drawing;
};
const lights = () => {
  let drawing = '';
  for (let i = 1; i < STRIPES; i++) {
    const x = 4 + i * (WIDTH - 8) / STRIPES;
    const colour = ['#ffe27a', '#8fe4ff', '#ffb0c8'][i % 3];
    drawing += glow(x, 36, 34, colour, 0.95) + circle(x, 34, 10, INK) + circle(x, 34, 6.5, colour) + circle(x - 2, 31.5, 2.2, '#fff');
  }
  return drawing;
};

const stall = () => {
  const height = 400;
  const wood = linear([[0, '#eba45c'], [0.3, '#c2763a'], [1, '#7d4326']]);
  const back = radial([[0, '#a878ee'], [0.35, '#6f4bc0'], [0.75, '#43307f'], [1, '#2d2060']], WIDTH / 2, 170, 660, true);
  let drawing = box(0, 0, WIDTH, height, 0, back) + rays(WIDTH / 2, 170, 760, 30, '#e6d4ff', 0.2);
  for (let i = 1; i < 14; i++) drawing += box(i * WIDTH / 14, 0, 3, height, 0, '#1e1440', 'opacity=".22"');
  drawing += box(0, 300, WIDTH, 40, 0, linear([[0, '#140c38', 0], [1, '#140c38', 0.55]]));
  const ledge = box(0, 338, WIDTH, 62, 0, INK) + box(0, 344, WIDTH, 44, 0, wood) + box(0, 344, WIDTH, 6, 0, '#ffe4b0', 'opacity=".8"');
  const area = box(6, 6, WIDTH - 12, height - 12, 24, '#000');
  return box(0, 0, WIDTH, height, 30, INK) + inside(drawing + ledge, area);
};

const shelf = () => {
  const wood = linear([[0, '#f0b068'], [0.25, '#c2763a'], [1, '#7d4326']]);
  let drawing = box(0, 0, WIDTH, 40, 12, INK) + box(5, 5, WIDTH - 10, 28, 8, wood) + box(9, 6, WIDTH - 18, 5, 2, '#ffe4b0', 'opacity=".85"');
  for (let i = 1; i < 5; i++) drawing += box(i * WIDTH / 5 + (i % 2) * 26, 12, 3, 20, 1, '#6a3720', 'opacity=".5"');
  return drawing;
};

// White light on a tile, whatever its colour.
const tileLight = () => {
  const light = rays(100, 84, 190, 16, '#fff', 0.5) + circle(100, 84, 130, radial([[0, '#fff', 0.95], [0.35, '#fff', 0.5], [1, '#fff', 0]]));
  return inside(light, box(0, 0, 200, 200, 12, '#000'));
};

// ---------- packs, 640 x 640: the only hot colours of the page

const treasure = (count, seed, gems = 11) => {
  const random = randomNumbers(seed);
  const places = [];
  for (let i = 0; i < count; i++) {
    const across = random();
    const top = 462 + (1 - Math.sin(across * Math.PI)) * 70;
    places.push([across * 680 - 20, top + random() * (660 - top), 58 + random() * 24, random() * 60 - 30, 0.6 + random() * 0.4]);
  }
  places.sort((one, other) => one[1] - other[1]);
  return places.map(([x, y, size, turn, stretch], i) => (i % gems === 5 ? thing('gem-stone', x, y, size * 1.15, turn, 1, 2.4) : thing('coin', x, y, size, turn, stretch, 2.4))).join('');
};

const HOT = ['#ffd65c', '#ff8a3c', '#b8367c', '#3f1a6e'];
const MOODS = { hot: [HOT, '#34125c'], rosy: [['#ffc0a0', '#ff6f7c', '#a02f86', '#3a1a6a'], '#2f1258'], icy: [['#d8f6ff', '#58b8f5', '#5a4fc4', '#2a1a66'], '#241058'], leafy: [['#fff08a', '#ffa53c', '#b84a3c', '#43204e'], '#3c1848'] };
const poster = (mood, hero) => () => {
  const [sky, curtain] = MOODS[mood];
  const drawing =
    box(0, 0, 640, 640, 0, radial([[0, '#fffbe0'], [0.18, sky[0]], [0.42, sky[1]], [0.7, sky[2]], [1, sky[3]]], 320, 260, 520, true)) +
    rays(320, 260, 640, 20, '#ffffff', 0.42) +
    shape('M0 0H640V250Q622 150 590 128L562 186L534 104L492 160L458 72H186L152 160L118 100L84 196L52 130Q20 170 0 300Z', curtain, 'opacity=".78"') +
    glow(320, 270, 280, '#fff6c0', 0.75) + hero() +
    shape('M-10 560Q150 462 330 458Q510 462 650 560V650H-10Z', '#c97806') + treasure(95, 3) +
    box(0, 470, 640, 170, 0, linear([[0, '#5a1a3a', 0], [1, '#4a1238', 0.8]])) +
    stars([[70, 250, 15], [570, 290, 18], [520, 100, 11], [110, 120, 10], [600, 420, 10]]);
  return inside(drawing, box(0, 0, 640, 640, 30, '#000'));
};
const hero = (name, size = 330, turn = 0, flip = 1) => () => icon(name, 320, 290, size, { turn, flip, filter: lit(6) });
const among = (name, size, others) => () => others.map(([one, x, y, s, turn]) => icon(one, x, y, s, { turn, filter: lit(4) })).join('') + hero(name, size)();

// The server hands these out: a picture for each pack of content/Data/packs.json.
const banners = {
  goblins: poster('leafy', among('smiling-face-with-horns', 280, [['smiling-face-with-horns', 120, 330, 170, -10], ['smiling-face-with-horns', 520, 330, 170, 10]])),
  bottle: poster('rosy', among('pirate-flag', 290, [['spouting-whale', 500, 360, 180, 6], ['shark', 130, 350, 180, -6]])),
  first_aid: poster('rosy', among('ambulance', 330, [['adhesive-bandage', 130, 180, 120, -14], ['adhesive-bandage', 520, 170, 120, 24]])),
  toys: poster('hot', among('teddy-bear', 310, [['robot', 130, 330, 180, -8], ['yo-yo', 520, 320, 150, 12]])),
  cold_feet: poster('icy', among('snowman-without-snow', 330, [['snowflake', 130, 200, 120, 0], ['snowflake', 520, 230, 140, 20]])),
  top_shelf: poster('hot', among('crystal-ball', 300, [['magic-wand', 510, 230, 180, 10], ['books', 130, 340, 170, -6]])),
  breakfast: poster('leafy', among('hatching-chick', 320, [['cooking', 520, 350, 180, 8], ['egg', 130, 350, 130, -12]])),
  night_shift: poster('rosy', among('man-vampire', 310, [['bat', 130, 190, 130, -10], ['bat', 520, 180, 150, 10]])),
  royal_visit: poster('hot', among('castle', 340, [['crown', 320, 104, 130, 0]])),
  farm_shop: poster('leafy', among('tractor', 340, [['sunflower', 110, 300, 150, -8], ['sunflower', 545, 290, 150, 8]])),
  three_wishes: poster('hot', hero('man-genie', 350)),
};

// Who sells all that: the room, the shopkeeper, and a counter full of goods.
const WOOD = () => linear([[0, '#f0b068'], [0.2, '#c2763a'], [1, '#6f3a22']]);
const keeperRoom = () => {
  let drawing = box(0, 0, 640, 690, 0, radial([[0, '#d9b8ff'], [0.3, '#9a6be6'], [0.7, '#51379c'], [1, '#2d2060']], 320, 290, 560, true)) + rays(320, 290, 700, 22, '#fff', 0.3);
  for (const [y, things] of [[150, [['crystal-ball', 90, 80], ['amphora', 190, 84], ['trophy', 540, 84]]], [310, [['scroll', 80, 80], ['hourglass-done', 560, 80]]]]) {
    drawing += box(-10, y, 660, 20, 0, WOOD(), `stroke="${INK}" stroke-width="5"`) + things.map(([name, x, size]) => thing(name, x, y - size * 0.46, size, 0, 1, 3)).join('');
  }
  return box(0, 0, 640, 690, 40, INK) + inside(drawing + glow(320, 300, 260, '#fff0c0', 0.7), box(8, 8, 624, 674, 32, '#000'));
};
const keeperWho = () => icon('raccoon', 200, 300, 330, { filter: lit(6) }) + icon('top-hat', 200, 108, 190, { turn: -5, filter: lit(5) });
const keeperCounter = () => {
  let drawing = box(-10, 98, 660, 240, 0, WOOD(), `stroke="${INK}" stroke-width="7"`) + box(-10, 98, 660, 34, 0, linear([[0, '#ffd9a0'], [1, '#d98f4e']]), `stroke="${INK}" stroke-width="6"`);
  for (const x of [110, 250, 390, 530]) drawing += box(x, 136, 4, 190, 0, '#5a2f1c', 'opacity=".5"');
  const goods = [['coin', 90, 82, 76], ['coin', 150, 86, 70], ['coin', 122, 44, 72], ['gem-stone', 520, 82, 84], ['gem-stone', 578, 88, 70], ['gem-stone', 548, 40, 72]];
  return inside(drawing, shape('M8 0H632V280Q632 312 600 312H40Q8 312 8 280Z', '#000')) + goods.map(([name, x, y, size]) => thing(name, x, y, size)).join('') + icon('open-hands', 320, 104, 130, { filter: lit(4) });
};
const keeperAtCounter = () => {
  const wood = linear([[0, '#f0b068'], [0.2, '#c2763a'], [1, '#6f3a22']]);
  let drawing = box(0, 0, 640, 316, 0, radial([[0, '#d9b8ff'], [0.3, '#9a6be6'], [0.7, '#51379c'], [1, '#2d2060']], 320, 150, 420, true)) + rays(320, 150, 500, 20, '#fff', 0.3);
  drawing += glow(320, 150, 170, '#fff0c0', 0.7) + icon('raccoon', 320, 160, 210, { filter: lit(5) }) + icon('top-hat', 320, 42, 116, { turn: -5, filter: lit(4) });
  drawing += box(-10, 232, 660, 100, 0, wood, `stroke="${INK}" stroke-width="6"`) + box(-10, 232, 660, 20, 0, '#ffd9a0', `stroke="${INK}" stroke-width="5"`);
  const goods = [['coin', 70, 216, 70], ['coin', 126, 220, 64], ['coin', 98, 182, 66], ['gem-stone', 520, 216, 76], ['gem-stone', 576, 222, 62], ['gem-stone', 548, 178, 66]];
  drawing += goods.map(([name, x, y, size]) => thing(name, x, y, size)).join('');
  return box(0, 0, 640, 316, 40, INK) + inside(drawing, box(8, 8, 624, 300, 32, '#000'));
};

const burst = () => {
  let outline = '';
  for (let i = 0; i < 24; i++) {
    const [angle, radius] = [(i * Math.PI) / 12, i % 2 ? 74 : 94];
    outline += `${i ? 'L' : 'M'}${round(100 + Math.cos(angle) * radius)} ${round(100 + Math.sin(angle) * radius)}`;
  }
  return shape(`${outline}Z`, linear([[0, '#ff8a8f'], [1, '#d93a44']]), `stroke="${INK}" stroke-width="9" stroke-linejoin="round"`);
};

const SQUARE = { width: 200, height: 200 };
const pictures = {
  shop_coins_free: [() => whole(coinsFree()), SQUARE, 240], shop_coins_pile: [() => whole(coinsPile()), SQUARE, 240], shop_coins_pack: [() => whole(coinsPack()), SQUARE, 240], shop_coins_safe: [() => whole(coinsSafe()), SQUARE, 240],
  shop_gems_free: [() => whole(gemsFree()), SQUARE, 240], shop_gems_pile: [() => whole(gemsPile()), SQUARE, 240], shop_gems_pack: [() => whole(gemsPack()), SQUARE, 240], shop_gems_safe: [() => whole(gemsSafe()), SQUARE, 240],
  stall_awning: [awning, { width: WIDTH, height: 136 }, 136], stall_lights: [lights, { width: WIDTH, height: 72 }, 72], stall: [stall, { width: WIDTH, height: 400 }, 400], shelf: [shelf, { width: WIDTH, height: 40 }, 40],
  tile_light: [tileLight, SQUARE, 240], pack_burst: [burst, SQUARE, 190],
  pack: [poster('hot', hero('dragon-face', 380, -4, -1)), { width: 640, height: 640 }, 660],
  keeper: [keeperRoom, { width: 640, height: 690 }, 690], keeper_who: [keeperWho, { width: 400, height: 480 }, 480], keeper_front: [keeperCounter, { width: 640, height: 320 }, 320],
  keeper_counter: [keeperAtCounter, { width: 640, height: 316 }, 316],
  coin: [() => thing('coin', 100, 100, 176, 0, 1, 8), SQUARE, 64], gem: [() => thing('gem-stone', 100, 100, 180, 0, 1, 8), SQUARE, 64],
  parrot: [() => icon('parrot', 100, 100, 176, { flip: -1, filter: lit(6) }), SQUARE, 110],
};
writePictures('shop', {
  folder: 'Sprites/Shop/',
  pictures: Object.fromEntries(Object.entries(pictures).map(([name, [, , size]]) => [name, { icon: `${name}.svg`, size }])),
});
for (const [name, [draw, size]] of Object.entries(pictures)) {
  paint.start();
  fs.writeFileSync(path.join(process.argv[2], 'pictures', `${name}.svg`), paint.svgFile(draw(), size));
}

const folder = path.join(process.argv[2], 'downloads', 'Offers');
fs.mkdirSync(folder, { recursive: true });
for (const [name, draw] of Object.entries(banners)) {
  paint.start();
  sharp(Buffer.from(paint.svgFile(draw(), { width: 640, height: 640 }))).png({ palette: true, colours: 256 }).toFile(path.join(folder, `${name}_default.png`));
}
