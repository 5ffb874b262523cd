// For the scripts that write content for the game: files, units of length, and the attachment points of bodies.
const fs = require('fs');
const path = require('path');
const sharp = require('sharp');
const { UNIT, strikeOf } = require('../cast/clips.js');
const { figuresOf } = require('../cast/figures.js');
const { drawBody, pointOn } = require('./bodies.js');
const { definitionsOf, withOwnIds } = require('./paint.js');

const SPACES = 'xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink"';
const NOT_BODY = ['Weapon', 'Shield', 'Banner', 'WingFront', 'WingBack', 'Antlers', 'Fuse', 'Tail', 'Bow'];

const shorter = number => Math.round(number * 1000) / 1000 || 0;
const toWorld = (x, y) => [shorter(x * UNIT), shorter(-y * UNIT)];
const round = number => Math.round(number * 100) / 100;

/** Formats JSON. Puts everything on one line that fits there. */
const toJson = (value, comment = '') => {
  const inOneLine = item => {
    if (Array.isArray(item)) return `[${item.map(inOneLine).join(', ')}]`;
    if (typeof item !== 'object' || !item) return JSON.stringify(item);
    return `{${Object.entries(item)
      .map(([key, one]) => `${JSON.stringify(key)}: ${inOneLine(one)}`)
      .join(', ')}}`;
  };
  const text = (item, indent) => {
    const line = inOneLine(item);
    if (typeof item !== 'object' || !item || indent.length + line.length < 118) return line;
    const deeper = indent + '  ';
    const rows = Array.isArray(item)
      ? item.map(one => deeper + text(one, deeper))
      : Object.entries(item).map(([key, one]) => `${deeper}${JSON.stringify(key)}: ${text(one, deeper)}`);
    const [open, close] = Array.isArray(item) ? '[]' : '{}';
    return `${open}\n${rows.join(',\n')}\n${indent}${close}`;
  };
  return `${comment ? `// ${comment}\n` : ''}${text(value, '')}\n`;
};

// The output folder: `node cast.js OUT`. OUT/content becomes part of the game's content, and OUT/pictures is packed.
const [, script, out] = process.argv;
if (!out) {
  console.error(`usage: node ${path.basename(script)} OUT`);
  process.exit(2);
}

const writeFile = (file, text) => {
  fs.mkdirSync(path.dirname(file), { recursive: true });
  fs.writeFileSync(file, text);
};

/** Writes a template or another file of the game, such as "Prefabs/Battle/Units/Visuals/Wolf1". */
const writeContent = (name, value, comment) => writeFile(path.join(out, 'content', `${name}.json`), toJson(value, comment));

/** Writes a list of images, as described in content/pictures/README.md. */
const writePictures = (name, list) => writeFile(path.join(out, 'pictures', `${name}.json`), JSON.stringify(list));

/** Writes an image as an SVG file. box: the visible part of the drawing. */
const writeSvg = (name, drawing, { left, top, width, height }) => {
  const view = `viewBox="${round(left)} ${round(top)} ${round(width)} ${round(height)}"`;
  const svg = `<svg ${SPACES} ${view}>${definitionsOf(drawing)}${drawing}</svg>\n`;
  writeFile(path.join(out, 'pictures', `${name}.svg`), withOwnIds(svg));
};

/** The visible bounds of a drawing: {left, top, width, height}, or null if it is empty. */
const boundsOf = async drawing => {
  const reach = 80;
  const fine = 4;
  const view = `width="${2 * reach * fine}" height="${2 * reach * fine}" viewBox="${-reach} ${-reach} ${2 * reach} ${2 * reach}"`;
  const image = sharp(Buffer.from(`<svg ${SPACES} ${view}>${definitionsOf(drawing)}${drawing}</svg>`));
  const { data, info } = await image.ensureAlpha().raw().toBuffer({ resolveWithObject: true });
  let [left, top, right, bottom] = [Infinity, Infinity, -1, -1];
  for (let y = 0; y < info.height; y++) {
    for (let x = 0; x < info.width; x++) {
      if (data[(y * info.width + x) * 4 + 3] <= 8) continue;
      left = Math.min(left, x);
      right = Math.max(right, x);
      top = Math.min(top, y);
      bottom = y;
    }
  }
  if (right < 0) return null;
  const edge = 0.25;
  return {
    left: left / fine - reach - edge,
    top: top / fine - reach - edge,
    width: (right + 1 - left) / fine + 2 * edge,
    height: (bottom + 1 - top) / fine + 2 * edge,
  };
};
const find = (node, test) => (test(node) ? node : node.children.map(child => find(child, test)).find(Boolean));

/** The attachment points of a body, for effects, health bars and projectiles, in units of the world. */
const pointsOf = async (id, one, isSummoner) => {
  const fly = one.fly || 0;
  const hidden = Object.fromEntries(NOT_BODY.map(name => [name, { hide: true }]));
  const whole = await boundsOf(drawBody(one.tree));
  const body = (await boundsOf(drawBody(one.tree, hidden))) || whole;
  const middle = box => [box.left + box.width / 2, box.top + box.height / 2 - fly];
  const [x, y] = middle(body);
  const at = (x, y) => ({ at: toWorld(x, y) });

  // The attachment point of attacks is where the weapon, the hand or the mouth is when an attack hits.
  const has = name => Boolean(find(one.tree, node => node.name === name));
  const figure = figuresOf(one.tree).figures[0];
  const strike = strikeOf(id, figure);
  const tip =
    pointOn(one.tree, 'ArmFrontHand', 0, 0, strike) || (has('Neck') && pointOn(one.tree, 'Head', 18, -2, strike));
  const front = body.left + body.width;
  const reach = body.height * 0.2; // keeps the point near the centre of the body, even if the attack ends at the ground
  const height = tip && Math.min(y + reach, Math.max(y - reach, tip[1] - fly));
  const attack = tip ? [Math.max(tip[0], front * 0.7), height] : [front, y];
  const staff = pointOn(one.tree, 'Weapon', 0, -20) || pointOn(one.tree, 'Head', 0, -14) || [x, y - body.height / 2];
  // Below the face of a body with a long neck.
  const head = pointOn(one.tree, 'Head', 8, -8) || pointOn(one.tree, 'Face', 16, 13) || [x, y];
  const reared = pointOn(one.tree, 'Head', 8, -8, strikeOf(id, figure, true)) || head; // the health bar stays above it

  return {
    size: [shorter(body.width * UNIT), shorter(body.height * UNIT)],
    points: {
      pivot: {},
      center: at(x, y),
      attack: at(...attack),
      attackEnd: at(attack[0] + 17, attack[1]),
      impact: at(x + body.width * 0.2, y),
      bar: at(x, y - body.height / 2 - 6 - Math.max(head[1] - reared[1], 0)),
      uiPivot: {},
      uiCenter: at(...middle(whole)),
      ability: at(staff[0], staff[1] - fly),
      ...(isSummoner && { speech: at(head[0] + 4, head[1] - fly) }),
    },
  };
};

module.exports = { boundsOf, pointsOf, shorter, toWorld, writeContent, writePictures, writeSvg };
