// Draws the backgrounds of the collection: an evening sun behind the team, night behind all other cards, and the shelf
// for the team.
const fs = require('fs');
const path = require('path');
const paint = require('./lib/paint.js');
const { writePictures } = require('./lib/content.js');

const { INK, box, clip, hills, linear, mix, radial, randomNumbers } = paint;

const pine = (x, y, height, colour, light, side) => {
  let drawing = box(x - height * 0.04, y - height * 0.18, height * 0.08, height * 0.2, 0, mix(colour, '#2a1030', 0.5));
  for (let i = 0; i < 3; i++) {
    const width = height * (0.2 + i * 0.09);
    const top = y - height + i * height * 0.24;
    const bottom = top + height * 0.42;
    drawing += `<path d="M${x} ${top}L${x + width} ${bottom}Q${x} ${bottom + height * 0.05} ${x - width} ${bottom}Z" fill="${colour}"/>`;
    drawing += `<path d="M${x} ${top}L${x + side * width} ${bottom}Q${x + side * width * 0.5} ${bottom + height * 0.03} ${x + side * width * 0.3} ${bottom + height * 0.02}Z" fill="${light}"/>`;
  }
  return drawing;
};

const cloud = (x, y, width, colour, opacity) => {
  const random = randomNumbers(Math.round(x * 7 + y));
  let lumps = '';
  for (let i = 0; i < 6; i++) {
    const radius = width * (0.1 + 0.13 * Math.sin((i / 5) * 3.14)) * (0.85 + random() * 0.3);
    lumps += `<circle cx="${x - width * 0.4 + (i / 5) * width * 0.8}" cy="${y - radius * 0.55}" r="${radius}"/>`;
  }
  const aboveFoot = clip(`<rect x="${x - width}" y="${y - width}" width="${2 * width}" height="${width}"/>`);
  return `<g fill="${colour}" opacity="${opacity}" clip-path="url(#${aboveFoot})">${lumps}</g>`;
};

const rays = (x, y, radius, count, colour, opacity) => {
  const random = randomNumbers(3);
  let outline = '';
  for (let i = 0; i < count; i++) {
    const step = (2 * Math.PI) / count;
    const angle = step * (i + 0.5 + (random() - 0.5) * 0.4);
    const halfAngle = step * 0.25 * (0.7 + random() * 0.6);
    const point = turn => `${x + radius * Math.cos(turn)} ${y + radius * Math.sin(turn)}`;
    outline += `M${x} ${y}L${point(angle - halfAngle)}L${point(angle + halfAngle)}Z`;
  }
  return `<path d="${outline}" fill="${radial([[0, colour, 1], [0.35, colour, 0.55], [1, colour, 0]], x, y, radius, true)}" opacity="${opacity}"/>`;
};

const evening = () => {
  const [x, y] = [306, 300];
  const random = randomNumbers(4);
  const sky = [
    [0, '#fffbe0'],
    [0.1, '#ffe79a'],
    [0.24, '#ffb566'],
    [0.42, '#f5707e'],
    [0.62, '#a44bb0'],
    [0.84, '#4f3aa4'],
    [1, '#33287e'],
  ];
  let drawing = box(0, 0, 1280, 720, 0, radial(sky, x, y, 900, true)) + rays(x, y, 1100, 30, '#fff0b0', 0.5);
  drawing +=
    cloud(90, 120, 210, '#f58a98', 0.55) + cloud(560, 96, 230, '#ffa08a', 0.5) + cloud(640, 250, 190, '#e880a0', 0.45);
  drawing += cloud(40, 300, 170, '#ffb488', 0.5) + cloud(600, 420, 200, '#d8649c', 0.4);
  const far = [[-20, 500], [160, 440], [330, 486], [520, 452], [700, 500], [900, 450], [1090, 486], [1300, 430]];
  const near = [[-20, 540], [220, 506], [460, 548], [700, 530], [940, 548], [1300, 500]];
  drawing +=
    hills(far, 720, linear([[0, '#c8588c'], [1, '#f08a80']])) +
    hills(near, 720, linear([[0, '#7a3a92'], [1, '#5a2a80']]));
  for (let i = 0; i < 34; i++) {
    const treeX = i * 40 + random() * 28;
    drawing += pine(
      treeX, 552 - 8 * Math.sin(treeX / 90), 46 + random() * 46, '#5f2a80', '#e87a7e', treeX < x ? 1 : -1,
    );
  }
  const night = [[0, '#1f1550', 0], [0.46, '#1f1550', 0], [0.6, '#1f1550', 0.72], [1, '#1a1044', 0.88]];
  return drawing + box(0, 0, 1280, 720, 0, linear(night, 0, 0, 1, 0));
};

const ledge = () => {
  const wood = linear([[0, '#eba45c'], [0.35, '#c2763a'], [1, '#8a4c2a']]);
  let drawing = box(0, 0, 620, 40, 8, INK) + box(3, 3, 614, 32, 6, wood) + box(3, 3, 614, 4, 2, '#ffe4b0');
  for (const x of [150, 320, 470]) drawing += box(x, 9, 3, 24, 1, '#7d4326', 'opacity=".5"');
  return drawing;
};

writePictures('collection', {
  folder: 'Sprites/Cards/',
  pictures: { collection: { icon: 'collection.svg', size: 900 }, ledge: { icon: 'ledge.svg', size: 56 } },
});
for (const [name, draw, size] of [['collection', evening, {}], ['ledge', ledge, { width: 620, height: 40 }]]) {
  paint.start();
  fs.writeFileSync(path.join(process.argv[2], 'pictures', `${name}.svg`), paint.svgFile(draw(), size));
}
