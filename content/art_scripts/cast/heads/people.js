// The heads of people, with their hair and everything that they wear on their heads, such as hats and glasses, unless
// it is a separate part. Their eyes and mouths are defined in ../faces.js and looks.js.
const { box, circle, darker, ellipse, group, line, mirrored, paler, scaled, shape } = require('../../lib/bodies.js');
const { ABOVE_FACE } = require('../../lib/faces.js');
const LOOKS = require('./looks.js');
const { SKIN, lit, personFace, piece, warmer } = require('./shared.js');

const INK = '#2b2140';
const STEEL = '#c3cbe0';
const GOLD = '#ffc53d';

/** Short hair that is visible on both sides below a hat. */
const sides = hair =>
  shape('M-9,-13L-10.4,-6L-8.6,-7.4L-7.6,-4.6L-6.6,-13Z', hair) +
  shape('M9,-13L10.4,-6L8.6,-7.4L7.6,-4.6L6.6,-13Z', darker(hair, 0.25));

const HEADS = {
  // ---------- the village
  Peasant: (skin, hair) =>
    personFace(skin, 'broad') +
    sides(hair) +
    piece(
      lit(
        'M-17,-9.6L-14,-13Q0,-17 14,-13L17,-9.6L13.4,-10.4L11.4,-8.4L8,-10.6Q0,-12.6 -8,-10.6L-11.4,-8.4L-13.4,-10.4Z',
        '#f2c85a',
        [-10, -13],
        0.1,
      ),
    ) +
    piece(
      lit(
        'M-8,-13.2Q-9,-20 -5,-22Q0,-20.4 4.6,-22.4Q9,-20 8,-13.2Q0,-15.8 -8,-13.2Z',
        '#f8d878',
        [-5, -18],
        0.14,
        '#d9a83c',
      ),
      shape('M-8.2,-15.6Q0,-18.2 8.2,-15.6L8,-13.2Q0,-15.8 -8,-13.2Z', '#d9453c'),
    ),
  Knight: skin =>
    personFace(skin, 'broad') +
    piece(
      shape('M-1,-20Q-4,-29 -13,-27Q-10,-24.6 -13.4,-22Q-9,-21.6 -10,-18Q-5,-16 -1,-20Z', '#f2545b'),
      line('M-3,-20.6Q-6,-24 -10,-24.4', '#b92f3a', 0.8),
    ) +
    piece(
      lit(
        'M-9.8,-10Q-9.8,-21.4 0,-21.8Q9.8,-21.4 9.8,-10L10.4,1Q8,4 5,2.6L6.4,-3V-10H-6.4V-3L-5,2.6Q-8,4 -10.4,1Z',
        STEEL,
        [-6, -16],
        0.08,
        '#8a93b4',
      ),
      circle(-8.2, -1.6, 0.6, '#6d7890') + circle(8.2, -1.6, 0.6, '#5f6a86'),
    ) +
    piece(
      lit(
        'M-11,-13.6Q-9,-18.6 0,-19Q9,-18.6 11,-13.6L9.6,-9.8Q5,-12.4 0,-12.2Q-5,-12.4 -9.6,-9.8Z',
        '#dfe5f4',
        [-6, -16],
        0.1,
        '#9aa3c0',
      ),
      line('M-5.4,-15.6H-1.6M5.4,-15.6H1.6', INK, 1),
    ),
  Firefighter: (skin, hair) =>
    piece(shape('M-10,-13Q-14,-6 -12,1L-7,2.6L-6,-12Z', '#a31e3c')) +
    personFace(skin, 'broad') +
    sides(hair) +
    line('M-7.8,-6Q-7,3 0,3Q7,3 7.8,-6', '#43366e', 1.2) +
    piece(
      lit('M-9.4,-12Q-9.6,-22 0,-22.6Q9.6,-22 9.4,-12Z', '#f2394f', [-6, -17], 0.12),
      line('M-5.4,-20.6Q-7,-17 -6.6,-12.6M5.4,-20.6Q7,-17 6.6,-12.6', '#a31e3c', 0.9),
    ) +
    piece(
      lit(
        'M-16.4,-7.4Q-14,-13.6 0,-14Q10,-13.8 13.6,-10.4Q6,-11.6 0,-11.4Q-9,-11.2 -16.4,-7.4Z',
        '#ff5a66',
        [-9, -11],
        0.1,
        '#b92342',
      ),
    ) +
    piece(
      shape('M-4,-22.6L0,-25L4,-22.6L3.4,-14.4Q0,-12.4 -3.4,-14.4Z', GOLD),
      shape('M0,-22Q3.4,-18.6 1.8,-16.2Q0,-15 -1.8,-16.2Q-3,-18 -1,-19Z', '#f2394f'),
    ),
  Drummer: (skin, hair) =>
    personFace(skin, 'slim') +
    shape('M-6.9,-4.6L-4.4,-5.6L-5,-3.6L-3.6,-3.8L-5.2,-.8L-5.2,-2.6L-6.6,-2.4Z', '#ff3aa6') +
    shape('M-2,.8Q0,3.4 2,.8L1,3.6H-1Z', darker(hair, 0.3)) +
    piece(
      lit(
        'M-9.2,-7Q-10,-17.4 0,-18.4Q10,-17.4 9.2,-7L7.2,-11.6L4.4,-9.8L2.6,-13L-1,-10.6L-3.6,-13L-6.4,-9.8Z',
        hair,
        [-3, -16],
        0.08,
      ),
    ) +
    piece(
      shape('M-9.4,-15Q0,-19.4 9.4,-15L9.2,-12Q0,-16.2 -9.2,-12Z', '#7a3ad0'),
      [-6, -2, 2, 6].map(x => circle(x, -15.8 + x * x * 0.05, 0.7, '#ffe06a')).join(''),
    ),
  Grandpa: (skin, hair) =>
    scaled(
      0.88,
      personFace(skin, 'soft') +
        line('M-6.4,-4L-4.8,-3M6.4,-4L4.8,-3', warmer(skin, 0.4), 0.7) +
        mirrored(shape('M-7.4,-12L-12.4,-12L-10.4,-8.6L-12.6,-6L-9,-5.4L-7.6,-3Z', '#e4e6f0')) +
        piece(shape('M0,-4.4Q5,-5.4 8,-1Q4,-.4 0,-2.4Q-4,-.4 -8,-1Q-5,-5.4 0,-4.4Z', '#f4f5fa')) +
        piece(
          lit(
            'M-9,-12Q-8,-20 0,-21.6Q-6,-26.6 -13,-23.4Q-17,-21 -16.4,-14Q-14,-16 -12.4,-19Q-12,-14 -9,-12Z',
            '#6a7fe0',
            [-11, -20],
            0.1,
          ) + lit('M-9.4,-11.6Q-9.4,-21.6 0,-22Q9.4,-21.6 9.4,-11.6Z', '#6a7fe0', [-6, -17], 0.1),
          line('M-4.6,-20.6L-5,-14M3.6,-21L4.6,-14', '#4a5cc0', 1.2),
        ) +
        piece(circle(-16.2, -12.4, 2.5, '#fff3da')) +
        piece(box(-10.4, -14, 20.8, 3.6, 1.8, '#fff3da')),
    ),
  Healer: (skin, hair) =>
    personFace(skin, 'slim') +
    sides(hair) +
    line('M-8,-5L-5,-1M8,-5L5,-1', '#e8fff8', 0.7) +
    piece(
      shape('M-6,-.6Q0,1.4 6,-.6Q5.6,4.6 0,5Q-5.6,4.6 -6,-.6Z', '#8fe8d0'),
      line('M-4,1.8Q0,3 4,1.8', '#4fb89c', 0.7),
    ),
  King: (skin, hair) =>
    personFace(skin, 'broad') +
    piece(
      lit(
        'M-9.2,-9Q-8.4,-4.6 -4,-4.4Q0,-5.6 4,-4.4Q8.4,-4.6 9.2,-9Q12,0 7.6,6L5,5L3,9.6L0,7L-3,9.6L-5,5L-7.6,6Q-12,0 -9.2,-9Z',
        '#f4f0e4',
        [-8, -5],
        0.06,
        '#cfc6ba',
      ),
    ) +
    piece(
      shape('M0,-4.8Q5,-6.4 10.6,-2Q8,-3 6.6,-.8Q3,0 0,-2.6Q-3,0 -6.6,-.8Q-8,-3 -10.6,-2Q-5,-6.4 0,-4.8Z', '#fffdf4'),
    ) +
    piece(lit('M-8,-14Q-14,-25 -4,-24Q0,-26.6 4,-24Q14,-25 8,-14Z', '#c2293f', [-6, -20], 0.12)) +
    piece(
      shape('M-9.6,-13L-12.4,-22.4L-6.8,-18.4L-3.4,-18L0,-25.6L3.4,-18L6.8,-18.4L12.4,-22.4L9.6,-13Z', GOLD),
      shape('M9.6,-13L12.4,-22.4L6.8,-18.4L4,-18L5,-13Z', '#e08e0b'),
      circle(0, -20, 1.5, '#3fa7f5'),
    ) +
    piece(circle(0, -26.4, 1.7, '#ffe9a8')) +
    piece(
      box(-10.8, -15.4, 21.6, 4.2, 2.1, '#fffdf4'),
      [-7, -2.4, 2.4, 7].map(x => ellipse(x, -13.3, 0.5, 0.8, INK)).join(''),
    ),
  Paladin: skin =>
    personFace(skin, 'broad') +
    mirrored(piece(shape('M-9.6,-13L-10,-2.4L-5,1.6L-5.4,-4L-7.2,-8L-6.4,-13Z', GOLD))) +
    shape('M9.6,-13L10,-2.4L7.4,-.4L8.4,-8Z', '#e08e0b') +
    shape('M-9,-12Q0,-22 9,-12Q0,-15.4 -9,-12Z', '#ffd978'),
  Princess: (skin, hair) =>
    piece(
      lit(
        'M-7,-17Q-13.6,-15 -12.4,-9L-11,-3Q-13,2 -9,4Q-4,4 0,3Q4,4 9,4Q13,2 11,-3L12.4,-9Q13.6,-15 7,-17Z',
        hair,
        [-5, -10],
        0.08,
        darker(hair, 0.3),
      ),
    ) +
    personFace(skin, 'slim') +
    piece(
      lit(
        'M-9.2,-6.4Q-11,-18 0,-18.8Q11,-18 9.2,-6.4Q9,-12 3.6,-15Q-1,-11 -9.2,-6.4Z',
        hair,
        [-5, -15],
        0.07,
        darker(hair, 0.2),
      ),
    ) +
    piece(
      [0, 1, 2, 3]
        .map(i => ellipse(10.6 + i * 0.5, -3.4 + i * 3.6, 3 - i * 0.35, 2.5, i % 2 ? hair : darker(hair, 0.14)))
        .join(''),
      shape('M10,9.8L14.4,9.8L15,13.4L12.4,12.2L10,13.6Z', darker(hair, 0.14)),
    ) +
    piece(box(10.4, 8.2, 4, 2.2, 0.9, '#ff6dc6')) +
    piece(
      shape(
        'M-8,-15.4Q-9,-18.6 -10.6,-20.4Q-6.6,-20.6 -4.6,-18.4Q-3.6,-22 0,-24.4Q3.6,-22 4.6,-18.4Q6.6,-20.6 10.6,-20.4Q9,-18.6 8,-15.4Q0,-18 -8,-15.4Z',
        '#f4f0ff',
      ),
      shape('M0,-16.9Q-3.4,-19 -2.6,-21Q-1.2,-22.4 0,-20.8Q1.2,-22.4 2.6,-21Q3.4,-19 0,-16.9Z', '#ff4fa8'),
    ),
  // ---------- the elves
  Druid: (skin, hair) =>
    piece(
      lit(
        'M-8,-17Q-13,-12 -11.6,-4L-13,6L-8,3L-6,7L0,3L6,7L8,3L13,6L11.6,-4Q13,-12 8,-17Z',
        hair,
        [-6, -9],
        0.08,
        darker(hair, 0.28),
      ),
    ) +
    piece(
      shape('M-7,-9L-18,-13.6Q-15,-5.6 -7.4,-4.4Z', skin),
      shape('M-9,-8L-15.4,-11.4Q-13,-6.6 -9,-5.8Z', warmer(skin, 0.25)),
    ) +
    piece(
      shape('M7,-9L18,-13.6Q15,-5.6 7.4,-4.4Z', warmer(skin, 0.14)),
      shape('M9,-8L15.4,-11.4Q13,-6.6 9,-5.8Z', warmer(skin, 0.34)),
    ) +
    personFace(skin, 'slim', false) +
    line('M-6.6,-4.8L-4.6,-4.2M-6.2,-3L-4.4,-2.6M6.6,-4.8L4.6,-4.2M6.2,-3L4.4,-2.6', '#4d9a24', 0.9) +
    piece(
      lit(
        'M-9,-6Q-10.4,-17.4 0,-18.4Q10.4,-17.4 9,-6Q8,-12 0,-15.6Q-8,-12 -9,-6Z',
        hair,
        [-5, -15],
        0.07,
        darker(hair, 0.2),
      ),
    ) +
    piece(
      [[-8, -50], [-4.6, -24], [4.6, 24], [8, 50]]
        .map(([x, turn], i) =>
          group(
            `translate(${x},${-16.6 + x * x * 0.05}) rotate(${turn})`,
            shape('M-2.2,1.4Q-3.6,-3 0,-6.4Q3.6,-3 2.2,1.4Z', i % 2 ? '#62c83c' : '#3d9a22'),
          ),
        )
        .join(''),
      shape('M-2.6,-14.4Q-4.2,-19 0,-23Q4.2,-19 2.6,-14.4Z', '#8be35b') + line('M0,-15V-20', '#3d9a22', 0.6),
    ) +
    circle(-3, -15.2, 1.1, '#f2545b') +
    circle(3, -15.2, 1.1, '#d9304a'),
  Fairy: (skin, hair) =>
    scaled(
      0.82,
      piece(shape('M-7,-9L-15.4,-14Q-13,-6 -7.4,-5ZM7,-9L15.4,-14Q13,-6 7.4,-5Z', skin)) +
        personFace(skin, 'slim', false) +
        piece(
          lit(
            'M-8.4,-4L-11.4,-6L-10,-9.6L-12,-13L-9,-15Q-6,-20 0,-19.6Q7,-20 9.4,-14L12,-13L10,-9.6L11.4,-6L8.4,-4Q9.4,-11 4,-14L1,-11.4L-1.6,-13.8Q-8,-11 -8.4,-4Z',
            hair,
            [-4, -16.4],
            0.06,
          ),
        ) +
        piece(
          line('M0,-20Q-.6,-24 2.6,-26', '#62c83c', 1.2),
          shape('M-7,-16.6Q-5,-22 0,-22Q5,-22 7,-16.6L3.6,-18.6L0,-15.6L-3.6,-18.6Z', '#8be35b'),
        ) +
        piece(circle(3.4, -26.4, 2, '#ffe06a')),
    ),
  // ---------- the horde and the pirates
  Necromancer: (skin, hair) =>
    piece(shape('M-8,-14Q-13,-6 -11,6L-7.4,3L-5,5L-5,-12ZM8,-14Q13,-6 11,6L7.4,3L5,5L5,-12Z', hair)) +
    personFace(skin, 'slim') +
    line('M-3.7,-5.8V-2.6M3.7,-5.8V-2.6', '#62c83c', 0.8) +
    circle(0, -13.4, 0.9, '#62c83c') +
    shape('M8.4,-5L10,-1.8L8.4,1L6.8,-1.8Z', '#8be35b'),
  Captain: (skin, hair) =>
    piece(
      lit(
        'M-8,-15Q-14,-13 -12.6,-8Q-16,-5 -13,-1Q-15,4 -10,5Q-6,7 -5,2L5,2Q6,7 10,5Q15,4 13,-1Q16,-5 12.6,-8Q14,-13 8,-15Z',
        hair,
        [-6, -9],
        0.08,
        darker(hair, 0.3),
      ),
    ) +
    personFace(skin, 'slim') +
    [[-6, -5], [-4.6, -4.2], [4.6, -4.2], [6, -5]]
      .map(([x, y]) => circle(x, y, 0.42, warmer(skin, 0.5)))
      .join('') +
    piece(shape('M-9,-6Q-10,-15 0,-15.6Q10,-15 9,-6Q8,-10.4 5,-12.4Q0,-10 -9,-6Z', hair)) +
    line('M-9.4,-4.4a1.5,1.5 0 1 0 .1,0', GOLD, 0.8),
  Barnacle: (skin, hair) =>
    personFace(skin, 'broad') +
    piece(
      lit(
        'M-9.2,-9L-7,-5Q-3,-5.8 0,-4.4Q3,-5.8 7,-5L9.2,-9L11.4,-2L9.4,-1L10,4L6.4,3L5,7.6L2,5L0,8.6L-2,5L-5,7.6L-6.4,3L-10,4L-9.4,-1L-11.4,-2Z',
        hair,
        [-6, -4],
        0.07,
      ),
    ) +
    shape('M-3.4,-2.4Q0,-3.8 3.4,-2.4Q3,1.6 0,1.8Q-3,1.6 -3.4,-2.4Z', skin) +
    [[-7.4, 1], [6.8, 2.4]]
      .map(([x, y]) => circle(x, y, 1.5, '#f3eedd') + circle(x, y, 0.6, '#8a7a6a'))
      .join('') +
    ABOVE_FACE +
    line('M-9,-13L9,-7.4', INK, 1) +
    shape('M.8,-10.6Q4,-12.6 7.4,-10Q7.4,-5.4 4.2,-5.4Q1.2,-6 .8,-10.6Z', INK),
  Assassin: skin =>
    lit(
      'M-10,-5Q-11.6,-15 -2,-19.4Q1,-21 3.4,-24.4Q5.6,-20 6.6,-17.4Q11.4,-13 10,-4Q8,2 0,2.2Q-8,2 -10,-5Z',
      '#3f2860',
      [-5, -13],
      0.1,
      '#281639',
    ) +
    shape('M-7.4,-12.6Q0,-9.8 7.4,-12.6L7.8,-7Q4,-5.4 0,-7.2Q-4,-5.4 -7.8,-7Z', skin) +
    shape('M-8.2,-6.4Q-4,-5 0,-6.8Q4,-5 8.2,-6.4L9,-3.4Q4,-2 0,-3.8Q-4,-2 -9,-3.4Z', '#f2394f'),

  // ---------- the dwarves and other craftsmen
  Blacksmith: (skin, hair) =>
    personFace(skin, 'broad') +
    piece(
      lit(
        'M-9.4,-9Q-8.6,-5 -4,-4.4Q0,-6 4,-4.4Q8.6,-5 9.4,-9Q12.6,0 8,3.4L6.6,9.4L3.4,8.4L0,4.6L-3.4,8.4L-6.6,9.4L-8,3.4Q-12.6,0 -9.4,-9Z',
        hair,
        [-7, -4],
        0.07,
      ),
      line('M-7.4,5L-3.6,5.8M7.4,5L3.6,5.8', GOLD, 1.7),
    ) +
    piece(ellipse(0, -5.4, 2.7, 2.1, warmer(skin, 0.24)), ellipse(-0.8, -6, 0.9, 0.6, skin)) +
    shape('M-8.4,-11Q-8,-17.4 0,-17.6Q8,-17.4 8.4,-11Q5,-14 0,-14Q-5,-14 -8.4,-11Z', paler(skin, 0.2)) +
    piece(shape('M-9.2,-15.6Q0,-18.4 9.2,-15.6V-12.6Q0,-15.2 -9.2,-12.6Z', '#7d4533')) +
    piece(circle(-3.9, -16, 3.2, STEEL), circle(-3.9, -16, 2, '#4a5b8a'), circle(-4.6, -16.7, 0.6, '#fff')) +
    piece(circle(3.9, -16, 3.2, '#a3acc6'), circle(3.9, -16, 2, '#4a5b8a'), circle(3.2, -16.7, 0.6, '#fff')),
  Mortar: (skin, hair) =>
    personFace(skin, 'broad') +
    sides(hair) +
    shape('M-6,-1.4Q0,-4.6 6,-1.4Q5.4,4.4 0,4.6Q-5.4,4.4 -6,-1.4Z', hair) +
    piece(
      lit('M-10,-11.4Q-9.6,-20.6 0,-21Q9.6,-20.6 10,-11.4Q0,-14.4 -10,-11.4Z', '#ffb02e', [-6, -16], 0.14, '#d9791a'),
      line('M-5.8,-19L-6.6,-13M5.8,-19L6.6,-13', '#c96a14', 0.9),
    ) +
    piece(shape('M-12,-10.6Q0,-15 12,-10.6L11,-8.8Q0,-13 -11,-8.8Z', '#8a4f1c')) +
    piece(circle(0, -16.4, 3.6, STEEL), circle(0, -16.4, 2.4, '#fff6a8')),
  Rocket: skin =>
    group(
      'translate(0,-2.4)',
      personFace(skin, 'broad', false) +
        piece(shape('M-2,-20Q-3,-26 -11,-27L-8,-18Z', '#ff8a2e')) +
        piece(
          lit(
            'M-10.4,-8Q-11,-21.6 0,-22Q11,-21.6 10.4,-8L9.4,1Q6,4 3.6,2.4L6.8,-3V-12Q0,-14.4 -6.8,-12V-3L-3.6,2.4Q-6,4 -9.4,1Z',
            '#f4f6fc',
            [-6, -16],
            0.07,
            '#b8c2da',
          ),
          shape('M-2,-21.8H2L1.8,-13.2H-1.8Z', '#ff8a2e'),
          circle(-8.6, -6, 1.7, '#ff8a2e') + circle(8.6, -6, 1.7, '#d96a1a'),
        ) +
        piece(
          shape('M-9.4,-14.4Q0,-21 9.4,-14.4L8.8,-11.8Q0,-15 -8.8,-11.8Z', '#5b4a96'),
          line('M-6,-15.2Q-3,-16.8 0,-16.9', '#b8a8f0', 0.9),
        ),
    ),
  Alchemist: (skin, hair) =>
    personFace(skin, 'slim') +
    shape('M-6.6,-3.6L-4,-4L-4.6,-1.6L-6,-1.8Z', '#7a6a8a') +
    piece(shape('M-9,-8Q-9.6,-17.4 0,-18Q9.6,-17.4 9,-8L6.6,-13L3.6,-11.4L.6,-14L-3,-11.4L-6,-13.4Z', hair)) +
    ABOVE_FACE +
    line('M-9,-9.6H-7.6M9,-9.6H7.6M-.6,-9.4H.6', '#7d4533', 1.8) +
    line(
      'M-7.6,-9.4a3.6,3.6 0 1 0 7.2,0a3.6,3.6 0 1 0 -7.2,0M.4,-9.4a3.6,3.6 0 1 0 7.2,0a3.6,3.6 0 1 0 -7.2,0',
      '#c98a1a',
      1.2,
    ),
  Builder: (skin, hair) =>
    scaled(
      0.94,
      personFace(skin, 'broad') +
        sides(hair) +
        piece(
          lit('M-10.4,-11L-7,-15L-1,-23.6L7.4,-15.4L10.4,-11Q0,-14 -10.4,-11Z', '#fff3da', [-3, -17], 0.12, '#d9c79c'),
          line('M-1,-23L1.6,-13M-5.4,-15.4H-1.6M-5.4,-13.8H-2', '#a8946a', 0.7),
        ) +
        piece(
          group(
            'translate(9.4,-10) rotate(-24)',
            box(-4, -0.9, 9, 1.8, 0.3, GOLD) + shape('M-4,-.9L-6.4,0L-4,.9Z', INK),
          ),
        ),
    ),

  // ---------- the vampire and several summoners
  Vampire: (skin, hair) =>
    piece(
      shape('M-7,-8L-13.4,-13.6Q-13,-6 -7.4,-4Z', skin) + shape('M7,-8L13.4,-13.6Q13,-6 7.4,-4Z', warmer(skin, 0.16)),
    ) +
    personFace(skin, 'slim', false) +
    piece(
      lit(
        'M-8.8,-6L-9.8,-13Q-11.4,-20 -5,-21.6Q0,-25.6 7,-24Q11,-23.4 13.6,-27Q15,-18.6 9.8,-13L8.8,-6Q8.6,-12 5.4,-14.4L-1.4,-12.6L-5,-14.8Q-8.6,-12 -8.8,-6Z',
        '#3a2c58',
        [-3, -18],
        0.06,
        hair,
      ),
      shape('M-4.6,-21Q-3,-16 3,-14L.6,-13.2Q-5.6,-15 -7,-20Z', '#e8e4f8'),
    ) +
    shape('M-1.6,1.4L0,5.4L1.6,1.4Z', hair),
  Ottilie: (skin, hair) =>
    piece(
      lit(
        'M0,-16Q-3,-25 -10,-23.4Q-16,-20 -13,-11Q-15,-4 -11,0L-13.4,5L-6,4L-5,-6H5L6,4L13.4,5L11,0Q15,-4 13,-11Q16,-20 10,-23.4Q3,-25 0,-16Z',
        '#3a2c58',
        [-6, -13],
        0.07,
        hair,
      ),
    ) +
    personFace(skin, 'slim') +
    circle(5.4, -3.2, 0.5, INK) +
    piece(
      shape('M-9,-6Q-10.4,-17 0,-18Q10.4,-17 9,-6Q8,-12 0,-15.4Q-8,-12 -9,-6Z', '#3a2c58'),
      shape('M-9,-6Q-10.4,-14 -4,-17.2Q-8,-13 -7.6,-9.6Z', '#d9405c'),
    ),
  Grumbold: (skin, hair) =>
    personFace(skin, 'broad') +
    piece(
      lit(
        'M-9,-10Q-11.4,-18 -4,-20Q-3,-27 5,-27.6Q12.6,-26.6 11,-20.6Q9,-17.6 6,-19.4Q8.6,-21.6 6,-23Q3,-22.6 4,-19Q10.4,-17 9,-10Q0,-14.4 -9,-10Z',
        hair,
        [-4, -17],
        0.08,
      ),
      line(
        'M-6.4,-12.8Q-7.4,-17 -1.4,-20Q-.6,-25 5,-25.4M-2,-13.6Q-2.6,-17 1.4,-19M4.4,-13.2Q5,-16 2.8,-18',
        darker(hair, 0.22),
        0.9,
      ),
    ) +
    piece(
      shape(
        'M-13,-16Q-9,-13.4 0,-12.4Q9,-13.4 13,-16Q12.4,-7.4 6,-6.2Q2,-6.4 0,-8.6Q-2,-6.4 -6,-6.2Q-12.4,-7.4 -13,-16Z',
        '#533566',
      ),
    ) +
    shape('M-2,.8L0,6L2,.8Q0,1.8 -2,.8Z', hair),
  Granny: (skin, hair) =>
    scaled(
      0.92,
      piece(
        group(
          'translate(0,-21.4)',
          line('M-11,-6L9,5M11,-6L-9,5', '#e8b86a', 1.3) +
            circle(-11, -6, 1.5, '#f2545b') +
            circle(11, -6, 1.5, '#f2545b'),
        ),
      ) +
        piece(
          circle(0, -22, 5.4, '#3fa7f5'),
          line(
            'M-4.4,-24Q0,-21 4.6,-23.4M-5,-21Q0,-18.4 5,-20.6M-2.6,-26.4Q-4,-21 -1,-17M1.6,-27Q4,-22 2.4,-17.6',
            '#1f76c4',
            0.8,
          ),
        ) +
        piece(
          [[-9.6, -13], [-10.8, -8], [-9.4, -3.4], [9.6, -13], [10.8, -8], [9.4, -3.4]]
            .map(([x, y]) => circle(x, y, 3.7, x < 0 ? hair : darker(hair, 0.16)))
            .join(''),
        ) +
        personFace(skin, 'soft', false) +
        line('M-4.4,-4.2Q-5.4,-3.2 -4.9,-1.9M4.4,-4.2Q5.4,-3.2 4.9,-1.9', warmer(skin, 0.4), 0.5) +
        piece(
          [[-6.6, -15.4], [6.8, -15.4], [-2.4, -17], [2.8, -17]]
            .map(([x, y]) => circle(x, y, 3.5, x < 5 ? hair : darker(hair, 0.14)))
            .join(''),
        ) +
        ABOVE_FACE +
        line(
          'M-8.6,-12L-7.4,-8.4Q-4.4,-5 -1.4,-8.4L-1,-10.6ZM8.6,-12L7.4,-8.4Q4.4,-5 1.4,-8.4L1,-10.6ZM-1,-10H1',
          '#c2407a',
          1,
        ),
    ),
  Professor: skin =>
    piece(
      shape(
        'M-7,-13L-13,-17L-12,-12.6L-16,-11L-12.4,-8.4L-14.4,-4.6L-7.6,-4ZM7,-13L13,-17L12,-12.6L16,-11L12.4,-8.4L14.4,-4.6L7.6,-4Z',
        '#e8ecf5',
      ),
    ) +
    lit(
      'M-7.8,-10Q-8.4,-5 -6,-1.6Q-3.2,1.9 0,1.9Q3.2,1.9 6,-1.6Q8.4,-5 7.8,-10Q9.6,-21.6 0,-22Q-9.6,-21.6 -7.8,-10Z',
      skin,
      [-5, -13],
      0.08,
      warmer(skin, 0.2),
    ) +
    line('M-3,-17.6Q0,-18.6 3,-17.6M-2,-15.6Q0,-16.2 2,-15.6', warmer(skin, 0.3), 0.6) +
    piece(shape('M0,-5Q6,-6.4 9,-1.4Q4,-1.4 0,-3.4Q-4,-1.4 -9,-1.4Q-6,-6.4 0,-5Z', '#f4f6fc')) +
    ABOVE_FACE +
    line(
      'M-7.2,-8.8a3.3,3.3 0 1 0 6.6,0a3.3,3.3 0 1 0 -6.6,0M.6,-8.8a3.3,3.3 0 1 0 6.6,0a3.3,3.3 0 1 0 -6.6,0',
      '#c98a1a',
      1.2,
    ),
  Frost: skin =>
    personFace(skin, 'broad', false) +
    ellipse(0, -5.4, 1.7, 1.3, '#f29ab0') +
    piece(
      lit(
        'M-9.6,-11L-7,-5Q-3,-6 0,-4.6Q3,-6 7,-5L9.6,-11L11.4,-1L9,1L8.4,7L5.6,4L4,11L1.4,6.4L0,13L-1.6,6.4L-4,11L-5.6,4L-8.4,7L-9,1L-11.4,-1Z',
        '#e8f4ff',
        [-7, -5],
        0.06,
        '#a8cdf0',
      ),
    ) +
    shape('M-3,-2.6Q0,-3.8 3,-2.6Q2.6,.8 0,1Q-2.6,.8 -3,-2.6Z', '#bcd8f2') +
    piece(lit('M-9,-13Q-10,-21 -4,-24Q0,-25 4,-24Q10,-21 9,-13Z', '#3fa7f5', [-5, -18], 0.12)) +
    piece(
      shape(
        'M-11.4,-12L-13,-17L-9.4,-16L-8,-19.4L-4.8,-16.6L0,-21.6L4.8,-16.6L8,-19.4L9.4,-16L13,-17L11.4,-12Q0,-15 -11.4,-12Z',
        '#e6faff',
      ),
      shape('M0,-21.6L4.8,-16.6L8,-19.4L9.4,-16L13,-17L11.4,-12Q6,-13.4 0,-13.5Z', '#a8dcff'),
    ),
};

/** The drawings by name, without eyes and mouths. */
module.exports = Object.fromEntries(
  Object.entries(HEADS).map(([name, draw]) => [name, draw(SKIN[LOOKS[name].skin], LOOKS[name].hair)]),
);
