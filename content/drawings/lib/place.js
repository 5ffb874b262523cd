// The canvas of a battle's place. A screen is 1280 x 720 as ever; its surroundings are drawn too, for cameras that move
// and screens that are wider or higher. 64 of its pixels are one unit of the world, and y = 512 is the middle of the lane.
const battle = require('./battle.js');

const { output, round, shape, linear, mirrored, svgFile, wide, write, WIDTH } = battle;

const PER_UNIT = 64;
const LANE = 512;
const MIDDLE = 352; // of the canvas, where the scenery's objects stand in their template
Object.assign(wide, { on: true, left: -224, right: 1504, top: MIDDLE - 450, bottom: MIDDLE + 450 });

const pictures = {};

const add = (name, drawing, left, top, width, height, detail) => {
  write(`${name}.svg`, svgFile(drawing, { left, top, width, height }));
  pictures[name] = { icon: `${name}.svg`, size: Math.round(height * detail), units: height / PER_UNIT };
};

/** A part of the scenery as wide as the canvas. detail: its pixels for each one of the canvas. */
const picture = (name, drawing, detail = 1.17) =>
  add(name, drawing, wide.left, wide.top, wide.right - wide.left, wide.bottom - wide.top, detail);

/** Something that moves by itself, with its joint at x, y. width and height reach to both sides of it. */
const piece = (name, x, y, width, height, drawing, detail = 1.5) => {
  add(name, drawing, x - width / 2, y - height / 2, width, height, detail);
  pictures[name].at = [round((x - WIDTH / 2) / PER_UNIT), round((MIDDLE - y) / PER_UNIT)];
};

/** Colours of the sky: [height on the canvas, colour]. */
const sky = stops => {
  const [first, last] = [stops[0][0], stops[stops.length - 1][0]];
  const shares = stops.map(([y, colour]) => [round((y - first) / (last - first)), colour]);
  const fill = linear(shares, 0, first, 0, last, true);
  return `<rect x="${wide.left}" y="${wide.top}" width="${wide.right - wide.left}" height="900" fill="${fill}"/>`;
};

/** The edge of the lane towards us: dark ground below a bright line. */
const verge = (ground, edge) =>
  mirrored(shape('M0,588Q180,566 330,572T640,578T960,572T1280,588V810H0Z', ground)) +
  mirrored(shape('M0,584Q180,560 330,567T640,573T960,567T1280,584V591Q1100,574 960,575T640,581T330,575T0,591Z', edge));

/** Draws a place into a folder, with the list that tells the game's picture packer about it. */
const drawPlace = (name, folder) => {
  output.folder = folder;
  require(`../places/${name}.js`);
  const list = { folder: `Sprites/Places/${name}/`, trimmed: true, pictures: {} };
  for (const [key, { at, ...one }] of Object.entries(pictures)) {
    if (at) console.log(`  ${key} at ${at}`);
    list.pictures[key] = one;
  }
  write(`${name}.json`, JSON.stringify(list, null, 2));
};

module.exports = { ...battle, LANE, PER_UNIT, picture, piece, sky, verge, drawPlace };
