// The scenery of live events, as wide as the widest screen, and their characters. The window's frame covers the lower
// third.
const {
  INK, mix, randomNumbers, linear, radial, box, circle, ellipse, shape, smoothPath, hills, sparkle, icon, title,
} = require('../lib/paint.js');
const { rays, lightFilter } = require('../lib/battle.js');
const { group } = require('../lib/bodies.js');
const { headOf } = require('../cast/actors.js');
const banners = require('./banners.js');

const [LEFT, RIGHT, BOTTOM] = [-300, 1580, 720]; // The usual screen is 1280 wide.
const WIDTH = RIGHT - LEFT;

const sky = (colours, x, y, radius = 1000) =>
  box(
    LEFT, 0, WIDTH, BOTTOM, 0,
    radial(
      colours.map((colour, i) => [[0, 0.12, 0.3, 0.58, 1][i], colour]), x, y, radius, true,
    ),
  );

const land = (points, bright, dark, edge = mix(bright, '#ffffff', 0.5)) =>
  hills(points, BOTTOM, linear([[0, bright], [1, dark]])) +
  `<path d="${smoothPath(points)}" fill="none" stroke="${edge}" stroke-width="5" stroke-linecap="round" opacity=".8"/>`;

const ridge = (height, swing, seed) => {
  const random = randomNumbers(seed);
  return [...Array(9)].map((_, i) => [LEFT - 20 + (i * (WIDTH + 40)) / 8, height + (random() - 0.5) * 2 * swing]);
};

/** Scatters objects over a part of the image. */
const strewn = (count, seed, [left, right], [top, bottom], draw) => {
  const random = randomNumbers(seed);
  let drawing = '';
  for (let i = 0; i < count; i++)
    drawing += draw(left + random() * (right - left), top + random() * (bottom - top), random(), i);
  return drawing;
};
const sparks = (seed, colour = '#fff') =>
  strewn(34, seed, [LEFT, RIGHT], [70, 470], (x, y, fraction) =>
    sparkle(x, y, 4 + fraction * 9, colour, 0.35 + fraction * 0.5),
  );

const lit = (drawing, rim, shade, size = 3) =>
  `<g filter="url(#${lightFilter({ dx: 3, dy: -3, rim, shade, inkWidth: 3.6, shadeOpacity: 0.3 }, size)})">${drawing}</g>`;
const litIcon = (name, x, y, size, rim = '#fff8d8', options = {}) =>
  lit(icon(name, x, y, size, options), rim, '#2b1a55', 1.6);

// ---------- cake run: the bakery before the party
const bunting = (y, colours) =>
  [0, 1, 2, 3]
    .map(part => {
      const x = LEFT + part * 470;
      let drawing = `<path d="M${x},${y}Q${x + 235},${y + 96} ${x + 470},${y}" fill="none" stroke="#fff6ea" stroke-width="4"/>`;
      for (let i = 1; i < 9; i++) {
        const t = i / 9;
        const [bulbX, bulbY] = [x + 470 * t, y + 192 * t * (1 - t)];
        drawing += shape(
          `M${bulbX - 19},${bulbY - 2}H${bulbX + 19}L${bulbX},${bulbY + 38}Z`, colours[(i + part) % colours.length],
        );
      }
      return drawing;
    })
    .join('');
const cakeRun = {
  air: { crumb: 'emoji:cherries', sweet: 'emoji:candy', heart: 'emoji:pink-heart' },
  back: () =>
    sky(['#fffdf0', '#ffe6c8', '#ffb0c4', '#e2609a', '#6d2a82'], 400, 150) +
    rays(400, 150, 1150, 24, '#fff8d8', 0.55, { uneven: 0.6 }) +
    bunting(92, ['#ff6f9f', '#ffc53d', '#62c8ff', '#8be37a']) +
    land(ridge(400, 26, 4), '#ffc4d8', '#d8689c', '#fff3e6') +
    banners.cake(-80, 470, 1.5) +
    banners.cake(1420, 480, 1.5) +
    banners.cake(596, 400, 0.9) +
    land(ridge(456, 14, 9), '#fff0d8', '#e89a86', '#ffffff') +
    sparks(5),
  hero: () => {
    const light = banners.lightAt(560, 60, '#fff6d8', '#8a2a5c');
    const aunt = light.actor('Snap', 300, 676, 11.4, { pose: 'idle', shadow: false });
    const thief = light.actor('Rocko', 622, 580, 7.8, {
      face: 1,
      pose: 'walk',
      shadow: false,
      hide: ['Weapon'],
      poseChanges: { ArmFront: { turn: -60 }, ArmFrontFore: { turn: 20 } },
    });
    const [x, y] = thief.at('ArmFrontHand', 0, 4);
    return aunt.drawing + thief.drawing + light.lit(x, banners.slice(x + 6, y - 30, 1.3, -10));
  },
  front: () => lit(banners.slice(0, 0, 1.25, -8), '#fffbe0', '#8a2a5c', 1.4),
};

// ---------- the big drum: a stage that shakes
const bigDrum = {
  air: { note: 'emoji:musical-note', notes: 'emoji:musical-notes' },
  back: () =>
    sky(['#fff8d0', '#ffc857', '#f2643c', '#9c2460', '#33104c'], 420, 250) +
    rays(420, 250, 1200, 28, '#ffeaa8', 0.6, { uneven: 0.5 }) +
    [150, 240, 350, 480, 630]
      .map(
        (size, i) =>
          `<circle cx="420" cy="280" r="${size}" fill="none" stroke="#fff0b0" stroke-width="${13 - i * 2}" opacity="${0.42 - i * 0.07}"/>`,
      )
      .join('') +
    land(ridge(430, 16, 3), '#c8503c', '#4a1440', '#ffc070') +
    [-210, -60, 1090, 1240, 1400, 1540]
      .map((x, i) => {
        const size = 1 + (i % 2) * 0.25;
        return group(
          `translate(${x},${470}) scale(${size})`,
          box(-58, -170, 116, 200, 12, INK) +
            box(-51, -163, 102, 186, 8, '#4a2a70') +
            circle(0, -112, 34, INK) +
            circle(0, -112, 27, '#8a5ad0') +
            circle(0, -112, 10, INK) +
            circle(0, -36, 42, INK) +
            circle(0, -36, 34, '#8a5ad0') +
            circle(0, -36, 14, INK),
        );
      })
      .join('') +
    sparks(8, '#fff6c8'),
  hero: () =>
    banners.lightAt(420, 60, '#ffe9a0', '#4a0f3a').actor('Drum', 410, 556, 8.5, {
      shadow: false,
      poseChanges: { Pose: { turn: -3 }, ArmFront: { turn: -12 }, ArmBack: { turn: 12 } },
    }).drawing,
  front: () => litIcon('drum', 0, 0, 100, '#ffe9a0', { turn: -8 }),
};

// ---------- fox hunt: the autumn wood
const tree = (x, width, colour, light) =>
  shape(
    `M${x - width / 2},720Q${x - width * 0.34},300 ${x - width * 0.42},-10H${x + width * 0.42}Q${x + width * 0.3},300 ${x + width / 2},720Z`,
    colour,
  ) +
  shape(
    `M${x + width * 0.1},720Q${x + width * 0.14},300 ${x + width * 0.16},-10H${x + width * 0.42}Q${x + width * 0.3},300 ${x + width / 2},720Z`,
    light, 'opacity=".55"',
  );
/** A row of treetops. */
const leaves = (seed, bottom, size, colours) => {
  const random = randomNumbers(seed);
  const lumps = [...Array(40)].map((_, i) => [
    LEFT + i * 48 + random() * 16,
    bottom - size + (random() - 0.5) * 26,
    size * (0.8 + random() * 0.4),
  ]);
  const row = draw => lumps.map(draw).join('');
  return (
    row(([x, y, radius]) => circle(x, y + 4, radius, mix(colours[0], INK, 0.25))) +
    row(([x, y, radius]) => circle(x, y, radius, colours[0])) +
    row(([x, y, radius]) => circle(x + radius * 0.12, y - radius * 0.2, radius * 0.7, colours[1])) +
    box(LEFT, -10, WIDTH, Math.max(0, bottom - size + 10), 0, colours[1])
  );
};
const foxHunt = {
  air: { leaf: 'emoji:maple-leaf', fallen: 'emoji:fallen-leaf' },
  back: () =>
    sky(['#fffbe0', '#ffe08a', '#f2a04a', '#b8532f', '#4a1f3a'], 470, 160) +
    rays(470, 100, 1150, 18, '#fff3b8', 0.6, { uneven: 0.7 }) +
    [-250, -130, 30, 190, 560, 720, 880, 1040, 1230, 1380, 1530]
      .map((x, i) => tree(x, 34 + (i % 3) * 12, '#a85a3c', '#e8945a'))
      .join('') +
    land(ridge(420, 18, 6), '#d8843c', '#7a3a2f', '#ffd08a') +
    [-200, 60, 800, 1010, 1300, 1500].map((x, i) => tree(x, 74 + (i % 2) * 22, '#5f2f34', '#b8603f')).join('') +
    leaves(5, 96, 64, ['#8f2f34', '#a8402f']) +
    leaves(9, 60, 52, ['#d8582f', '#e8782f']) +
    leaves(2, 22, 46, ['#ffab3d', '#ffc45a']) +
    land(ridge(470, 10, 8), '#a8623a', '#4f2434', '#ffc27a') +
    strewn(26, 12, [LEFT, RIGHT], [120, 460], (x, y, fraction) =>
      icon(fraction < 0.5 ? 'maple-leaf' : 'fallen-leaf', x, y, 20 + fraction * 20, { turn: fraction * 360 }),
    ),
  hero: () => {
    const light = banners.lightAt(600, 40, '#fff0b0', '#4a1f3a');
    const fox = light.actor('Archer', 330, 650, 14, { pose: 'strike', shadow: false });
    return fox.drawing;
  },
  front: () => litIcon('mushroom', 0, 0, 96, '#fff3c8'),
};

// ---------- treasure cave
const crystal = (x, y, size, [bright, dark], turn) =>
  group(
    `translate(${x},${y}) rotate(${turn}) scale(${size})`,
    shape('M-30,0L-24,-120L0,-164L26,-118L30,0Z', INK, `stroke="${INK}" stroke-width="9" stroke-linejoin="round"`) +
      shape('M-30,0L-24,-120L0,-164L4,0Z', bright) +
      shape('M4,0L0,-164L26,-118L30,0Z', dark) +
      shape('M-20,-10L-16,-112L-4,-136L-8,-10Z', '#fff', 'opacity=".45"'),
  );
const CRYSTALS = [['#a8f6ff', '#3f9be0'], ['#f0b8ff', '#9a45e0'], ['#b8ffe0', '#1fa898']];
const grove = (list, seed) =>
  list.map(([x, y, size, turn], i) => crystal(x, y, size, CRYSTALS[(i + seed) % 3], turn)).join('');
const icicles = colour =>
  strewn(30, 6, [LEFT, RIGHT], [0, 1], (x, _, fraction) =>
    shape(
      `M${x - 50 - fraction * 30},-4H${x + 50 + fraction * 30}Q${x + 8},${40 + fraction * 60} ${x},${90 + fraction * 90}Q${x - 8},${40 + fraction * 60} ${x - 50 - fraction * 30},-4Z`,
      colour,
    ),
  );
const treasureCave = {
  air: { gem: 'emoji:gem-stone', spark: 'emoji:sparkles' },
  back: () =>
    sky(['#f4ffff', '#8ff0ea', '#2f9fd0', '#2f3fa8', '#150f44'], 640, 300) +
    rays(640, 300, 1100, 20, '#c8fff8', 0.4, { uneven: 0.6 }) +
    icicles('#241a66') +
    land(ridge(440, 30, 2), '#3f5fc8', '#1a1658', '#8fd8ff') +
    grove(
      [
        [-230, 560, 1.7, -10],
        [-130, 580, 1.2, 6],
        [150, 560, 1.3, -14],
        [1060, 560, 1.4, 10],
        [1290, 590, 2, -6],
        [1440, 570, 1.4, 12],
        [1540, 590, 1.9, 4],
      ],
      0,
    ) +
    sparks(14, '#e8ffff'),
  hero: () => {
    const light = banners.lightAt(640, 90, '#e0ffff', '#150f44');
    const options = { pose: 'come', shadow: false, poseChanges: { Pose: { y: 0 } } };
    return light.actor('Genie', 150, 700, 9.2, options).drawing;
  },
  front: () => lit(banners.gem(0, 0, 42), '#ffffff', '#150f44', 1.2),
};

// ---------- the wishing well
const well = (x, y, scale) =>
  group(
    `translate(${x},${y}) scale(${scale})`,
    box(-112, -230, 18, 200, 4, '#8f4e2a') +
      box(94, -230, 18, 200, 4, '#8f4e2a') +
      shape('M-160,-222L0,-318L160,-222Z', '#e8535b') +
      shape('M0,-318L160,-222H40Z', '#b92f3a') +
      box(-104, -196, 208, 12, 6, '#b5713a') +
      box(-4, -190, 6, 90, 2, '#ffe3b0') +
      box(-26, -108, 50, 42, 8, '#c9863f') +
      shape('M-130,-70H130L118,70H-118Z', '#a9b8d8') +
      ellipse(0, -70, 130, 26, '#dfe8fa') +
      ellipse(0, -70, 104, 18, '#23306e') +
      [[-96, -30], [-30, -36], [40, -34], [-60, 10], [10, 6], [74, 4], [-88, 44], [-20, 46], [48, 44]]
        .map(([left, top]) => box(left - 24, top - 14, 54, 28, 9, '#8c9cc4'))
        .join(''),
  );
const wishingWell = {
  air: { coin: 'emoji:coin', spark: 'emoji:sparkles' },
  back: () =>
    sky(['#ffffff', '#e8ffd0', '#8fe0b0', '#2f9a98', '#17406e'], 640, 170) +
    rays(640, 170, 1100, 22, '#fbffd8', 0.5, { uneven: 0.5 }) +
    strewn(12, 4, [LEFT, RIGHT], [110, 240], (x, y, fraction) =>
      banners.cloud(x, y, 20 + fraction * 26, '#ffffff', 0.5),
    ) +
    land(ridge(400, 30, 12), '#6fd08a', '#1f7a6a', '#e0ffb8') +
    strewn(16, 21, [LEFT, RIGHT], [380, 410], (x, y, fraction) =>
      icon(fraction < 0.5 ? 'evergreen-tree' : 'deciduous-tree', x, y - 20, 90 + fraction * 60, { opacity: 0.85 }),
    ) +
    land(ridge(456, 12, 5), '#8fe07a', '#1f6a5a', '#f0ffc8') +
    strewn(30, 9, [LEFT, RIGHT], [474, 520], (x, y, fraction) =>
      icon(fraction < 0.5 ? 'blossom' : 'tulip', x, y, 22 + fraction * 14),
    ) +
    sparks(3, '#fffbd0'),
  hero: () => {
    const light = banners.lightAt(640, 60, '#fffbd8', '#17406e');
    const king = light.actor('Frog', 210, 650, 11.6, { shadow: false });
    return light.lit(330, well(330, 560, 1.5)) + king.drawing;
  },
  front: () => lit(headOf('Frog', 0, 31, 4), '#fffbd8', '#2b1a55', 1.6),
};

// ---------- the great snail race
const snailRace = {
  air: { ball: 'emoji:balloon', lettuce: 'emoji:leafy-green' },
  back: () =>
    sky(['#ffffff', '#dff8ff', '#7fd0ff', '#3f8fe8', '#2a3fa0'], 420, 110) +
    rays(420, 110, 1150, 22, '#ffffff', 0.5, { uneven: 0.5 }) +
    strewn(11, 7, [LEFT, RIGHT], [100, 270], (x, y, fraction) =>
      banners.cloud(x, y, 26 + fraction * 36, '#ffffff', 0.85),
    ) +
    land(ridge(380, 24, 7), '#9be06a', '#3f9a4a', '#f0ffb0') +
    strewn(
      26, 30, [LEFT, RIGHT], [392, 402],
      (x, y, fraction, i) =>
        circle(x, y, 17, INK) +
        circle(x, y, 14, ['#ffb46a', '#ff7a80', '#8fd0ff', '#ffe27a', '#d0a0ff'][i % 5]) +
        circle(x - 5, y - 2, 2.4, INK) +
        circle(x + 5, y - 2, 2.4, INK),
    ) +
    box(LEFT, 410, WIDTH, 10, 0, '#fff') +
    [...Array(24)].map((_, i) => box(LEFT + i * 80, 396, 10, 40, 3, '#fff')).join('') +
    land([[LEFT - 20, 440], [RIGHT + 20, 440]], '#e8b878', '#a86a44', '#fff0c8') +
    strewn(40, 16, [LEFT, RIGHT], [452, 560], (x, y, fraction) =>
      ellipse(x, y, 8 + fraction * 16, 3 + fraction * 3, '#a86a44', 'opacity=".4"'),
    ),
  hero: () => {
    const light = banners.lightAt(560, 40, '#ffffff', '#2a3fa0');
    const rider = light.actor('Grandpa', 300, 226, 5.2, { pose: 'strike', shadow: false });
    const number =
      circle(352, 356, 92, '#fff') +
      circle(352, 356, 92, 'none', `stroke="#f2545b" stroke-width="16"`) +
      title('7', 352, 412, 150);
    const snail = icon('snail', 400, 365, 540, { flip: -1 }) + number;
    return (
      rider.drawing +
      `<g filter="url(#${lightFilter({ dx: 3, dy: -3, rim: '#fff', shade: '#2a3fa0', inkWidth: 4.4, shadeOpacity: 0.3 }, 2.4)})">${snail}</g>`
    );
  },
  front: () => litIcon('chequered-flag', 0, 0, 110, '#ffffff', { turn: 8 }),
};

// ---------- tidy-up day
const tidyUp = {
  air: { bubbles: 'emoji:bubbles', sponge: 'emoji:sponge' },
  back: () =>
    sky(['#ffffff', '#fff3d0', '#ffd08a', '#e0855a', '#6a3a5a'], 420, 190) +
    box(LEFT, 0, WIDTH, 470, 0, linear([[0, '#7ac0b8', 0.75], [1, '#d8f0d8', 0.7]])) +
    [...Array(24)].map((_, i) => box(LEFT + i * 80, 0, 38, 470, 0, '#ffffff', 'opacity=".16"')).join('') +
    [-130, 690, 1430]
      .map(x =>
        group(
          `translate(${x},110)`,
          box(-112, -8, 224, 236, 16, '#8f5a3a') +
            box(-98, 6, 196, 208, 8, linear([[0, '#a8e6ff'], [1, '#fffbe0']])) +
            banners.cloud(-10, 70, 26, '#fff', 0.9) +
            box(-5, 6, 10, 208, 0, '#8f5a3a') +
            box(-98, 100, 196, 10, 0, '#8f5a3a'),
        ),
      )
      .join('') +
    rays(690, 130, 900, 14, '#fffbe0', 0.5, { from: 90, until: 200, uneven: 0.5 }) +
    land([[LEFT - 20, 440], [RIGHT + 20, 440]], '#c98a5a', '#6a3a44', '#ffe0b0') +
    [
      [-240, 420, 'teddy-bear', 110],
      [70, 430, 'soccer-ball', 74],
      [606, 424, 'books', 110],
      [1236, 424, 'potted-plant', 130],
      [1340, 432, 'toolbox', 92],
      [1430, 424, 'basket', 110],
      [1520, 424, 'chair', 130],
    ]
      .map(([x, y, name, size]) => litIcon(name, x, y, size))
      .join('') +
    strewn(
      24, 18, [LEFT, RIGHT], [110, 420],
      (x, y, fraction) =>
        circle(x, y, 5 + fraction * 14, '#ffffff', 'opacity=".3"') +
        circle(x - 3, y - 4, 2 + fraction * 3, '#fff', 'opacity=".9"'),
    ),
  hero: () => {
    const light = banners.lightAt(640, 60, '#fffbe0', '#6a3a5a');
    return light.actor('Granny', 310, 640, 12.1, { shadow: false }).drawing;
  },
  front: () => litIcon('bucket', 0, 0, 100),
};

// ---------- the banners and round icons of events that have none in events.js
const signOf =
  ([bright, dark, edge], draw) =>
  () =>
    circle(100, 103, 95, INK) +
    circle(100, 100, 95, INK) +
    circle(100, 102, 88, mix(edge, INK, 0.4)) +
    circle(100, 98, 88, edge) +
    circle(100, 98, 75, INK) +
    circle(100, 98, 71, radial([[0, mix(bright, '#ffffff', 0.5)], [0.5, bright], [1, dark]])) +
    draw() +
    shape('M24,74Q36,34 76,20Q50,42 38,78Z', '#fff', 'opacity=".6"');
const bannerOf = (world, shade, shift) => () => {
  const scale = 512 / 560;
  return (
    group(`scale(${scale}) translate(-80,0)`, world.back() + group(`translate(${shift},60) scale(.88)`, world.hero())) +
    banners.titleSide(shade)
  );
};

module.exports = {
  LEFT,
  WIDTH,
  well,
  WORLDS: {
    cake_run: cakeRun,
    big_drum: bigDrum,
    fox_hunt: foxHunt,
    treasure_cave: treasureCave,
    wishing_well: wishingWell,
    snail_race: snailRace,
    tidy_up: tidyUp,
  },
  BANNERS: {
    wishing_well: bannerOf(wishingWell, '#17406e', 620),
    snail_race: bannerOf(snailRace, '#2a3fa0', 430),
    tidy_up: bannerOf(tidyUp, '#6a3a5a', 560),
  },
  SIGNS: {
    wishing_well: signOf(
      ['#f0ffc8', '#1f7a8a', '#8fe07a'],
      () => lit(headOf('Frog', 100, 134, 4), '#fff8d8', '#2b1a55', 1.6) + litIcon('crown', 100, 46, 58),
    ),
    snail_race: signOf(['#dff8ff', '#3f8fe8', '#ffc53d'], () => litIcon('snail', 100, 102, 112, '#fff', { flip: -1 })),
    tidy_up: signOf(['#fff3d0', '#e0855a', '#7ac0b8'], () => litIcon('broom', 100, 102, 118)),
  },
};
