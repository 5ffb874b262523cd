// Wick, the mole who teaches the lessons. She is almost blind without her glasses, but her candle shows how she feels.
// Only her upper half is drawn, 560 x 700, with 0, 0 in the middle of the lower edge. Like the cast, she consists of
// parts that turn around their joints.
const { INK, box, circle, ellipse, shape, polygon, starPoints } = require('../lib/paint.js');
const { part, line, group, inked } = require('../lib/bodies.js');

const FUR = ['#8f6fa3', '#6b4c86', '#b394c4'];
const COAT = ['#ffc53d', '#e3930f', '#ffe08a'];
const HAT = ['#1fb2a6', '#128078', '#7fe6d8'];
const SKIN = ['#ffa3b5', '#dd6f8d'];
const CLAW = '#fff3da';

// ---------- hands, hanging down from their wrist
const finger = (x, y, turn, length, width = 17) =>
  group(
    `translate(${x},${y}) rotate(${turn})`,
    shape(`M${-width * 0.3},${length - 3}L0,${length + 11}L${width * 0.3},${length - 3}Z`, CLAW) +
      box(-width / 2, -width / 2, width, length + width / 2, width / 2, SKIN[0]),
  );

const palm =
  ellipse(0, 20, 27, 25, SKIN[0]) + shape('M8,-4Q30,6 27,24Q20,44 2,45Q20,24 8,-4Z', SKIN[1], 'opacity=".5"');

const HANDS = {
  Open:
    finger(-20, 26, 42, 24) +
    finger(-10, 34, 16, 30) +
    finger(6, 36, -8, 31) +
    finger(19, 28, -36, 26) +
    finger(-22, 10, 84, 20) +
    palm,
  Point:
    finger(3, 34, 0, 48, 19) +
    palm +
    [-17, 20].map(x => ellipse(x, 38, 9.5, 11, SKIN[0])).join('') +
    line('M-24,34Q-16,29 -9,35M13,35Q20,29 27,33', SKIN[1], 3.4) +
    finger(-22, 14, 62, 20),
  Fist: finger(-16, 8, 148, 26, 18) + palm + line('M-16,42V30M-3,46V32M10,44V31', SKIN[1], 3.6),
};

// ---------- eyes behind large glasses: one is nearer to the viewer
const LENSES = [[-47, -12, 49, 50], [49, -12, 42, 48]];

const eyes = (lookX, lookY, pupil = 1, lid = 0) =>
  LENSES.map(
    ([x, y, width, height]) =>
      ellipse(x, y, width * 0.8, height * 0.82, '#ffffff') +
      ellipse(x + lookX, y + lookY, 22 * pupil, 25 * pupil, '#5b2fa0') +
      ellipse(x + lookX, y + lookY + 5 * pupil, 15 * pupil, 17 * pupil, '#9a5cf0') +
      ellipse(x + lookX, y + lookY, 12 * pupil, 14 * pupil, INK) +
      circle(x + lookX - 8 * pupil, y + lookY - 10 * pupil, 7.5 * pupil, '#fff') +
      circle(x + lookX + 8 * pupil, y + lookY + 9 * pupil, 3.5 * pupil, '#fff') +
      (lid
        ? shape(
            `M${x - width * 0.86},${y - height * 0.9}H${x + width * 0.86}V${y - height * 0.82 + height * lid}Q${x},${y - height * 0.98 + height * lid} ${x - width * 0.86},${y - height * 0.82 + height * lid}Z`,
            FUR[0],
          )
        : ''),
  ).join('');

const arcs = (bend, drop = 0) =>
  LENSES.map(([x, y, width]) => {
    const halfWidth = width * 0.56;
    return line(`M${x - halfWidth},${y + drop}Q${x},${y + drop + bend} ${x + halfWidth},${y + drop}`, INK, 9);
  }).join('');

const EYES = {
  Calm: eyes(5, 1),
  Aside: eyes(13, 6),
  Down: eyes(-9, 10, 0.92, 0.32),
  Wide: eyes(3, 0, 0.62),
  Glad: arcs(-40, 12),
  Closed: arcs(18),
};

// The nose is in front of the glasses.
const glasses =
  LENSES.map(
    ([x, y, width, height]) =>
      ellipse(x, y, width, height, 'none', `stroke="${INK}" stroke-width="19"`) +
      ellipse(x, y, width, height, 'none', 'stroke="#ffb72e" stroke-width="10"') +
      ellipse(
        x - 1,
        y - 1.5,
        width,
        height,
        'none',
        'stroke="#fff0b0" stroke-width="3" stroke-dasharray="58 400" stroke-dashoffset="-165"',
      ) +
      shape(
        `M${x - width * 0.62},${y - height * 0.1}L${x - width * 0.06},${y - height * 0.68}L${x + width * 0.14},${y - height * 0.7}L${x - width * 0.56},${y + height * 0.14}Z`,
        '#fff',
        'opacity=".5"',
      ),
  ).join('') +
  line('M1,-20Q4,-27 8,-20', INK, 17) +
  line('M0,-19Q4,-26 9,-19', '#ffb72e', 8) +
  inked(ellipse(26, 42, 25, 19, SKIN[0]), 11) +
  shape('M36,25Q53,30 51,44Q46,60 28,61Q46,46 36,25Z', SKIN[1]) +
  ellipse(18, 35, 8, 5, '#fff', 'opacity=".9"');

// ---------- mouths, below the nose
const tongue = (x, y, width, height) => ellipse(x, y, width, height, '#ff7a90');
const open = outline => shape(outline, '#5a1838', `stroke="${INK}" stroke-width="6" stroke-linejoin="round"`);

const MOUTHS = {
  Smile: line('M-6,70Q22,92 48,66', INK, 7),
  Talk:
    open('M-4,66Q22,76 46,62Q46,98 20,100Q0,98 -4,66Z') +
    tongue(22, 91, 13, 7) +
    shape('M6,71Q22,75 38,68V75Q22,81 7,77Z', '#fff'),
  Laugh:
    open('M-16,62Q20,78 56,56Q58,112 20,114Q-12,112 -16,62Z') +
    tongue(22, 102, 20, 10) +
    shape('M-4,69Q20,78 46,64V73Q20,86 -2,79Z', '#fff'),
  Round: open('M20,64Q38,64 38,84Q38,106 20,106Q3,106 3,84Q3,64 20,64Z') + tongue(21, 97, 10, 6),
  Worry: line('M-8,84Q4,70 16,80T44,74', INK, 7),
  Grin: open('M-12,64Q20,82 52,58Q50,86 22,90Q-4,88 -12,64Z') + shape('M-5,69Q20,83 46,64L44,73Q22,88 0,79Z', '#fff'),
};

const BROWS = {
  Calm: 'M-78,-74Q-52,-90 -26,-76M34,-78Q56,-90 78,-74',
  Up: 'M-80,-86Q-52,-108 -24,-90M32,-92Q56,-108 80,-86',
  Sad: 'M-84,-64Q-58,-74 -26,-94M32,-96Q58,-78 82,-66',
};

// ---------- the flame of her candle, from its wick upwards
const FLAMES = {
  Calm: [1, 1, 0],
  Small: [0.68, 0.62, 16],
  Tall: [0.96, 1.62, 0],
  Bright: [1.36, 1.34, -3],
};

const flame = ([width, height, turn]) =>
  group(
    `rotate(${turn}) scale(${width},${height})`,
    shape('M0,4Q-21,0 -17,-20Q-13,-34 2,-54Q5,-38 14,-28Q24,-6 0,4Z', '#ff8a2a') +
      shape('M0,2Q-12,-1 -10,-15Q-7,-25 2,-36Q5,-24 9,-18Q13,-3 0,2Z', '#ffd84a') +
      ellipse(0, -6, 4.6, 7, '#fffbe0'),
  );

// ---------- the whole mole
const coat =
  shape('M-96,8Q-116,-90 -86,-176Q-70,-214 0,-214Q70,-214 86,-176Q116,-90 96,8Z', COAT[0]) +
  shape('M26,-214Q72,-210 86,-176Q116,-90 96,8H40Q60,-110 26,-214Z', COAT[1]) +
  shape('M-96,8Q-99,-8 -101,-24Q0,-2 101,-24Q99,-8 96,8Z', COAT[2]) +
  line('M6,-196Q14,-100 6,-16', '#b5640a', 5) +
  [-138, -88, -42]
    .map(
      y =>
        line(`M-16,${y}H32`, '#7a4526', 8) +
        box(-21, y - 8, 12, 16, 6, '#fff3da') +
        box(25, y - 8, 12, 16, 6, '#fff3da'),
    )
    .join('');

// Cards stick out of her pocket.
const pocket =
  group(
    'translate(-60,-66) rotate(-13)',
    box(-17, -34, 34, 48, 5, '#fff') +
      box(-13, -30, 26, 40, 3, '#3fa7f5') +
      polygon(starPoints(0, -14, 9, 4, 5, -1.57), '#fff'),
  ) +
  group(
    'translate(-44,-64) rotate(11)',
    box(-17, -32, 34, 48, 5, '#fff') + box(-13, -28, 26, 40, 3, '#e8434f') + circle(0, -12, 7, '#fff'),
  ) +
  shape('M-86,-62Q-54,-54 -22,-62L-26,-18Q-52,-8 -82,-18Z', '#f2ad1e') +
  line('M-80,-54Q-54,-47 -28,-54', '#b5640a', 3.4, 'stroke-dasharray="7 7"');

const scarf =
  shape('M-74,-24Q0,14 76,-24L82,4Q0,46 -82,4Z', '#e8434f') +
  shape('M14,-2Q46,-8 76,-24L82,4Q52,20 18,23Z', '#b92f3a') +
  [-54, -18, 20, 56]
    .map(x => {
      const y = 10 * Math.cos(x / 40);
      return shape(`M${x - 7},${y - 8}H${x + 7}L${x + 8},${y + 14}H${x - 6}Z`, '#fff3da');
    })
    .join('');

const scarfEnd =
  line('M-13,58V72M-1,60V75M11,58V72', '#e8434f', 7) +
  shape('M-15,0H15L21,62H-21Z', '#e8434f') +
  shape('M3,0H15L21,62H7Z', '#b92f3a') +
  shape('M-18,32H18L20,46H-20Z', '#fff3da');

const skull =
  shape('M-116,34L-140,42L-117,52L-134,68L-106,72L-114,90L-84,88Z', FUR[0]) +
  shape('M112,34L132,44L110,54L122,70L94,74Z', FUR[1]) +
  shape('M-122,-10Q-126,-112 -10,-118Q112,-114 116,-14Q120,60 74,88Q20,112 -50,98Q-116,76 -122,-10Z', FUR[0]) +
  shape('M56,-106Q114,-86 116,-14Q120,60 74,88Q44,100 8,104Q92,60 56,-106Z', FUR[1]) +
  ellipse(22, 60, 66, 42, FUR[2]) +
  shape('M34,96Q92,92 86,52Q78,28 62,30Q92,74 34,96Z', FUR[1], 'opacity=".35"') +
  ellipse(-66, 54, 17, 10, '#ff8fa6', 'opacity=".6"') +
  ellipse(92, 46, 11, 9, '#ff8fa6', 'opacity=".6"');

const hat =
  shape('M-126,8Q-70,-22 0,-22Q74,-22 122,4Q126,22 100,20Q0,-6 -104,26Q-130,24 -126,8Z', HAT[0]) +
  shape('M-84,0Q-88,-78 0,-82Q84,-80 82,-4Q0,-26 -84,0Z', HAT[0]) +
  shape('M30,-80Q84,-70 82,-4Q62,-10 42,-13Q54,-44 30,-80Z', HAT[1]) +
  shape('M-85,-16Q0,-42 83,-19L82,-3Q0,-26 -84,1Z', '#ffc53d') +
  line('M-62,-38Q-54,-62 -28,-70', HAT[2], 8);

const candle =
  shape('M-30,-80Q-26,-94 4,-94Q32,-94 36,-80Q4,-74 -30,-80Z', '#fffaf0') +
  group(
    'translate(4,-84) rotate(3)',
    box(-17, -50, 34, 56, 5, '#fffaf0') +
      box(3, -50, 14, 56, 5, '#e6d5bd') +
      shape(
        'M-17,-46Q-17,-56 0,-56Q17,-56 17,-46V-34Q12,-22 8,-34Q2,-42 -2,-30Q-7,-10 -12,-30Q-16,-38 -17,-30Z',
        '#fff',
      ) +
      line('M0,-54V-62', INK, 5),
  );

/** An arm: the turn of the shoulder, the bend of the elbow, and the name of the hand. */
const arm = ([turn, bend, kind]) => {
  const point = (from, length, degrees) => {
    const angle = (degrees * Math.PI) / 180;
    return [Math.round(from[0] - length * Math.sin(angle)), Math.round(from[1] + length * Math.cos(angle))];
  };
  const elbow = point([0, 0], 62, turn);
  const wrist = point(elbow, 46, turn + bend);
  const outline = `M0,0L${elbow}L${wrist}`;
  return (
    group(`translate(${point(wrist, 6, turn + bend)}) rotate(${turn + bend})`, HANDS[kind]) +
    line(outline, COAT[1], 51) +
    group('translate(-4,-4)', line(outline, COAT[0], 41)) +
    group(
      `translate(${wrist}) rotate(${turn + bend})`,
      inked(box(-28, -4, 56, 18, 8, COAT[2]), 9) + box(8, -4, 20, 18, 8, '#f2c050'),
    )
  );
};

// The appearance of each mood. back, front: the arms, as [turn, bend of the elbow, hand]; head, hat: [turn, lift]
const MOODS = {
  explains: {
    eyes: 'Calm',
    mouth: 'Talk',
    brows: 'Calm',
    flame: 'Calm',
    back: [30, -92, 'Fist'],
    front: [-32, -96, 'Open'],
    head: [2, 0],
  },
  points: {
    eyes: 'Aside',
    mouth: 'Grin',
    brows: 'Up',
    flame: 'Calm',
    back: [30, -92, 'Fist'],
    front: [-68, -30, 'Point'],
    head: [5, 0],
  },
  cheers: {
    eyes: 'Glad',
    mouth: 'Laugh',
    brows: 'Up',
    flame: 'Bright',
    back: [112, 44, 'Open'],
    front: [-112, -44, 'Open'],
    head: [-4, 6],
  },
  worries: {
    eyes: 'Down',
    mouth: 'Worry',
    brows: 'Sad',
    flame: 'Small',
    back: [14, -156, 'Fist'],
    front: [-14, 156, 'Fist'],
    head: [-6, -6],
    hat: [-3, 0],
    bothInFront: true,
  },
  surprised: {
    eyes: 'Wide',
    mouth: 'Round',
    brows: 'Up',
    flame: 'Tall',
    back: [62, 72, 'Open'],
    front: [-62, -72, 'Open'],
    head: [0, 4],
    hat: [7, 20],
  },
  proud: {
    eyes: 'Closed',
    mouth: 'Smile',
    brows: 'Up',
    flame: 'Bright',
    back: [52, -112, 'Fist'],
    front: [-52, 112, 'Fist'],
    head: [-8, 4],
  },
};

/** Wick as a tree of parts. */
const narratorTree = mood => {
  const {
    eyes,
    mouth,
    brows,
    flame: light,
    back,
    front,
    head,
    hat: hatMoved = [0, 0],
    bothInFront,
  } = MOODS[mood];
  return part(
    'Narrator',
    {},
    '',
    part('ArmBack', { x: -82, y: -172, order: bothInFront ? 59 : 8 }, arm(back)),
    part(
      'Body',
      { order: 20 },
      coat +
        pocket +
        group('translate(-34,-176) rotate(8)', inked(scarfEnd, 10)) +
        group('translate(0,-196)', inked(scarf, 10)),
    ),
    part(
      'Head',
      { x: 2, y: -212 - head[1], turn: head[0], order: 40 },
      '',
      part('Skull', { y: -86, order: 40 }, skull),
      part('Mouth', { y: -86, order: 42 }, MOUTHS[mouth]),
      part('Eyes', { y: -86, order: 43 }, EYES[eyes] + glasses),
      part('Brows', { y: -78, order: 48 }, line(BROWS[brows], '#4a2f66', 11)),
      part(
        'Hat',
        { x: -2, y: -196 - hatMoved[1], turn: hatMoved[0] - 4, order: 46 },
        candle + hat,
        part('Flame', { x: 7, y: -146, order: 45 }, flame(FLAMES[light])),
      ),
    ),
    part('ArmFront', { x: 84, y: -172, order: 60 }, arm(front)),
  );
};

// Eyes and mouths already have outlines.
const withInk = (name, art) => (/^(Eyes|Mouth|Brows)$/.test(name) ? art : inked(art, 11));

module.exports = { narratorTree, withInk, MOODS };
