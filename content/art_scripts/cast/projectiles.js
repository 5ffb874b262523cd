// Projectiles. Each points to the right, with its centre at 0, 0.
//
//   art          the drawing
//   spin         degrees per second
//   trail        [colour, width]
//   trajectory   'Balistic' (the default) or 'Straight'
//   weapon       the weapon type, which selects the additional effect of strong hits (Effects/SfxVisualList.json)
const { INK } = require('../lib/paint.js');
const { box, circle, ellipse, group, icon, line, shape, weapons } = require('../lib/bodies.js');

const upright = drawing => group('rotate(90)', drawing);
const picture = (name, size, options) => icon(name, 0, 0, size, options);
const orb = (colour, dark, shine) =>
  circle(0, 0, 4.4, dark) + circle(-0.5, -0.5, 3.6, colour) + ellipse(-1.5, -1.7, 1.5, 1.1, shine);

const WIND = ['#ffffff', 0.12];

module.exports = {
  // bows and guns
  Arrow: {
    art:
      box(-9, -0.6, 16, 1.2, 0.4, '#b0724a') +
      shape('M6,-2L11,0L6,2L7,0Z', '#e8ecf5') +
      shape('M-10.5,-2.2L-6.5,-.6H-5.5V.6H-6.5L-10.5,2.2L-9,0Z', '#f2545b'),
    trail: WIND,
  },
  Bolt: {
    art:
      box(-6, -0.8, 11, 1.6, 0.4, '#7d4533') +
      shape('M4,-2.2L9.5,0L4,2.2Z', '#c7cddd') +
      shape('M-8,-2.4L-4.5,-.8V.8L-8,2.4Z', '#62c83c'),
    trail: ['#ffffff', 0.16],
    trajectory: 'Straight',
  },
  Cannonball: {
    art: circle(0, 0, 4.6, '#4a4463') + ellipse(-1.4, -1.7, 1.5, 1.1, '#a9a4c4'),
    trail: ['#b9b4c7', 0.3],
    weapon: 'Explosion',
  },
  Bomb: { art: picture('bomb', 15), spin: 300, trail: ['#ffc53d', 0.14] },
  Rocket: { art: group('rotate(45)', picture('rocket', 17)), trail: ['#ff9f1c', 0.3], trajectory: 'Straight' },

  // thrown objects
  Flask: { art: group('scale(1.1) translate(0,3.4)', weapons.flask()), spin: -540 },
  Slipper: { art: picture('thong-sandal', 13), spin: -720, trail: WIND },
  Coconut: { art: picture('coconut', 11), spin: -500, trail: WIND },
  Yarn: { art: picture('yarn', 11), spin: -500, trail: ['#f2545b', 0.07] },
  Rock: { art: picture('rock', 13), spin: -300, trail: WIND },
  Gear: { art: picture('gear', 13), spin: -600, trail: WIND },
  Axe: { art: group('scale(.9) translate(0,6)', weapons.axe()), spin: -800, trail: WIND },
  Bone: { art: group('scale(.95) translate(0,4.5)', weapons.bone()), spin: -800, trail: WIND },
  Knife: { art: upright(group('scale(.8) translate(0,7)', weapons.sword())), trail: WIND, trajectory: 'Straight' },
  Pie: { art: picture('pie', 13), spin: -160, trail: WIND },
  Bee: { art: picture('honeybee', 12, { flip: -1 }), trail: ['#ffc53d', 0.06] },

  // elements and magic
  Fireball: {
    art:
      shape('M6,0Q6,5 0,5Q-5,5 -12,1.5L-7.5,1L-13,-2L-7,-2.2Q-3,-5 0,-5Q6,-5 6,0Z', '#f2545b') +
      shape('M5,0Q5,3.8 .5,3.8Q-3,3.6 -8,.6Q-3,-3.8 .5,-3.8Q5,-3.8 5,0Z', '#ffae2e') +
      ellipse(1.6, 0, 2.4, 2.1, '#fff6c8'),
    trail: ['#ff6a1f', 0.34],
  },
  Icicle: {
    art: shape('M10,0L-4,-3L-8,-1.4L-6.4,0L-8,1.6L-4,3Z', '#9fe4ff') + shape('M10,0L-4,-3L-8,-1.4L-6.4,0Z', '#e4f9ff'),
    trail: ['#d4f4ff', 0.2],
    trajectory: 'Straight',
  },
  Spark: { art: orb('#4fe3ff', '#1f9fd8', '#ffffff'), trail: ['#4fe3ff', 0.26] },
  Thunder: { art: picture('high-voltage', 13, { turn: -60 }), trail: ['#ffd84a', 0.2], trajectory: 'Straight' },
  Shadow: { art: orb('#a95cf7', '#5a2ba8', '#f0dcff'), trail: ['#7a2bd0', 0.3] },
  Slime: { art: orb('#8fe035', '#3f8f2c', '#f0ffc8'), trail: ['#8fe035', 0.2] },
  Ink: { art: orb('#5a4a8a', INK, '#b9a9f0'), trail: ['#43366e', 0.26] },
  Leaf: {
    art: shape('M8,0Q2,-6 -6,-3L-9,0L-6,3Q2,6 8,0Z', '#62c83c') + line('M-9,0H5', '#2f8a2a', 1),
    spin: -260,
    trail: ['#b8f58a', 0.2],
  },
  Heart: { art: picture('red-heart', 11), trail: ['#ff8aa8', 0.18] },
  Star: { art: picture('star', 12), spin: -400, trail: ['#ffe28c', 0.24] },
  Note: { art: picture('musical-note', 12), trail: ['#b45cff', 0.1] },
};
