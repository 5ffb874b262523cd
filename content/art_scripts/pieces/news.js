// Images for the news that announce live events. Each shows what has just happened there, and differs from the event's
// own banner.
const { INK, mix, linear, box, circle, ellipse, shape, icon } = require('../lib/paint.js');
const { line, group } = require('../lib/bodies.js');
const banners = require('./banners.js');
const { well } = require('./event-worlds.js');

const litIcon = (light, name, x, y, size, options = {}) => light.lit(x, icon(name, x, y, size, options), 0.9);
const steam = (x, y, size) =>
  [0, 1, 2]
    .map(i => {
      const steamX = x + (i - 1) * size;
      return line(
        `M${steamX},${y}q${-size * 0.5},${-size * 0.7} 0,${-size * 1.4}t0,${-size * 1.4}`, '#fffaf0', 9 - i * 1.5,
        'opacity=".75"',
      );
    })
    .join('');

// A cake fresh from the oven, and the first guests.
const cakeRun = () => {
  const light = banners.lightAt(744, 180, '#fff0b8', '#5a1a3a');
  const bear = light.actor('Brumm', 580, 474, 5, { hide: ['Weapon'], poseChanges: { ArmFront: { turn: -34 } } });
  const frog = light.actor('Frog', 950, 474, 5.2, {
    face: -1,
    hide: ['Weapon'],
    poseChanges: { ArmFront: { turn: -40 } },
  });
  const bricks = [...Array(13)]
    .map((_, row) =>
      [...Array(18)]
        .map((__, i) =>
          box(i * 62 - (row % 2) * 31, row * 34, 57, 29, 5, mix('#d9744f', '#a8452f', ((i * 7 + row * 5) % 9) / 9)),
        )
        .join(''),
    )
    .join('');
  return (
    box(0, 0, 1024, 512, 0, '#8f3a30') +
    bricks +
    banners.gate(744, 424, 1.16, ['#f2c27a', '#b5683a'], '#ffb02e') +
    banners.glow(744, 290, 210, '#fff0a0', 0.95) +
    [-70, -24, 26, 74]
      .map((x, i) =>
        shape(
          `M${744 + x - 26},424Q${744 + x - 30},${350 - (i % 2) * 40} ${744 + x},${300 - (i % 2) * 50}Q${744 + x + 34},${360 - (i % 2) * 30} ${744 + x + 26},424Z`,
          i % 2 ? '#ff8a2a' : '#ffd24a', 'opacity=".85"',
        ),
      )
      .join('') +
    banners.land([[-20, 420], [1044, 420]], '#e8b07a', '#7a3a34', '#ffe8b8') +
    banners.titleSide('#5a1638', 0.84) +
    box(626, 424, 236, 18, 8, INK) +
    box(630, 427, 228, 10, 5, '#fff3da') +
    light.lit(744, banners.cake(744, 424, 0.86)) +
    steam(744, 168, 30) +
    bear.drawing +
    frog.drawing +
    banners.sparks([[620, 130, 14], [868, 120, 17], [648, 330, 11]], '#fffbe0')
  );
};

// A drum that can be heard from far away.
const bigDrum = () => {
  const light = banners.lightAt(980, 180, '#ffe39a', '#3a0f4a');
  const ears = {
    ArmFront: { turn: -104 },
    ArmFrontFore: { turn: -56 },
    ArmBack: { turn: -212 },
    ArmBackFore: { turn: 70 },
  };
  const drum = light.actor('Drum', 956, 500, 8.6, {
    poseChanges: { Pose: { turn: -6 }, ArmFront: { turn: -26 }, ArmBack: { turn: 10 } },
    face: -1,
  });
  const listener = (name, x, y, scale, turn) =>
    light.actor(name, x, y, scale, { hide: ['Weapon', 'Shield'], poseChanges: ears, turn }).drawing;
  return (
    banners.sky(['#fff8d0', '#ffb84a', '#e8503c', '#7a1f6a', '#2a0f4a'], 960, 250) +
    banners.rays(960, 250, 980, 28, '#ffe9a0', 0.55, { uneven: 0.6 }) +
    [170, 250, 340, 440, 550]
      .map(
        (size, i) =>
          `<circle cx="960" cy="280" r="${size}" fill="none" stroke="#fff0b0" stroke-width="${15 - i * 2.4}" opacity="${0.7 - i * 0.12}"/>`,
      )
      .join('') +
    banners.land([[-20, 420], [360, 400], [1044, 424]], '#c2503c', '#3f1240', '#ffc070') +
    banners.titleSide('#33104a') +
    drum.drawing +
    listener('Grandpa', 772, 448, 4.6, -7) +
    listener('Zazari', 680, 464, 4.9, -9) +
    listener('Peasant', 574, 474, 5.2, -12) +
    [[640, 110, -18, 1.2], [560, 190, 12, 0.9], [760, 70, 20, 1]]
      .map(([x, y, turn, size]) =>
        group(
          `translate(${x},${y}) rotate(${turn}) scale(${size})`,
          ellipse(0, 0, 14, 11, '#fff3da') + line('M12,-2V-46L30,-36', '#fff3da', 6),
        ),
      )
      .join('')
  );
};

// Early morning in the forest, with somebody who looks out of the ferns.
const foxHunt = () => {
  const light = banners.lightAt(700, 60, '#fff0b0', '#1f2f4a');
  const bush = (x, y, size, colour) =>
    [[-1.5, 0.1, 0.7], [-0.8, -0.3, 0.85], [0, -0.12, 0.95], [0.8, -0.34, 0.8], [1.5, 0.08, 0.7]]
      .map(
        ([dx, dy, radius], i) =>
          circle(x + dx * size, y + dy * size, radius * size, mix(colour, '#0f3a3a', (i % 2) * 0.2)) +
          circle(
            x + dx * size - size * 0.16, y + dy * size - size * 0.2, radius * size * 0.62, mix(colour, '#fff0a0', 0.2),
            'opacity=".5"',
          ),
      )
      .join('') +
    shape(
      `M${x - 2.2 * size},520Q${x - 2.3 * size},${y} ${x - 1.5 * size},${y}H${x + 1.5 * size}Q${x + 2.3 * size},${y} ${x + 2.2 * size},520Z`,
      linear([[0, mix(colour, '#0f3a3a', 0.1)], [1, mix(colour, '#0f3a3a', 0.5)]]),
    );
  const fox = (x, y, scale, face, turn) =>
    light.actor('Archer', x, y, scale, { face, turn, hide: ['Weapon'], shadow: false }).drawing;
  return (
    banners.sky(['#fffbe0', '#ffe6a0', '#f7b08a', '#7a6aa8', '#22305f'], 700, 110) +
    banners.rays(700, 80, 820, 18, '#fff6c8', 0.6, { uneven: 0.7 }) +
    [60, 190, 330, 452, 580, 838, 980]
      .map((x, i) => banners.forest.trunk(x, 470, 24 + (i % 3) * 14, mix('#4a5a7a', '#6a4a5a', i / 7), { light: 1 }))
      .join('') +
    banners.land([[-20, 360], [360, 340], [700, 366], [1044, 340]], '#8fa86a', '#2f4a5a', '#e8f0a0') +
    banners.titleSide('#1a2548', 0.76) +
    fox(628, 446, 5.6, 1, -6) +
    fox(962, 446, 5.6, -1, 7) +
    bush(620, 398, 48, '#4f9a5a') +
    bush(966, 400, 48, '#3f8a5f') +
    fox(790, 556, 9, 1, 0) +
    bush(790, 470, 62, '#62b04f') +
    bush(560, 484, 46, '#3f8a4f') +
    bush(1010, 478, 50, '#4f9a4a') +
    banners.forest.fern(640, 500, 0.9, '#1f5a4a', '#3f9a5a') +
    banners.forest.fern(890, 504, 1, '#1f5a4a', '#3f9a5a') +
    banners.sparks([[620, 90, 14], [820, 130, 12], [700, 210, 9]], '#fffbe0')
  );
};

// A cave with treasures at night.
const treasureCave = () => {
  const light = banners.lightAt(820, 250, '#c8f6ff', '#140d40');
  const thief = light.actor('Assassin', 630, 462, 6.6, {
    pose: 'walk',
    hide: ['Weapon', 'Shield'],
    poseChanges: { ArmFront: { turn: -34 }, ArmFrontFore: { turn: -20 } },
  });
  const [x, y] = thief.at('ArmFrontHand', 0, 4);
  return (
    banners.sky(['#dff6ff', '#8fb8f0', '#4a5ac0', '#2a2a80', '#120c3f'], 420, 90) +
    banners.moon(470, 96, 44, '#f4fbff') +
    [[560, 50], [620, 130], [390, 40], [700, 60], [340, 150]]
      .map(([starX, starY], i) => circle(starX, starY, 2.4 + (i % 3), '#fff'))
      .join('') +
    shape('M560,520Q600,330 650,250Q680,110 790,70Q900,20 1044,60V520Z', '#3a3f8a') +
    shape('M650,250Q680,110 790,70Q900,20 1044,60V96Q900,60 806,104Q706,140 684,270Z', '#6a78c8', 'opacity=".7"') +
    shape('M676,470Q680,250 760,190Q850,130 940,190Q1010,250 1010,470Z', INK) +
    shape('M690,470Q694,260 768,204Q850,150 930,204Q996,260 996,470Z', '#1fa0c8') +
    banners.glow(846, 350, 190, '#e0fff8', 0.9) +
    banners.cave.crystals(742, 440, 0.72, ['#ffe2ff', '#d98aff', '#9a45e0', '#5a2aa8']) +
    banners.cave.crystals(966, 440, 0.8, ['#d8ffff', '#5fe3ff', '#2397e0', '#1b4fa8']) +
    banners.heap(850, 372, 230, 90, 6, 13) +
    banners.land([[-20, 430], [360, 410], [700, 440], [1044, 430]], '#4a5ab8', '#17104e', '#a8c8ff') +
    banners.titleSide('#120c44') +
    thief.drawing +
    banners.chest(x + 34, y + 26, 1.1, ['#ffc53d', '#e08e0b', '#fff0b0', '#fff6d0']) +
    banners.coin(690, 474, 12, 10, 0.6) +
    banners.coin(742, 486, 14, -12, 0.6) +
    banners.coin(806, 478, 11, 8, 0.6) +
    litIcon(light, 'broom', 980, 430, 150, { turn: 14 }) +
    banners.sparks([[850, 340, 18], [800, 300, 11], [910, 300, 13], [x + 60, y - 50, 14]], '#fffbe0')
  );
};

// The start of the race, which is slow.
const snailRace = () => {
  const light = banners.lightAt(620, 40, '#ffffff', '#1f4a3a');
  const racer = (name, x, y, size, colour, rider) => {
    const sits = light.actor(name, x + size * 0.02, y - size * 0.5, rider, { pose: 'strike', shadow: false }).drawing;
    return (
      ellipse(x, y + 4, size * 0.5, size * 0.07, '#2b1a55', 'opacity=".4"') +
      sits +
      light.lit(x, icon('snail', x, y - size * 0.44, size, { flip: -1 }), 1.1) +
      circle(x - size * 0.12, y - size * 0.42, size * 0.13, '#fff') +
      circle(x - size * 0.12, y - size * 0.42, size * 0.09, colour)
    );
  };
  const squares = [...Array(24)]
    .map((_, i) =>
      box(960 + (i % 2) * 26, 268 + Math.floor(i / 2) * 20, 26, 20, 0, (i + Math.floor(i / 2)) % 2 ? INK : '#fff'),
    )
    .join('');
  return (
    banners.sky(['#ffffff', '#fff3b8', '#a8e8d0', '#3fa8a0', '#1f5a78'], 620, 60) +
    banners.rays(620, 60, 860, 22, '#fffbe0', 0.55, { uneven: 0.6 }) +
    banners.cloud(880, 110, 44, '#ffffff', 0.9) +
    banners.cloud(520, 130, 32, '#ffffff', 0.8) +
    banners.land([[-20, 290], [300, 262], [700, 292], [1044, 262]], '#8fdc6a', '#2f8a5a', '#f0ffb0') +
    box(0, 322, 1024, 190, 0, linear([[0, '#f0c88a'], [1, '#a8683f']])) +
    box(0, 318, 1024, 8, 0, '#fff3da') +
    squares +
    banners.titleSide('#15485a', 0.76) +
    racer('Goblin', 850, 374, 170, '#b45cff', 2.5) +
    racer('Peasant', 690, 424, 210, '#62c83c', 3.3) +
    racer('Grandpa', 596, 484, 230, '#f2545b', 4.2) +
    banners.dust(470, 488, 14, '#fff0d0', -1) +
    litIcon(light, 'chequered-flag', 968, 190, 150, { turn: 10 }) +
    banners.sparks([[640, 120, 14], [760, 90, 11]])
  );
};

// A place that hasn't been tidied up since the last event.
const tidyUp = () => {
  const light = banners.lightAt(820, 60, '#fffbe0', '#4a2a5a');
  const teddy = light.actor('Teddy', 742, 392, 6.8, { pose: 'come', shadow: false });
  const lying = [
    ['books', 560, 440, 120, -8],
    ['socks', 668, 432, 96, 18],
    ['basket', 830, 430, 130, 6],
    ['soccer-ball', 932, 446, 96, 0],
    ['yo-yo', 742, 462, 74, 12],
    ['t-shirt', 616, 366, 104, -20],
    ['jeans', 866, 354, 104, 24],
    ['kite', 690, 382, 90, 8],
    ['teapot', 786, 396, 92, -12],
    ['puzzle-piece', 488, 470, 64, 20],
    ['running-shoe', 1000, 474, 84, -8],
  ];
  return (
    banners.sky(['#ffffff', '#ffe8c0', '#f0a088', '#a85a80', '#4a2a68'], 830, 130) +
    [...Array(14)].map((_, i) => box(i * 80, 0, 38, 420, 0, '#ffffff', 'opacity=".09"')).join('') +
    group(
      'translate(900,130)',
      box(-92, -92, 184, 196, 14, '#8f4e2a') +
        box(-78, -78, 156, 168, 8, linear([[0, '#a8e6ff'], [1, '#fffbe0']])) +
        box(-5, -78, 10, 168, 0, '#8f4e2a') +
        box(-78, 0, 156, 9, 0, '#8f4e2a'),
    ) +
    banners.rays(900, 110, 800, 14, '#fffbe0', 0.45, { from: 100, until: 200, uneven: 0.5 }) +
    banners.land([[-20, 410], [1044, 410]], '#d99a6a', '#5a2f50', '#ffe0b0') +
    banners.titleSide('#43235f', 0.8) +
    ellipse(750, 440, 300, 30, '#2b1a55', 'opacity=".35"') +
    group(
      'translate(0,-40)',
      teddy.drawing +
        lying
          .sort((a, b) => a[2] - b[2])
          .map(([name, x, y, size, turn]) => litIcon(light, name, x, y, size, { turn }))
          .join(''),
    ) +
    litIcon(light, 'broom', 980, 330, 170, { turn: 16 }) +
    [[560, 120, 18], [620, 190, 12], [500, 200, 9], [690, 90, 14], [1000, 250, 12]]
      .map(
        ([x, y, radius]) =>
          circle(x, y, radius, '#ffffff', 'opacity=".34"') +
          circle(x - radius * 0.3, y - radius * 0.35, radius * 0.24, '#fff'),
      )
      .join('')
  );
};

// The wishing well, seen from above.
const wishingWell = () => {
  const light = banners.lightAt(760, 300, '#f0ffb8', '#0f2f5a');
  const wisher = light.actor('Princess', 600, 470, 5.6, { hide: ['Weapon'], poseChanges: { ArmFront: { turn: -46 } } });
  const fairy = light.actor('Fairy', 930, 300, 5.4, { face: -1, shadow: false });
  return (
    banners.sky(['#f0fff0', '#8fd8c8', '#2f8aa8', '#1f4a88', '#101f4f'], 770, 260) +
    [[500, 60], [580, 110], [660, 40], [880, 60], [980, 120], [430, 130], [800, 30]]
      .map(([x, y], i) => circle(x, y, 2 + (i % 3) * 1.2, '#fff'))
      .join('') +
    banners.moon(660, 104, 40, '#fbffe8') +
    banners.land([[-20, 360], [260, 330], [640, 366], [1044, 330]], '#2f8a80', '#123f60', '#a8f0c8') +
    banners.land([[-20, 430], [400, 412], [1044, 436]], '#3fa878', '#123a58', '#c8ffb8') +
    banners.titleSide('#0f2350') +
    banners.glow(772, 330, 190, '#e8ffb0', 0.85) +
    light.lit(772, well(772, 452, 1.06)) +
    wisher.drawing +
    fairy.drawing +
    `<path d="M648,330Q700,220 768,340" fill="none" stroke="#fff3a0" stroke-width="6" stroke-linecap="round" stroke-dasharray="2 18"/>` +
    banners.coin(676, 282, 14, -14) +
    banners.coin(708, 258, 17, 12) +
    banners.coin(752, 306, 14, 30) +
    banners.forest.mushroom(470, 486, 0.7) +
    banners.sparks([[772, 250, 18], [820, 300, 12], [730, 200, 12], [870, 210, 14]], '#fffbe0')
  );
};

module.exports = {
  cake_run: cakeRun,
  big_drum: bigDrum,
  fox_hunt: foxHunt,
  treasure_cave: treasureCave,
  snail_race: snailRace,
  tidy_up: tidyUp,
  wishing_well: wishingWell,
};
