// Portraits of characters for whom there is no suitable emoji: the upper half of their body.
const paint = require('./lib/paint.js');
const { lightFilter } = require('./lib/battle.js');
const { group, line, flattenParts } = require('./lib/bodies.js');
const cast = require('./cast/index.js');
const { writePictures, writeSvg } = require('./lib/content.js');

const SIZE = 216;

const SMITH =
  paint.shape('M-16.5,9Q-17,-7 -6,-8.6H6Q17,-7 16.5,9Z', '#e8edf6') +
  paint.shape('M10,9Q13,-4 9,-8.2Q17,-6 16.5,9Z', '#bcc6da') +
  paint.shape('M-8.4,9V-3L-6.4,-8.4L-3.6,-8.6V-1H3.6V-8.6L6.4,-8.4L8.4,-3V9Z', '#8a5030') +
  paint.shape('M3.6,-1V-8.6L6.4,-8.4L8.4,-3V9H4.4Z', '#6d3f26') +
  line('M12.6,9V-3', '#8c9ab4', 3.2) +
  paint.shape('M8.2,-9Q8,-2.4 12.6,-2.4Q17.2,-2.4 17,-9L14.4,-8.4V-5.6H10.8V-8.4Z', '#ffae2e') +
  paint.box(9.8, 2.4, 7.4, 6.6, 2.4, '#7d4533');

const coat = ([bright, dark], middle) =>
  paint.shape('M-16.5,9Q-17,-7 -6,-8.6H6Q17,-7 16.5,9Z', bright) +
  paint.shape('M9,9Q12,-4 8,-8.3Q17,-6 16.5,9Z', dark) +
  paint.shape('M-5,-8.6H5L2.4,9H-2.4Z', middle);

// For each portrait: the visible parts of the body, their scale, and the point of the body at the centre of the lower
// edge.
const FACES = {
  Alchemist1: {
    who: 'Alchemist',
    parts: /^(Head|Hair)/,
    scale: 4.4,
    y: -2,
    shoulders: coat(['#f4f6fc', '#cdd4e6'], '#62c83c'),
  },
  Blacksmith1: { who: 'Blacksmith', parts: /^Head/, scale: 5.5, x: -0.6, y: -3, shoulders: SMITH },
  Captain1: {
    who: 'Captain',
    parts: /^(Head|Hat)/,
    scale: 4.2,
    y: -2,
    shoulders: coat(['#c2293f', '#8d1f3a'], '#fff3da'),
  },
  Drake1: { who: 'Drake', parts: /^(Head|Torso)/, scale: 5, x: 4, y: -8, faces: -1 },
  Egg1: { who: 'Egg', parts: /^(Head|Torso|Shard)/, scale: 5.2, y: -4, faces: -1 },
  Barnacle: {
    who: 'Barnacle',
    parts: /^(Head|Hat)/,
    scale: 4.5,
    y: -4,
    shoulders: coat(['#2b7fd0', '#1a5a9e'], '#fff3da'),
  },
  Lotte: { who: 'Lotte', parts: /^(Neck|Face|Hat)/, scale: 5.7, x: 23, y: -38.6, faces: -1 },
  Ottilie: {
    who: 'Ottilie',
    parts: /^(Head|Tiara|Collar)/,
    scale: 4.4,
    y: -4.4,
    shoulders: coat(['#b31f45', '#85123a'], '#ffd97a'),
  },
  Professor: {
    who: 'Professor',
    parts: /^Head/,
    scale: 5.1,
    y: -3.4,
    shoulders: coat(['#f4f6fc', '#c9d1e4'], '#a06be0'),
  },
  Rumble: { who: 'Rumble', parts: /^(?!Leg|Tail|Weapon|Arm)/, scale: 4, x: 4, y: -8, faces: -1 },
  Snap: { who: 'Snap', parts: /^(Head|Bow|Torso)/, scale: 4.4, x: 4, y: -8, faces: -1 },
};

const faceOf = ({ who: name, parts, scale, x = 0, y, faces = 1, shoulders = '' }) => {
  const visible = flattenParts(cast[name].tree).filter(part => parts.test(part.name));
  const drawing =
    group(`translate(${x},${y - 9})`, shoulders) +
    visible.map(({ matrix, art }) => group(`matrix(${matrix})`, art)).join('');
  const light = lightFilter({
    dx: -2.4,
    dy: -2.4,
    rim: '#fff6c8',
    rimOpacity: 0.8,
    shade: '#2b1560',
    shadeOpacity: 0.3,
    inkWidth: 3.1,
  });
  const bust = group(
    `translate(${SIZE / 2},${SIZE - 6}) scale(${faces * scale},${scale}) translate(${-x},${-y})`, drawing,
  );
  return `<g filter="url(#${light})"><g clip-path="url(#${paint.clip(paint.box(0, 0, SIZE, SIZE - 6, 0, '#fff'))})">${bust}</g></g>`;
};

const draw = (list, asIcon) => {
  const pictures = {};
  for (const name of list) {
    paint.start();
    writeSvg(`face_${name}`, faceOf(FACES[name]), { left: 0, top: 0, width: SIZE, height: SIZE });
    pictures[name] = `face_${name}.svg`;
  }
  return { as: asIcon, size: SIZE, pictures };
};
writePictures(
  'cards',
  draw(
    ['Alchemist1', 'Blacksmith1', 'Captain1', 'Drake1', 'Egg1'],
    [
      'Sprites/CardPortraits/img_*_1',
      'Sprites/CardPortraits/img_*_1_square',
      'Sprites/Profiles/*',
      'Sprites/UnitSkills/img_*',
    ],
  ),
);
writePictures(
  'summoners',
  draw(
    ['Barnacle', 'Lotte', 'Ottilie', 'Professor', 'Rumble', 'Snap'],
    ['Sprites/Profiles/*', 'Sprites/CustomisationIcons/*'],
  ),
);
