// Draws Wick, the narrator: a template for each of her moods, in which she breathes, blinks and talks.
const fs = require('fs');
const path = require('path');
const { INK, shape, squareArea, start, svgFile } = require('./lib/paint.js');
const { filledArea, writeContent, writePictures } = require('./lib/content.js');
const { MOODS, narratorTree, withInk } = require('./narrator/wick.js');

const round = number => Math.round(number * 10) / 10 || 0;
const folder = path.join(process.argv[2], 'pictures');
fs.mkdirSync(folder, { recursive: true });
const pictures = {};
const widgets = new Map();

/** Draws each part once and returns its image, positioned relative to its joint. */
const widget = async (name, drawing) => {
  if (!widgets.has(drawing)) {
    const { left, top, width, height } = await filledArea(drawing, squareArea(700));
    let uniqueName = name;
    for (let i = 2; pictures[uniqueName]; i++) uniqueName = `${name}_${i}`;
    fs.writeFileSync(path.join(folder, `${uniqueName}.svg`), svgFile(drawing, { left, top, width, height }));
    pictures[uniqueName] = { icon: `${uniqueName}.svg`, size: height };
    widgets.set(drawing, {
      image: `Sprites/Narrator/${uniqueName}`,
      at: [round(left + width / 2), round(-top - height / 2)],
      size: [width, height],
    });
  }
  return widgets.get(drawing);
};

const part = (node, name) => (node.name === name ? node : node.children.map(child => part(child, name)).find(Boolean));

/**
 * A part with its children, from back to front. Eyes and mouth have a second image, for blinking and for the closed
 * mouth.
 */
const template = async (node, mood) => {
  const kind = node.name.startsWith('Arm') ? mood : MOODS[mood][node.name.toLowerCase()];
  const rows = [];
  const add = async (order, name, art, fields) =>
    rows.push([order, { ...(await widget(name, withInk(node.name, art))), ...fields }]);
  if (node.art)
    await add(node.order, typeof kind === 'string' ? `${node.name}_${kind.toLowerCase()}` : node.name, node.art, {
      name: 'Art',
    });
  if (node.name === 'Eyes')
    await add(node.order, 'Eyes_closed', part(narratorTree('proud'), 'Eyes').art, { name: 'Shut', active: false });
  if (node.name === 'Mouth')
    await add(node.order, 'Mouth_smile', part(narratorTree('proud'), 'Mouth').art, { name: 'Shut', active: false });
  for (const child of node.children) rows.push([child.order, await template(child, mood)]);
  rows.sort(([a], [b]) => a - b);
  return {
    name: node.name,
    at: [round(node.x), round(-node.y)],
    size: [0, 0],
    ...(node.turn && { turn: -node.turn }),
    children: rows.map(([, row]) => row),
  };
};

/** Returns a track that shows the second image of a part at these times. */
const swap = (partPath, times) => {
  const track = (normal, changed) => [
    [0, normal],
    ...times.flatMap(([from, to]) => [[from, changed, 'step'], [to, normal, 'step']]),
  ];
  return { [`${partPath}/Art.active`]: track(1, 0), [`${partPath}/Shut.active`]: track(0, 1) };
};

const life = mood => {
  const { eyes, mouth } = MOODS[mood];
  const wave = { cheers: 9, worries: 2 }[mood] || 4;
  return {
    loop: true,
    length: 3.2,
    'Wick/Body.scaleY': [[0, 1], [0.8, 1.02], [1.6, 1], [2.4, 1.02], [3.2, 1]],
    'Wick/Head.turn': [[0, 0], [0.8, 2], [1.6, 0], [2.4, -2], [3.2, 0]],
    'Wick/Head.y': [[0, 0], [0.8, 4], [1.6, 0], [2.4, 4], [3.2, 0]],
    'Wick/ArmFront.turn': [[0, 0], [0.4, wave], [0.8, 0], [1.2, wave], [1.6, 0], [2.4, wave], [3.2, 0]],
    'Wick/ArmBack.turn': [[0, 0], [0.4, -wave], [0.8, 0], [1.2, -wave], [1.6, 0], [2.4, -wave], [3.2, 0]],
    'Wick/Head/Hat/Flame.scaleY': [
      [0, 1],
      [0.2, 1.12],
      [0.45, 0.94],
      [0.7, 1.08],
      [1, 0.96],
      [1.4, 1.1],
      [1.8, 0.95],
      [2.3, 1.1],
      [2.8, 0.95],
      [3.2, 1],
    ],
    'Wick/Head/Hat/Flame.turn': [[0, 0], [0.5, 5], [1.1, -5], [1.8, 4], [2.5, -4], [3.2, 0]],
    ...(!['Glad', 'Closed'].includes(eyes) && swap('Wick/Head/Eyes', [[1.9, 2.02], [2.2, 2.3]])),
    ...(['Talk', 'Grin', 'Laugh'].includes(mouth) &&
      swap('Wick/Head/Mouth', [[0.2, 0.32], [0.5, 0.6], [0.8, 0.95], [1.2, 1.3], [1.5, 3.1]])),
  };
};

// The tail of the speech bubble, which points to Wick's mouth. It overlaps the bubble's edge.
const outline = `stroke="${INK}" stroke-width="8" stroke-linejoin="round" stroke-linecap="butt"`;
const tail =
  shape('M44,0H126Q104,84 8,144Q52,78 44,0Z', '#fff3da') +
  shape('M44,6Q50,80 8,144Q102,86 126,6', 'none', outline) +
  shape('M30,122Q92,78 114,12', 'none', 'stroke="#f2deb4" stroke-width="9"');

// The tail for battles, where the player's summoner is between Wick and the bubble. It bends around the summoner.
const longTail =
  shape('M164,0H246Q240,222 10,322Q158,206 164,0Z', '#fff3da') +
  shape('M164,6Q158,206 10,322Q240,222 246,6', 'none', outline) +
  shape('M60,288Q226,206 234,12', 'none', 'stroke="#f2deb4" stroke-width="9"');

(async () => {
  start();
  fs.writeFileSync(path.join(folder, 'tail.svg'), svgFile(tail, { width: 150, height: 150 }));
  pictures.tail = { icon: 'tail.svg', size: 150 };
  fs.writeFileSync(path.join(folder, 'long_tail.svg'), svgFile(longTail, { width: 256, height: 330 }));
  pictures.long_tail = { icon: 'long_tail.svg', size: 330 };
  for (const mood of Object.keys(MOODS)) {
    const { children } = await template(narratorTree(mood), mood);
    writeContent(`Prefabs/Ui/Narrator/${mood}`, {
      size: [560, 700],
      Animator: { Animation: `Animations/Narrator/${mood}` },
      children: [{ name: 'Wick', anchor: 'bottom', at: [-24, 10], size: [0, 0], children }],
    });
    writeContent(`Animations/Narrator/${mood}`, { clips: { Lives: life(mood) } });
  }
  writePictures('narrator', { folder: 'Sprites/Narrator/', pictures });
})();
