// Draws the parts of the game's logo, and animates them: they jump into view one after the other (Widgets/logo). Also
// draws Icon.png, the game's icon on a desktop.
const fs = require('fs');
const path = require('path');
const { box, clip, squareArea, start, svgFile } = require('./lib/paint.js');
const { filledArea, writeContent, writePictures } = require('./lib/content.js');
const { convertSvg } = require('./lib/images.js');
const { PARTS, appIcon, spark } = require('./pieces/logo.js');

const SCALE = 0.78; // the scale of the drawing on the canvas
const round = number => Math.round(number * 100) / 100 || 0;
const pictures = {};

const picture = async (name, drawing, size) => {
  const area = await filledArea(drawing, squareArea(400));
  fs.writeFileSync(path.join(process.argv[2], 'pictures', `${name}.svg`), svgFile(drawing, area));
  pictures[name] = { icon: `${name}.svg`, size: Math.round(area.height * size * SCALE * 1.2) };
  const scaled = [area.left + area.width / 2, -area.top - area.height / 2, area.width, area.height].map(value =>
    round(value * size * SCALE),
  );
  return { image: `Sprites/Logo/${name}`, at: scaled.slice(0, 2), size: scaled.slice(2) };
};

(async () => {
  start();
  fs.mkdirSync(path.join(process.argv[2], 'pictures'), { recursive: true });
  const children = [];
  const show = { length: 1.6 };
  let begin = 0.1;
  for (const [name, [x, y, turn, size, draw]] of Object.entries(PARTS)) {
    const images = [{ ...(await picture(name, draw(), size)), name: 'Art' }];
    if (name === 'spark')
      images.push({ ...(await picture('spark_blinks', spark({ blinks: true }), size)), name: 'Shut', active: false });
    children.push({
      name,
      at: [round((x - 500) * SCALE), round((300 - y) * SCALE)],
      size: [0, 0],
      turn: -turn,
      children: images,
    });
    show[`${name}.scale`] = [[0, 0], [begin, 0], [begin + 0.18, 1.14], [begin + 0.28, 0.96], [begin + 0.36, 1]].map(
      ([time, value]) => [round(time), value],
    );
    begin += { x: 0.12, y: 0.12, V: 0.3 }[name] || 0.06;
  }
  const resting = {
    loop: true,
    length: 4,
    'spark.y': [[0, 0], [0.5, 9], [1, 0], [1.5, 9], [2, 0], [2.5, 9], [3, 0], [3.5, 9], [4, 0]],
    'spark.turn': [[0, 0], [1, 5], [2, 0], [3, -5], [4, 0]],
    'spark/Art.active': [[0, 1], [2.6, 0, 'step'], [2.74, 1, 'step']],
    'spark/Shut.active': [[0, 0], [2.6, 1, 'step'], [2.74, 0, 'step']],
    'card_green.turn': [[0, 0], [2, 3], [4, 0]],
    'card_blue.y': [[0, 0], [2, 6], [4, 0]],
    'card_red.turn': [[0, 0], [2, -3], [4, 0]],
  };
  writeContent(
    'Animations/Ui/Logo', { clips: { Show: show, Rest: resting }, states: { Show: { next: 'Rest' } } },
    "The game's name jumps into view, letter by letter; then its spark looks about.",
  );
  writeContent(
    'Widgets/logo', { size: [780, 468], Animator: { Animation: 'Animations/Ui/Logo' }, children },
    'The game\'s name: {"logo": true}.',
  );
  const rounded = `<g clip-path="url(#${clip(box(0, 0, 512, 512, 100, '#000'))})">${appIcon()}</g>`;
  const icon = await convertSvg(svgFile(rounded, { width: 512, height: 512 }), { resize: 128, png: {} });
  fs.writeFileSync(path.join(process.argv[2], 'content', 'Icon.png'), icon);
  writePictures('logo', { folder: 'Sprites/Logo/', pictures });
})();
