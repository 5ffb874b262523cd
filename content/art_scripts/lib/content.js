// Functions for scripts that write the game's content: files, unit conversion, and the attachment points of bodies.
const fs = require('fs');
const path = require('path');
const { UNIT, attackPose } = require('../cast/clips.js');
const { findFigures } = require('../cast/figures.js');
const { drawBody, pointOn } = require('./bodies.js');
const { trimmedBounds, visibleBounds } = require('./images.js');
const { round, round3, definitionsOf, start, svgFile, withOwnIds } = require('./paint.js');

const SPACES = 'xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink"';
const NOT_BODY = ['Weapon', 'Shield', 'Banner', 'WingFront', 'WingBack', 'Antlers', 'Fuse', 'Tail', 'Bow'];

const toWorld = (x, y) => [round3(x * UNIT), round3(-y * UNIT)];

/** Formats a value as JSON. Puts each array and object on a single line if it fits. */
const toJson = (value, comment = '') => {
  const text = (item, indent) => {
    if (typeof item !== 'object' || !item) return JSON.stringify(item);
    const childIndent = indent + '  ';
    const rows = Array.isArray(item)
      ? item.map(child => text(child, childIndent))
      : Object.entries(item).map(([key, child]) => `${JSON.stringify(key)}: ${text(child, childIndent)}`);
    const [open, close] = Array.isArray(item) ? '[]' : '{}';
    const line = open + rows.join(', ') + close;
    if (indent.length + line.length < 118) return line;
    return `${open}\n${childIndent}${rows.join(`,\n${childIndent}`)}\n${indent}${close}`;
  };
  return `${comment ? `// ${comment}\n` : ''}${text(value, '')}\n`;
};

// The output folder, as in `node cast.js OUT`. OUT/content becomes part of the game's content, and
// programs/pack_pictures packs the images in OUT/pictures.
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
const writeContent = (name, value, comment) =>
  writeFile(path.join(out, 'content', `${name}.json`), toJson(value, comment));

/** Writes a list of images, as described in content/pictures/README.md. */
const writePictures = (name, list) => writeFile(path.join(out, 'pictures', `${name}.json`), JSON.stringify(list));

/**
 * Draws images and writes them with their list. drawings: {name: {draw, size: height in pixels, area: the visible part
 * of the drawing, ink}}; others: images in the same list that don't have to be drawn.
 */
const writeDrawings = (listName, folder, drawings, others = {}) => {
  const pictures = {};
  for (const [name, { draw, size, area, ink }] of Object.entries(drawings)) {
    start();
    writeFile(path.join(out, 'pictures', `${name}.svg`), svgFile(draw(), area));
    pictures[name] = { icon: `${name}.svg`, size, ...(ink && { ink }) };
  }
  writePictures(listName, { folder, pictures: { ...pictures, ...others } });
};

/** Writes an area of a drawing as an SVG file. */
const writeSvg = (name, drawing, { left, top, width, height }) => {
  const view = `viewBox="${round(left)} ${round(top)} ${round(width)} ${round(height)}"`;
  const svg = `<svg ${SPACES} ${view}>${definitionsOf(drawing)}${drawing}</svg>\n`;
  writeFile(path.join(out, 'pictures', `${name}.svg`), withOwnIds(svg));
};

/** The visible bounds of a drawing: {left, top, width, height}, or null if it is empty. */
const boundsOf = async drawing => {
  const extent = 80;
  const fine = 4;
  const [size, side] = [2 * extent * fine, 2 * extent];
  const view = `width="${size}" height="${size}" viewBox="${-extent} ${-extent} ${side} ${side}"`;
  const svg = `<svg ${SPACES} ${view}>${definitionsOf(drawing)}${drawing}</svg>`;
  const bounds = await visibleBounds(withOwnIds(svg));
  if (!bounds) return null;
  const edge = 0.25;
  return {
    left: bounds.left / fine - extent - edge,
    top: bounds.top / fine - extent - edge,
    width: bounds.width / fine + 2 * edge,
    height: bounds.height / fine + 2 * edge,
  };
};

/** The part of an area that a drawing fills. Both areas are {left, top, width, height}. */
const filledArea = async (drawing, area) => {
  const { left, top, width, height } = await trimmedBounds(svgFile(drawing, area));
  return { left: area.left + left - 1, top: area.top + top - 1, width: width + 2, height: height + 2 };
};

const find = (node, test) => (test(node) ? node : node.children.map(child => find(child, test)).find(Boolean));

/** The attachment points of a body, for effects, health bars and projectiles, in units of the world. */
const attachmentPoints = async (id, member, isSummoner) => {
  const fly = member.fly || 0;
  const hidden = Object.fromEntries(NOT_BODY.map(name => [name, { hide: true }]));
  const whole = await boundsOf(drawBody(member.tree));
  const body = (await boundsOf(drawBody(member.tree, hidden))) || whole;
  const middle = box => [box.left + box.width / 2, box.top + box.height / 2 - fly];
  const [x, y] = middle(body);
  const point = (x, y) => ({ at: toWorld(x, y) });

  // The attachment point of attacks is where the hand or the mouth is when an attack hits.
  const has = name => Boolean(find(member.tree, node => node.name === name));
  const figure = findFigures(member.tree).figures[0];
  const strike = attackPose(id, figure);
  const tip =
    pointOn(member.tree, 'ArmFrontHand', 0, 0, strike) || (has('Neck') && pointOn(member.tree, 'Head', 18, -2, strike));
  const front = body.left + body.width;
  const limit = body.height * 0.2; // keeps the point near the centre of the body, even if the attack ends at the ground
  const height = tip && Math.min(y + limit, Math.max(y - limit, tip[1] - fly));
  const attack = tip ? [Math.max(tip[0], front * 0.7), height] : [front, y];
  const staff =
    pointOn(member.tree, 'Weapon', 0, -20) || pointOn(member.tree, 'Head', 0, -14) || [x, y - body.height / 2];
  // Lotte's body has a face on a long neck instead of a head. Use a point below the face.
  const head = pointOn(member.tree, 'Head', 8, -8) || pointOn(member.tree, 'Face', 16, 13) || [x, y];
  // Keeps the health bar above the head, even while an attack raises the head.
  const raisedHead = pointOn(member.tree, 'Head', 8, -8, attackPose(id, figure, true)) || head;

  return {
    size: [round3(body.width * UNIT), round3(body.height * UNIT)],
    points: {
      pivot: {},
      center: point(x, y),
      attack: point(...attack),
      attackEnd: point(attack[0] + 17, attack[1]),
      impact: point(x + body.width * 0.2, y),
      bar: point(x, y - body.height / 2 - 6 - Math.max(head[1] - raisedHead[1], 0)),
      uiPivot: {},
      uiCenter: point(...middle(whole)),
      ability: point(staff[0], staff[1] - fly),
      ...(isSummoner && { speech: point(head[0] + 4, head[1] - fly) }),
    },
  };
};

module.exports = {
  boundsOf, filledArea, attachmentPoints, round3, toWorld, writeContent, writeDrawings, writePictures, writeSvg,
};
