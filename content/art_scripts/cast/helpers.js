// Bodies that don't belong to any card: the builder of walls and portals, and the placeholder for missing bodies.
const { box, circle, group, line, part, shape, twoLegs, weapons } = require('../lib/bodies.js');
const people = require('./heads/people.js');

const cast = {};

cast.Builder = {
  id: 'Builder',
  name: 'Builder',
  tree: twoLegs({
    torsoHeight: 9,
    legLength: 7,
    head: people.Builder,
    coat: ['#8a5a3a', '#64402c'],
    front: box(-4.2, -8.8, 2, 9, 0, '#ffc53d') + box(2.2, -8.8, 2, 9, 0, '#ffc53d') + circle(0, -3, 1, '#ffc53d'),
    sleeve: '#fff3da',
    forearm: '#fff3da',
    trousers: '#3f66b0',
    extraParts: [
      part(
        'Planks',
        { x: -5, y: -8, turn: -14, order: 3 },
        box(-5, -15, 3.4, 25, 0.6, '#d99a5b') +
          box(-1.2, -18, 3.4, 28, 0.6, '#b5713a') +
          line('M-3.4,-10V4M.5,-12V4', '#8a5230', 0.5),
      ),
    ],
    frontArm: [-60, -60],
    holds: { art: group('scale(1.25)', weapons.hammer()), pointing: 20 },
    backArm: [30, -50],
  }),
};

cast.Placeholder = {
  id: 'Placeholder',
  name: 'A box with legs, for bodies that are missing',
  tree: twoLegs({
    torsoHeight: 22,
    legLength: 7,
    body:
      box(-10.5, -22, 21, 22.6, 1, '#d99a5b') +
      box(4, -22, 6.5, 22.6, 1, '#b97a41') +
      shape('M-10.5,-22L-14,-17.4H-8ZM10.5,-22L14.4,-18H8Z', '#e9b57c') +
      line('M-3.6,-14.6Q-3.6,-18 0,-18Q3.8,-18 3.8,-14.8Q3.8,-12.4 1.4,-11.2Q0,-10.4 0,-8.4', '#fff3da', 2.6) +
      circle(0, -4.6, 1.6, '#fff3da'),
    shoulders: 10,
    waist: 9,
    coat: ['#d99a5b', '#b97a41'],
    head: '',
    trousers: '#857f99',
  }),
};

module.exports = cast;
