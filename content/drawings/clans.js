// Draws where clans meet: a camp in the evening, the friends around their chest, and the flags under which they gather.
const fs = require('fs');
const path = require('path');
const paint = require('./clans/gathering.js');
const { flag, FLAGS } = require('./pieces/flags.js');
const { writePictures } = require('./lib/content.js');

const { INK, arm, box, chest, cloud, figure, glow, hills, icon, lamps, light, linear, pine, randomNumbers, rays, stars } = paint;

const tent = (x, y, width, colour, dark) =>
  `<path d="M${x - width * 0.5} ${y}L${x} ${y - width * 0.62}L${x + width * 0.5} ${y}Z" fill="${colour}" stroke="${INK}" stroke-width="4" stroke-linejoin="round"/>` +
  `<path d="M${x} ${y - width * 0.62}L${x + width * 0.5} ${y}H${x + width * 0.14}Z" fill="${dark}"/>` +
  `<path d="M${x - width * 0.1} ${y}L${x} ${y - width * 0.5}L${x + width * 0.14} ${y}Z" fill="#ffd98a"/>` +
  `<path d="M${x} ${y - width * 0.6}V${y - width * 0.76}L${x + width * 0.16} ${y - width * 0.7}L${x} ${y - width * 0.65}" fill="#ffc53d" stroke="${INK}" stroke-width="3" stroke-linejoin="round"/>`;

const evening = () => {
  const random = randomNumbers(9);
  const sky = [[0, '#2a2078'], [0.2, '#5a3fb4'], [0.4, '#c45ab0'], [0.55, '#ff8f88'], [0.68, '#ffc27a'], [1, '#f0a070']];
  let drawing = box(0, 0, 1280, 720, 0, linear(sky)) + stars(110, 3, { x0: 0, x1: 1280, y0: 20, y1: 330 });
  drawing += '<circle cx="920" cy="170" r="70" fill="#fff0c0" opacity=".12"/><circle cx="920" cy="170" r="44" fill="#fff3cf"/>';
  drawing += '<circle cx="936" cy="160" r="38" fill="#6a44b4"/>';
  drawing += cloud(1170, 262, 210, '#ffa894', 0.55) + cloud(880, 312, 170, '#ffb08c', 0.6) + cloud(420, 250, 230, '#e880a0', 0.45) + cloud(120, 300, 190, '#ffa894', 0.5);
  const far = [[-10, 380], [180, 330], [420, 386], [640, 344], [820, 360], [960, 392], [1100, 340], [1290, 380]];
  drawing += hills(far, 600, linear([[0, '#a8508c'], [1, '#d87a80']]));
  for (let i = 0; i < 56; i++) {
    const x = i * 24 + random() * 16 - 10;
    drawing += pine(x, 420 + 6 * Math.sin(i), 56 + random() * 54, '#5a2c7c', '#c8648c', x < 1052 ? 1 : -1);
  }
  const ground = linear([[0, '#ffc07a'], [0.14, '#d88468'], [0.5, '#94506c'], [1, '#4a2a66']]);
  drawing += hills([[-10, 424], [300, 414], [700, 424], [900, 414], [1100, 416], [1290, 426]], 720, ground);
  drawing += rays(1052, 366, 460, 24, '#fff0b0', 0.7, { seed: 8, thickness: 0.5, blend: 'normal', from: 185, to: 355 });
  drawing += tent(886, 442, 130, '#3fa7f5', '#2a6fc4') + tent(1216, 444, 150, '#f2545b', '#a8304c') + tent(120, 450, 150, '#62c83c', '#3d9a22') + tent(420, 446, 120, '#b45cff', '#7a2bd0');
  return drawing + lamps(-20, 230, 330, 250, 30, 7) + lamps(330, 250, 838, 236, 34, 10) + lamps(838, 236, 1070, 214, 24, 6) + lamps(1070, 214, 1300, 262, 24, 6);
};

// The friends around the chest, in the light that leaks from under its lid.
const friends = () => {
  const random = randomNumbers(5);
  const [x, y] = [230, 166];
  const lit = side => light({ ink: 3.6, rimX: side * 3.5, rimY: 2, rim: '#ffe9a0', rimOpacity: 1, shadeX: -side * 9, shadeY: -3, shade: '#2a1050', shadeOpacity: 0.42, shadeBlur: 5 });
  const raised = (colour, other) => arm(23, 22, 29, 11, colour) + arm(9, 22, 4, 11, other);
  let drawing = glow(x, y - 6, 225, 160, '#ffc04a', 1, { core: '#fff8d8', blend: 'normal' });
  drawing += figure('woman-elf', 98, 222, 104, { filter: lit(-1), arms: raised('#8a6ad0', '#8a6ad0'), lift: 10, legBack: 20, legFront: -22 });
  drawing += figure('guard', 368, 224, 104, { flip: -1, filter: lit(1), arms: raised('#f92f60', '#ca0b4a'), lift: 5, legBack: 10, legFront: -10 });
  const heap = [];
  for (let i = 0; i < 70; i++) {
    const u = random();
    heap.push([x - 140 + u * 280, y + 78 - Math.sin(u * 3.14) * 40 + random() * 22, 24 + random() * 9, random() * 60 - 30]);
  }
  heap.sort((a, b) => a[1] - b[1]);
  drawing += `<ellipse cx="${x}" cy="${y + 98}" rx="190" ry="22" fill="#1a0a3c" opacity=".5"/>`;
  drawing += heap.map(([a, b, size, turn], i) => icon(i % 12 == 5 ? 'gem-stone' : 'coin', a, b, i % 12 == 5 ? size * 1.3 : size, { turn, filter: light({ ink: 1.8 }) })).join('');
  drawing += chest(x, y + 10, 190, ['#8fd2ff', '#3f8ff0', '#2a46a8'], undefined, { filter: light({ drop: 8 }) });
  drawing += `<path d="M${x - 90} ${y + 1}H${x + 90}" stroke="#fffbe0" stroke-width="7" stroke-linecap="round"/>` + glow(x, y + 2, 130, 26, '#ffe27a', 1, { blend: 'normal' });
  drawing += figure('bear', 62, 276, 112, { filter: lit(-1), trousers: '#3a57a0', trousersFront: '#4a6cc0', arms: arm(22, 25, 28, 16, '#a56a4a', { hand: '#a56a4a' }) });
  return drawing + figure('man-farmer', 400, 278, 116, { flip: -1, filter: lit(1) });
};

// Only the chest, for those who look at it alone.
const chestAlone = () =>
  chest(150, 138, 230, ['#8fd2ff', '#3f8ff0', '#2a46a8'], undefined, { filter: light({ drop: 8 }) }) +
  '<path d="M41 126H259" stroke="#fffbe0" stroke-width="8" stroke-linecap="round"/>';

const banner = () => {
  const cloth = 'M24 14H372V86Q372 100 358 100H38Q24 100 24 86Z';
  return (
    box(4, 6, 388, 10, 5, INK) + box(6, 7, 384, 6, 3, '#e0a04a') +
    `<path d="${cloth}" fill="${INK}" stroke="${INK}" stroke-width="9" stroke-linejoin="round"/><path d="${cloth}" fill="${linear([[0, '#4ab0fa'], [1, '#2a78d0']])}"/>` +
    '<path d="M30 91H366" stroke="#ffd970" stroke-width="4" stroke-dasharray="10 7"/>'
  );
};

const scenery = { evening: [evening, 1280, 720, 900], friends: [friends, 460, 300, 450], chest: [chestAlone, 300, 280, 400], banner: [banner, 396, 110, 165] };
const list = (folder, size, names) => ({ folder, pictures: Object.fromEntries(names.map(([name, height]) => [name, { icon: `${name}.svg`, size: height || size }])) });
const flags = FLAGS.map((one, i) => `ClanFlag${i}`);
writePictures('clans', list('Sprites/Clans/', 0, Object.entries(scenery).map(([name, [, , , size]]) => [name, size])));
writePictures('clan_flags', list('Sprites/ClanFlags/', 160, flags.map(name => [name])));

const write = (name, draw, width, height) => {
  paint.start();
  fs.writeFileSync(path.join(process.argv[2], 'pictures', `${name}.svg`), paint.svgFile(draw(), { width, height }));
};
for (const [name, [draw, width, height]] of Object.entries(scenery)) write(name, draw, width, height);
flags.forEach((name, i) => write(name, () => flag(FLAGS[i]), 200, 200));
