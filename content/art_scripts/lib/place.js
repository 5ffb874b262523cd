// The canvas of a battlefield. The screen is 1280 x 720, but the canvas is larger, because the camera moves and some
// screens are wider or taller. 64 pixels are one unit of the world, and y = 512 is the centre of the lane.
const battle = require('./battle.js');

const {
  scaleCount, randomX, preserveSeed, between, ellipse, hills, mix, output, round, shape, linear, mirrored, svgFile,
  canvas, write, WIDTH,
} = battle;

const PER_UNIT = 64;
const MIDDLE = 352; // the y of the canvas's centre, which is the origin of the scenery in the template
Object.assign(canvas, { isWide: true, left: -224, right: 1504, top: MIDDLE - 450, bottom: MIDDLE + 450 });

const pictures = {};

const add = (name, drawing, left, top, width, height, detail) => {
  write(`${name}.svg`, svgFile(drawing, { left, top, width, height }));
  pictures[name] = { icon: `${name}.svg`, size: Math.round(height * detail), units: height / PER_UNIT };
};

/** A part of the scenery that is as wide as the canvas. detail: image pixels per pixel of the canvas. */
const addLayer = (name, drawing, detail = 1.17) =>
  add(name, drawing, canvas.left, canvas.top, canvas.right - canvas.left, canvas.bottom - canvas.top, detail);

/** A part that moves separately, with its joint at x, y, which is also the centre of its width and height. */
const addPart = (name, x, y, width, height, drawing, detail = 1.5) => {
  add(name, drawing, x - width / 2, y - height / 2, width, height, detail);
  pictures[name].at = [round((x - WIDTH / 2) / PER_UNIT), round((MIDDLE - y) / PER_UNIT)];
};

/** The sky, as a gradient through these colours: [[y on the canvas, colour], ...]. */
const sky = stops => {
  const [first, last] = [stops[0][0], stops[stops.length - 1][0]];
  const shares = stops.map(([y, colour]) => [round((y - first) / (last - first)), colour]);
  const fill = linear(shares, 0, first, 0, last, true);
  return `<rect x="${canvas.left}" y="${canvas.top}" width="${canvas.right - canvas.left}" height="900" fill="${fill}"/>`;
};

/**
 * The near edge of the lane: a bright line, and below it three steps of ground, which are visible where no cards cover
 * them. drawObject(x, y, size, i, [top, bottom]) draws an object on a step, such as a plant. Objects further down are
 * nearer, and therefore larger.
 */
const verge = (ground, edge, drawObject) =>
  preserveSeed(() => {
    const steps = [
      { top: [584, 572, 576, 573, 584], thingY: 622, size: 0.8, spacing: 118 },
      { top: [644, 652, 640, 648, 642], thingY: 694, size: 1.15, spacing: 168 },
      { top: [712, 704, 716, 706, 716], thingY: 782, size: 1.6, spacing: 236 },
    ];
    let drawing = mirrored(shape('M0,588Q180,566 330,572T640,578T960,572T1280,588V640H0Z', mix(ground, edge, 0.26)));
    steps.forEach(({ top, thingY, size, spacing }, i) => {
      const line = dy => top.map((y, n) => [n * 320, y + dy]);
      const light = mix(ground, edge, 0.26 - i * 0.1);
      const dark = mix(ground, '#150c38', 0.14 + i * 0.12);
      if (i) drawing += hills(line(-2 - i), 810, mix(ground, edge, 0.42 - i * 0.06));
      drawing += hills(line(0), 810, linear([[0, light], [1, dark]], 0, top[1], 0, top[1] + 110, true));
      for (let n = 0; n < scaleCount(9 - i * 2); n++) {
        const width = between(30, 70) * size;
        const [x, y] = [randomX(), between(thingY - 30 * size, thingY + 20 * size)];
        drawing += ellipse(x, y, width, width * 0.13, n % 2 ? edge : dark, `opacity="${n % 2 ? 0.13 : 0.4}"`);
      }
      for (let x = canvas.left + spacing * between(0, 1), n = i; x < canvas.right; x += spacing * between(0.5, 1.5), n++) {
        const y = round(thingY + between(-18, 14) * size);
        drawing += drawObject(round(x), y, size * between(0.8, 1.2), n, [top[1], steps[i + 1]?.top[1] ?? 810]);
      }
    });
    const bright = 'M0,584Q180,560 330,567T640,573T960,567T1280,584V591Q1100,574 960,575T640,581T330,575T0,591Z';
    return drawing + mirrored(shape(bright, edge));
  });

/** A tuft of grass. */
const tuft = (x, y, size, colour, bright) => {
  const blade = (turn, height, fill) =>
    `<path d="M-3.5,2Q${turn * 0.4},${-height * 0.6} ${turn},${-height}Q${turn * 0.6 + 4},${-height * 0.5} 4,2Z" fill="${fill}"/>`;
  const blades = [[-20, 20, colour], [19, 22, colour], [-10, 31, bright], [11, 28, colour], [1, 38, bright]];
  const drawing = blades.map(parameters => blade(...parameters)).join('');
  return `<g transform="translate(${x},${y}) scale(${round(size)})">${drawing}</g>`;
};

/** Draws a battlefield into a folder, with a list for the packer (programs/pack_pictures). */
const drawPlace = (name, folder) => {
  output.folder = folder;
  require(`../places/${name}.js`);
  const list = { folder: `Sprites/Places/${name}/`, trimmed: true, pictures: {} };
  for (const [key, { at, ...image }] of Object.entries(pictures)) {
    if (at) console.log(`  ${key} at ${at}`);
    list.pictures[key] = image;
  }
  write(`${name}.json`, JSON.stringify(list, null, 2));
};

module.exports = { ...battle, addLayer, addPart, sky, tuft, verge, drawPlace };
