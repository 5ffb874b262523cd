// Draws the images of the clan section: a camp in the evening, the friends around their chest, and the clan flags.
const fs = require('fs');
const path = require('path');
const paint = require('./clans/gathering.js');
const { flag, FLAGS } = require('./pieces/flags.js');
const { writePictures } = require('./lib/content.js');

const {
  INK, arm, box, chest, cloud, figure, glow, hills, icon, lamps, light, linear, pine, randomNumbers, rays, stars,
} = paint;

const tent = (x, y, width, colour, dark) =>
  `<path d="M${x - width * 0.5} ${y}L${x} ${y - width * 0.62}L${x + width * 0.5} ${y}Z" fill="${colour}" stroke="${INK}" stroke-width="4" stroke-linejoin="round"/>` +
  `<path d="M${x} ${y - width * 0.62}L${x + width * 0.5} ${y}H${x + width * 0.14}Z" fill="${dark}"/>` +
  `<path d="M${x - width * 0.1} ${y}L${x} ${y - width * 0.5}L${x + width * 0.14} ${y}Z" fill="#ffd98a"/>` +
  `<path d="M${x} ${y - width * 0.6}V${y - width * 0.76}L${x + width * 0.16} ${y - width * 0.7}L${x} ${y - width * 0.65}" fill="#ffc53d" stroke="${INK}" stroke-width="3" stroke-linejoin="round"/>`;

const evening = () => {
  const random = randomNumbers(9);
  const sky = [
    [0, '#2a2078'],
    [0.2, '#5a3fb4'],
    [0.4, '#c45ab0'],
    [0.55, '#ff8f88'],
    [0.68, '#ffc27a'],
    [1, '#f0a070'],
  ];
  let drawing = box(0, 0, 1280, 720, 0, linear(sky)) + stars(110, 3, { x0: 0, x1: 1280, y0: 20, y1: 330 });
  drawing +=
    '<circle cx="920" cy="170" r="70" fill="#fff0c0" opacity=".12"/><circle cx="920" cy="170" r="44" fill="#fff3cf"/>';
  drawing += '<circle cx="936" cy="160" r="38" fill="#6a44b4"/>';
  drawing +=
    cloud(1170, 262, 210, '#ffa894', 0.55) +
    cloud(880, 312, 170, '#ffb08c', 0.6) +
    cloud(420, 250, 230, '#e880a0', 0.45) +
    cloud(120, 300, 190, '#ffa894', 0.5);
  const far = [[-10, 380], [180, 330], [420, 386], [640, 344], [820, 360], [960, 392], [1100, 340], [1290, 380]];
  drawing += hills(far, 600, linear([[0, '#a8508c'], [1, '#d87a80']]));
  for (let i = 0; i < 56; i++) {
    const x = i * 24 + random() * 16 - 10;
    drawing += pine(x, 420 + 6 * Math.sin(i), 56 + random() * 54, '#5a2c7c', '#c8648c', x < 1052 ? 1 : -1);
  }
  const ground = linear([[0, '#ffc07a'], [0.14, '#d88468'], [0.5, '#94506c'], [1, '#4a2a66']]);
  drawing += hills([[-10, 424], [300, 414], [700, 424], [900, 414], [1100, 416], [1290, 426]], 720, ground);
  drawing += rays(1052, 366, 460, 24, '#fff0b0', 0.7, { seed: 8, thickness: 0.5, blend: 'normal', from: 185, to: 355 });
  drawing +=
    tent(886, 442, 130, '#3fa7f5', '#2a6fc4') +
    tent(1216, 444, 150, '#f2545b', '#a8304c') +
    tent(120, 450, 150, '#62c83c', '#3d9a22') +
    tent(420, 446, 120, '#b45cff', '#7a2bd0');
  return (
    drawing +
    lamps(-20, 230, 330, 250, 30, 7) +
    lamps(330, 250, 838, 236, 34, 10) +
    lamps(838, 236, 1070, 214, 24, 6) +
    lamps(1070, 214, 1300, 262, 24, 6)
  );
};

// The friends around the chest, lit by the light from under its lid.
const friends = () => {
  const random = randomNumbers(5);
  const [x, y] = [230, 166];
  const lit = side =>
    light({
      ink: 3.6,
      rimX: side * 3.5,
      rimY: 2,
      rim: '#ffe9a0',
      rimOpacity: 1,
      shadeX: -side * 9,
      shadeY: -3,
      shade: '#2a1050',
      shadeOpacity: 0.42,
      shadeBlur: 5,
    });
  const raised = (colour, otherColour) => arm(23, 22, 29, 11, colour) + arm(9, 22, 4, 11, otherColour);
  let drawing = glow(x, y - 6, 225, 160, '#ffc04a', 1, { core: '#fff8d8', blend: 'normal' });
  drawing += figure('woman-elf', 98, 222, 104, {
    filter: lit(-1),
    arms: raised('#8a6ad0', '#8a6ad0'),
    lift: 10,
    legBack: 20,
    legFront: -22,
  });
  drawing += figure('guard', 368, 224, 104, {
    flip: -1,
    filter: lit(1),
    arms: raised('#f92f60', '#ca0b4a'),
    lift: 5,
    legBack: 10,
    legFront: -10,
  });
  const heap = [];
  for (let i = 0; i < 70; i++) {
    const progress = random();
    heap.push([
      x - 140 + progress * 280,
      y + 78 - Math.sin(progress * 3.14) * 40 + random() * 22,
      24 + random() * 9,
      random() * 60 - 30,
    ]);
  }
  heap.sort((a, b) => a[1] - b[1]);
  drawing += `<ellipse cx="${x}" cy="${y + 98}" rx="190" ry="22" fill="#1a0a3c" opacity=".5"/>`;
  drawing += heap
    .map(([coinX, coinY, size, turn], i) =>
      icon(i % 12 == 5 ? 'gem-stone' : 'coin', coinX, coinY, i % 12 == 5 ? size * 1.3 : size, {
        turn,
        filter: light({ ink: 1.8 }),
      }),
    )
    .join('');
  drawing += chest(x, y + 10, 190, ['#8fd2ff', '#3f8ff0', '#2a46a8'], undefined, { filter: light({ drop: 8 }) });
  drawing +=
    `<path d="M${x - 90} ${y + 1}H${x + 90}" stroke="#fffbe0" stroke-width="7" stroke-linecap="round"/>` +
    glow(x, y + 2, 130, 26, '#ffe27a', 1, { blend: 'normal' });
  drawing += figure('bear', 62, 276, 112, {
    filter: lit(-1),
    trousers: '#3a57a0',
    trousersFront: '#4a6cc0',
    arms: arm(22, 25, 28, 16, '#a56a4a', { hand: '#a56a4a' }),
  });
  return drawing + figure('man-farmer', 400, 278, 116, { flip: -1, filter: lit(1) });
};

// Only the chest, without the friends.
const chestAlone = () =>
  chest(150, 138, 230, ['#8fd2ff', '#3f8ff0', '#2a46a8'], undefined, { filter: light({ drop: 8 }) }) +
  '<path d="M41 126H259" stroke="#fffbe0" stroke-width="8" stroke-linecap="round"/>';

// The camp at night, with the chest in the light of the fire. Everything important is in the centre, because some
// screens cut off the sides.
const campfire = (x, y) => {
  const log = (turn, colour) =>
    `<rect x="-30" y="-6" width="60" height="12" rx="6" fill="${colour}" stroke="${INK}" stroke-width="3.4" transform="translate(${x},${y}) rotate(${turn})"/>`;
  const flame = (size, colour, line) =>
    `<path d="M0 0C-26 0 -30 -22 -20 -38C-18 -28 -12 -26 -10 -30C-14 -48 -4 -62 6 -70C4 -56 12 -50 16 -42C19 -46 19 -50 18 -54C32 -38 30 0 0 0Z" fill="${colour}" ${line ? `stroke="${INK}" stroke-width="4" stroke-linejoin="round"` : ''} transform="translate(${x},${y - 6}) scale(${size})"/>`;
  return (
    glow(x, y - 26, 190, 130, '#ff9a3c', 0.75, { blend: 'normal' }) +
    log(14, '#7a4a2c') +
    flame(1, '#ff7a2c', true) +
    flame(0.68, '#ffc53d') +
    flame(0.36, '#fff3b8') +
    log(-12, '#94603a')
  );
};

const night = () => {
  const random = randomNumbers(21);
  let drawing = box(
    0, 0, 1250, 440, 0,
    linear([[0, '#1c1548'], [0.32, '#3a2a86'], [0.56, '#8a4aa0'], [0.64, '#c8648c'], [1, '#c8648c']]),
  );
  drawing +=
    stars(80, 5, { x0: 0, x1: 1250, y0: 10, y1: 190 }) + glow(860, 120, 80, 80, '#fff0c0', 0.5, { blend: 'normal' });
  drawing += '<circle cx="860" cy="120" r="30" fill="#fff3cf"/><circle cx="872" cy="113" r="26" fill="#3c2a86"/>';
  drawing +=
    cloud(1010, 170, 190, '#7a4aa8', 0.7) + cloud(160, 190, 200, '#7a4aa8', 0.6) + cloud(420, 150, 130, '#5a3c9c', 0.6);
  for (let i = 0; i < 52; i++)
    drawing += pine(
      i * 24.5 + random() * 14, 276 + 5 * Math.sin(i), 60 + random() * 62, '#2c1c5e', '#6a3c88', i < 26 ? 1 : -1,
    );
  drawing += hills(
    [[-10, 268], [300, 258], [625, 264], [950, 258], [1260, 268]], 440,
    linear([[0, '#7a4a8c'], [0.35, '#50327a'], [1, '#2b1f58']]),
  );
  drawing +=
    tent(300, 284, 170, '#3fa7f5', '#2a6fc4') +
    tent(960, 284, 180, '#f2545b', '#a8304c') +
    tent(96, 292, 150, '#62c83c', '#3d9a22') +
    tent(1160, 292, 150, '#b45cff', '#7a2bd0');
  drawing += glow(625, 316, 430, 80, '#ffc86a', 0.9, { blend: 'normal' }); // The light around the chest.
  for (const x of [468, 782]) drawing += box(x - 5, 60, 10, 226, 3, '#5a3a5c', `stroke="${INK}" stroke-width="3"`);
  drawing += lamps(-20, 30, 468, 66, 26, 9) + lamps(782, 66, 1270, 30, 26, 9);
  const lit = side =>
    light({
      ink: 3.4,
      rimX: side * 3.5,
      rimY: 1,
      rim: '#ffe0a0',
      rimOpacity: 1,
      shadeX: -side * 9,
      shadeY: -3,
      shade: '#1c1048',
      shadeOpacity: 0.5,
      shadeBlur: 5,
    });
  drawing += figure('panda', 258, 306, 108, {
    filter: lit(1),
    trousers: '#b92f3a',
    trousersFront: '#d8454f',
    arms: arm(22, 25, 29, 20, '#3a3450', { hand: '#3a3450' }),
  });
  drawing += campfire(358, 306);
  drawing += figure('woman-mage', 872, 302, 104, { flip: -1, filter: lit(-1) });
  return drawing + figure('man-cook', 968, 308, 108, { flip: -1, filter: lit(-1) });
};

const banner = () => {
  const cloth = 'M24 14H372V86Q372 100 358 100H38Q24 100 24 86Z';
  return (
    box(4, 6, 388, 10, 5, INK) +
    box(6, 7, 384, 6, 3, '#e0a04a') +
    `<path d="${cloth}" fill="${INK}" stroke="${INK}" stroke-width="9" stroke-linejoin="round"/><path d="${cloth}" fill="${linear([[0, '#4ab0fa'], [1, '#2a78d0']])}"/>` +
    '<path d="M30 91H366" stroke="#ffd970" stroke-width="4" stroke-dasharray="10 7"/>'
  );
};

const scenery = {
  evening: [evening, 1280, 720, 900],
  night: [night, 1250, 440, 640],
  friends: [friends, 460, 300, 450],
  chest: [chestAlone, 300, 280, 400],
  banner: [banner, 396, 110, 165],
};
const list = (folder, size, names) => ({
  folder,
  pictures: Object.fromEntries(names.map(([name, height]) => [name, { icon: `${name}.svg`, size: height || size }])),
});
const flags = FLAGS.map((_, i) => `ClanFlag${i}`);
writePictures(
  'clans',
  list(
    'Sprites/Clans/', 0, Object.entries(scenery).map(([name, [, , , size]]) => [name, size]),
  ),
);
writePictures(
  'clan_flags',
  list(
    'Sprites/ClanFlags/', 160, flags.map(name => [name]),
  ),
);

const write = (name, draw, width, height) => {
  paint.start();
  fs.writeFileSync(path.join(process.argv[2], 'pictures', `${name}.svg`), paint.svgFile(draw(), { width, height }));
};
for (const [name, [draw, width, height]] of Object.entries(scenery)) write(name, draw, width, height);
flags.forEach((name, i) => write(name, () => flag(FLAGS[i]), 200, 200));
