// Draws the rewards: the chests, large and in parts that open, the backs of cards, the characters who cheer next to
// them, and the emblems of the arena's leagues.
const fs = require('fs');
const path = require('path');
const paint = require('./lib/paint.js');
const { writeContent, writePictures } = require('./lib/content.js');
const { chest, chestParts } = require('./pieces/chests.js');
const { ladderCrown, league, medal, tier, trophy } = require('./pieces/leagues.js');

const { INK, box, circle, clip, iconBody, linear, mix, radial, shape } = paint;

// ---------- chests that fill half the screen. At this size, their outline is thinner and their edges are lit

const TYPES = { wooden: 3, silver: 3, golden: 3, giant: 3, magical: 3, clan: 3, free: 1 };
const fine = drawing => drawing.replaceAll('stroke-width="7"', 'stroke-width="4.6"');
const partsOf = (type, state) =>
  Object.fromEntries(
    chestParts(type === 'free' ? type : `${type}_${TYPES[type]}`, state).map(([name, drawing]) => [name, fine(drawing)]),
  );

const front = type => partsOf(type).body;
const lid = type => partsOf(type).lid;
const lock = type => partsOf(type).lock;
const inside = type => partsOf(type, 4)['lid-inside'];
const treasure = type => partsOf(type, 4).treasure;

// ---------- the back of a card

const RARITIES = {
  common: ['#9fb0c6', '#6d7f98', '#dfe8f4'],
  rare: ['#3fa7f5', '#1f76c4', '#b6e3ff'],
  epic: ['#a95cf7', '#7330c4', '#e6c8ff'],
  legendary: ['#ff9f1c', '#cf6d00', '#ffe28a'],
  ultimate: ['#f2545b', '#b92f3a', '#ffc2b8'],
  coin: ['#ffc53d', '#e08e0b', '#fff3b8'],
  xp: ['#62c83c', '#3d9a22', '#d9f5cc'],
};

const cardBack = rarity => () => {
  const [bright, dark, pale] = RARITIES[rarity];
  const rays = [0, 1, 2, 3, 4, 5, 6, 7]
    .map(i => `<path d="M0 -6L14 -170H-14Z" transform="rotate(${i * 45})" fill="#fff" opacity=".09"/>`)
    .join('');
  const gem = 'M0 -74L52 -3L0 68L-52 -3Z';
  return (
    box(-107, -146, 214, 294, 25, INK) +
    box(-100, -139, 200, 280, 19, dark) +
    box(-100, -139, 200, 272, 19, linear([[0, mix(bright, pale, 0.45)], [0.5, bright], [1, dark]])) +
    box(-97, -136, 194, 266, 16, 'none', `stroke="${pale}" stroke-opacity=".6" stroke-width="2.5"`) +
    box(
      -86, -125, 172, 244, 12, radial([[0, '#5a45a6'], [1, '#2a1f55']], 0.5, 0.5, 0.7),
      `stroke="${mix(dark, INK, 0.4)}" stroke-width="4"`,
    ) +
    `<g clip-path="url(#${clip(box(-84, -120, 168, 240, 10, '#000'))})" transform="translate(0,-3)">${rays}</g>` +
    shape(gem, INK, `stroke="${INK}" stroke-width="12" stroke-linejoin="round"`) +
    shape(gem, dark) +
    shape('M0 -74L52 -3L0 22L-52 -3Z', bright) +
    shape('M0 -74L24 -3L0 68L-24 -3Z', pale, 'opacity=".75"') +
    shape('M0 -74L24 -3H-24Z', '#fff', 'opacity=".55"') +
    [[-70, -108], [70, -108], [-70, 102], [70, 102]].map(([x, y]) => circle(x, y, 6, pale)).join('')
  );
};

// ---------- the characters who cheer, 46 units high, with their feet at 0, 0

const arm = ([x1, y1, x2, y2], colour, hand) =>
  `<path d="M${x1} ${y1}L${x2} ${y2}" stroke="${colour}" stroke-width="5" stroke-linecap="round"/>` +
  `<g transform="translate(${x2 + (x2 - x1) * 0.2},${y2 + (y2 - y1) * 0.2}) rotate(${Math.atan2(y2 - y1, x2 - x1) * 57.3 + 90})">` +
  box(-2.7, -2.9, 5.4, 5.6, 2.2, hand) +
  [[-2.6, -5.4], [-0.8, -6], [1, -5.4]].map(([x, y]) => box(x, y, 1.5, 4.4, 0.7, hand)).join('') +
  box(2, -2.6, 2.6, 1.5, 0.7, hand) +
  '</g>';

const leg = (x, turn, trousers, shoe) =>
  `<g transform="translate(${x},29) rotate(${turn})">${box(-2.9, -2, 5.8, 13, 1.6, trousers)}` +
  `<path d="M-3.2 10.2H3.2Q6.8 11 6.8 14H-3.2Z" fill="${shoe}"/>${box(-3.2, 13.2, 10, 1.2, 0.5, '#2b1609')}</g>`;

const guest =
  ({ name, sleeve, arms, hand = '#ffc83d', trousers = ['#2b2140', '#3a2d57'], legs = [8, -10] }) =>
  () =>
    `<g transform="translate(-16,-43.5)">${arms.map(position => arm(position, sleeve, hand)).join('')}` +
    leg(12, legs[0], trousers[0], '#4a2a15') +
    leg(20, legs[1], trousers[1], '#6d3f1f') +
    box(9, 27, 14, 5, 1.5, trousers[0]) +
    `${iconBody(name)}</g>`;

const BOTH_ARMS = [[7, 22, 1, 11], [25, 22, 31, 11]];
const GUESTS = {
  ninja: { name: 'ninja', sleeve: '#321b41', arms: BOTH_ARMS, legs: [28, -22] },
  farmer: { name: 'farmer', sleeve: '#00d26a', arms: [[7, 22, 2, 11]] },
  princess: { name: 'princess', sleeve: '#7e4bb0', arms: BOTH_ARMS, trousers: ['#7d4698', '#8d65c5'] },
  robot: { name: 'robot', sleeve: '#c0c8d8', arms: [], legs: [20, -20] },
};

// ---------- the background: a dark curtain with a golden hem, and the dust that a heavy chest raises

const table = () =>
  shape(
    'M0 62Q320 -22 640 62V300H0Z',
    linear([[0, '#ffffff', 0.5], [0.12, '#ffffff', 0.2], [0.5, '#ffffff', 0]], 0, 0, 0, 1),
  ) +
  shape('M0 62Q320 -22 640 62V300H0Z', linear([[0, '#1a1248', 0.3], [1, '#140c38', 0.92]])) +
  shape('M0 62Q320 -22 640 62', 'none', 'stroke="#fff" stroke-width="2.4" opacity=".65"') +
  shape('M0 72Q320 -12 640 72', 'none', 'stroke="#ffc53d" stroke-width="2" stroke-dasharray="8 6" opacity=".7"');

const curtain = () =>
  box(0, 0, 200, 20, 0, linear([[0, '#140c38', 0.88], [0.5, '#140c38', 0.3], [1, '#140c38', 0]], 0, 0, 1, 0));

// Things in the foreground, which are blurred.
const near = (name, turn) => () =>
  `<filter id="near" x="-30%" y="-30%" width="160%" height="160%"><feGaussianBlur stdDeviation="1.1"/></filter>` +
  `<g filter="url(#near)"><g transform="rotate(${turn}) translate(-16,-16)">${iconBody(name)}</g></g>`;
const dust = () =>
  [[0, 0, 24], [26, 6, 17], [46, 10, 11], [14, -16, 13], [62, 4, 7]]
    .map(([x, y, radius]) => circle(x, y, radius, linear([[0, '#fff6dc'], [1, '#e8a58c']]), 'opacity=".85"'))
    .join('');
const beam = () => shape('M60 200L0 0H240L180 200Z', linear([[0, '#fff', 0], [0.45, '#fff', 0.22], [1, '#fff', 0.9]]));
const frame = () => box(-97, -136, 194, 272, 22, '#ffffff', 'fill-opacity=".14" stroke="#fff" stroke-width="6"');

// The light in the room: one colour for each kind of card, white in its centre and dark at its edge.
const NIGHT = ['#150f40'];
const GROUNDS = {
  night: ['#8f7ce0', '#7462c8', '#5848a8', '#40348c', '#322870', '#221c58', ...NIGHT],
  coin: ['#fffdf0', '#ffe9a0', '#f0b84a', '#b87a52', '#6a4a8c', '#33285a', ...NIGHT],
  gem: ['#ffffff', '#c8f8ff', '#5fdcf0', '#2f9cd0', '#3a56a8', '#2a2470', ...NIGHT],
  xp: ['#fbffe8', '#d0f4a8', '#78c868', '#2f9080', '#3a4f98', '#2a2470', ...NIGHT],
  gear: ['#fff6fb', '#ffd4ea', '#f090c4', '#b858a0', '#643c98', '#2e1f70', ...NIGHT],
  Common: ['#ffffff', '#e4edf8', '#b4c4d8', '#7f90ac', '#4f4f86', '#2b2368', ...NIGHT],
  Rare: ['#ffffff', '#c4ecff', '#5fbcff', '#2f7fe0', '#3a46a8', '#2a2470', ...NIGHT],
  Epic: ['#ffffff', '#f0d4ff', '#c986ff', '#9440e8', '#5c2aa4', '#2e1f70', ...NIGHT],
  Legendary: ['#fff3b0', '#ffcf4a', '#ff9440', '#d9527a', '#7d3aa8', '#3f2784', '#1f1550'],
  Ultimate: ['#fff0e0', '#ffb3a0', '#f95f78', '#b8348c', '#5c2a94', '#2b1f6b', ...NIGHT],
};
const ground = colours => () =>
  box(
    0, 0, 256, 256, 0,
    radial(
      [0, 0.14, 0.3, 0.46, 0.64, 0.84, 1].map((offset, i) => [offset, colours[i]]), 128, 128, 120, true,
    ),
  );

// ---------- all images

const area = (left, top, width, height) => ({ left, top, width, height });
const WIDE = { giant: 108, magical: 92 };
const pictures = {
  table: { draw: table, size: 300, area: area(0, 0, 640, 300) },
  curtain: { draw: curtain, size: 20, area: area(0, 0, 200, 20) },
  dust: { draw: dust, size: 90, area: area(-30, -36, 110, 66) },
  beam: { draw: beam, size: 200, area: area(0, 0, 240, 200) },
  near_coin: { draw: near('coin', 20), size: 220, area: area(-22, -22, 44, 44) },
  near_gem: { draw: near('gem-stone', -18), size: 200, area: area(-22, -22, 44, 44) },
  near_star: { draw: near('star', 14), size: 200, area: area(-22, -22, 44, 44) },
  frame: { draw: frame, size: 300, area: area(-104, -143, 208, 286) },
};
const ZOOM = 5.5; // the scale of a chest on the screen
for (const type of Object.keys(TYPES)) {
  const half = WIDE[type] || 80;
  pictures[`${type}_body`] = { draw: () => front(type), size: 360, area: area(-half, -12, 2 * half, 84) };
  pictures[`${type}_lid`] = {
    draw: () => lid(type),
    size: 360,
    area: area(-half, -76, 2 * half, type === 'magical' ? 92 : 83),
  };
  pictures[`${type}_inside`] = { draw: () => inside(type), size: 360, area: area(-half, -76, 2 * half, 84) };
  pictures[`${type}_treasure`] = { draw: () => treasure(type), size: 130, area: area(-half, -26, 2 * half, 30) };
  if (type !== 'free') pictures[`${type}_lock`] = { draw: () => lock(type), size: 300, area: area(-35, -26, 70, 70) };
}
for (const [name, colours] of Object.entries(GROUNDS))
  pictures[`ground_${name}`] = { draw: ground(colours), size: 256, area: area(0, 0, 256, 256) };
for (const [name, guestOptions] of Object.entries(GUESTS))
  pictures[`guest_${name}`] = { draw: guest(guestOptions), size: 250, area: area(-24, -50, 48, 54), ink: 6 };

const shown = {};
for (const rarity of Object.keys(RARITIES))
  shown[`CardBacks/card_back_${rarity}`] = { draw: cardBack(rarity), size: 400, area: area(-107, -146, 214, 294) };
for (const type of Object.keys(TYPES)) {
  const id = type === 'free' ? type : `${type}_2`;
  shown[`Chests/battlechest_${type}`] = {
    draw: () => chest(0, 0, 1, id, 'closed'),
    size: 300,
    area: area(-80, -80, 160, 160),
  };
}

const SIGN = area(0, 0, 240, 240);
for (const number of [1, 2, 3, 4, 5, 6])
  shown[`Leagues/league_${number}`] = { draw: () => league(number), size: 360, area: SIGN };
for (const number of [0, 1, 2, 3]) shown[`Tiers/tier_${number}`] = { draw: () => tier(number), size: 160, area: SIGN };
for (const rank of [1, 2, 3]) shown[`Ladder/medal_${rank}`] = { draw: () => medal(rank), size: 120, area: SIGN };
shown['Ladder/trophy'] = { draw: trophy, size: 160, area: SIGN };
shown['Ladder/crown'] = { draw: ladderCrown, size: 160, area: SIGN };

// The templates of the large chests for the reward window. Each part is drawn around the seam between body and lid.
for (const type of Object.keys(TYPES)) {
  const part = name => {
    const { left, top, width, height } = pictures[`${type}_${name}`].area;
    const zoom = ZOOM * (type === 'giant' ? 0.82 : 1);
    return {
      sprite: `Sprites/Rewards/${type}_${name}`,
      size: [width * zoom, height * zoom].map(Math.round),
      at: [Math.round((left + width / 2) * zoom), Math.round(-(top + height / 2) * zoom)],
    };
  };
  const inside = part('inside');
  writeContent(`Prefabs/Ui/Components/Rewards/RewardChest_${type}`, {
    is: 'Prefabs/Ui/Components/Rewards/RewardChest',
    children: {
      'Inner/Parts/Interior/Picture': inside,
      'Inner/Parts/Treasure': part('treasure'),
      'Inner/Parts/Front/Body': part('body'),
      'Inner/Parts/Front/Lid/Picture': part('lid'),
      'Inner/Parts/Front/Lock': type === 'free' ? { active: false } : part('lock'),
    },
  });
}

for (const number of [1, 2, 3, 4, 5, 6]) {
  writeContent(`Prefabs/Ui/Leagues/League_${number - 1}`, {
    image: `Sprites/Ui/Leagues/league_${number}`,
    anchor: 'fill',
  });
}

const listed = (prefix, all) =>
  Object.fromEntries(
    Object.entries(all).map(([name, { size, ink }]) => [
      name,
      { icon: `${prefix}${name.replace('/', '_')}.svg`, size, ...(ink && { ink }) },
    ]),
  );
writePictures('rewards', { folder: 'Sprites/Rewards/', pictures: listed('r_', pictures) });
writePictures('lists', { folder: 'Sprites/Ui/', pictures: listed('u_', shown) });
for (const [prefix, all] of [['r_', pictures], ['u_', shown]]) {
  for (const [name, { draw, area }] of Object.entries(all)) {
    paint.start();
    fs.writeFileSync(
      path.join(process.argv[2], 'pictures', `${prefix}${name.replace('/', '_')}.svg`), paint.svgFile(draw(), area),
    );
  }
}
