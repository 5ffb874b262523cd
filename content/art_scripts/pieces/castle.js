// Pieces of the castle's yard: towers, banners, torches and guards.
const { round, mix, between, linear, box, circle, shape, polygon, sign, glow } = require('../lib/battle.js');

/** A heap of clouds. */
const cloud = (x, y, scale, opacity) =>
  `<g opacity="${opacity}">` +
  [[-80, 0, 30], [-40, -20, 42], [10, -34, 50], [60, -14, 40], [100, 2, 28], [10, 0, 44]]
    .map(point => circle(x + point[0] * scale, y + point[1] * scale, point[2] * scale, '#ffffff'))
    .join('') +
  '</g>';

const STONE = { bright: '#fff2c8', light: '#f8d294', middle: '#dc9f78', dark: '#9c6a8e', darkest: '#5c4288' };

/** Single stones in a wall. */
const stones = (x, y, width, height, count, colour = STONE.middle) => {
  let drawing = '';
  for (let i = 0; i < count; i++) {
    drawing += box(
      x + between(4, width - 30),
      y + Math.floor(between(0, height / 13)) * 13 + 4,
      between(14, 26),
      7,
      2,
      colour,
      `opacity="${round(between(0.25, 0.55))}"`,
    );
  }
  return drawing;
};

/** A flag on a pole. */
const flag = (x, y, colour, scale = 1) =>
  `<path d="M${x},${y}V${y - 34 * scale}" stroke="#8a5a4a" stroke-width="${2.6 * scale}"/>` +
  `<path d="M${x},${y - 34 * scale}q${14 * scale},${-7 * scale} ${26 * scale},${1 * scale}q${8 * scale},${4 * scale} ${15 * scale},0v${15 * scale}q${-8 * scale},${4 * scale} ${-17 * scale},0q${-12 * scale},${-6 * scale} ${-24 * scale},0Z" fill="${colour}"/>`;

/** A narrow window. */
const arrowSlit = (x, y, scale = 1) =>
  `<path d="M${x - 5 * scale},${y + 12 * scale}V${y - 5 * scale}A${5 * scale},${5 * scale} 0 0 1 ${x + 5 * scale},${y - 5 * scale}V${y + 12 * scale}Z" fill="${STONE.darkest}"/>` +
  `<path d="M${x + 5 * scale},${y + 12 * scale}V${y - 5 * scale}A${5 * scale},${5 * scale} 0 0 0 ${x},${y - 10 * scale}Q${x + 3 * scale},${y - 4 * scale} ${x + 2.4 * scale},${y + 12 * scale}Z" fill="${STONE.bright}"/>`;

/** A tower. options: flat (with battlements) or roof, roofHeight, flag, windows. */
const tower = (x, y, width, height, options = {}) => {
  let drawing =
    box(
      x - width / 2,
      y - height,
      width,
      height,
      0,
      linear([[0, STONE.dark], [0.35, STONE.middle], [0.72, STONE.light], [1, STONE.bright]], 0, 0, 1, 0),
    ) + stones(x - width / 2, y - height, width, height, (width * height) / 900);
  drawing += box(
    x - width * 0.6,
    y - height - 6,
    width * 1.2,
    14,
    3,
    linear([[0, STONE.dark], [0.6, STONE.light], [1, STONE.bright]], 0, 0, 1, 0),
  );
  drawing += box(x - width * 0.5, y - height + 8, width, 6, 0, STONE.dark, 'opacity=".5"');
  if (options.flat) {
    for (let i = 0; i < 4; i++) {
      drawing += box(
        x - width * 0.6 + i * width * 0.323,
        y - height - 24,
        width * 0.23,
        20,
        2,
        linear(
          [[0, mix(STONE.dark, STONE.bright, i * 0.25)], [1, mix(STONE.middle, STONE.bright, i * 0.28)]],
          0,
          0,
          1,
          0,
        ),
      );
    }
  } else {
    const roofHeight = options.roofHeight || width * 1.3;
    const roofColour = options.roof || '#e0484e';
    drawing += polygon(
      [[x - width * 0.7, y - height - 4], [x, y - height - roofHeight], [x + width * 0.7, y - height - 4]],
      linear([[0, mix(roofColour, '#3f1f66', 0.5)], [0.5, roofColour], [1, mix(roofColour, '#ffd0a0', 0.45)]], 0, 0, 1, 0),
    );
    for (let i = 1; i < 4; i++) {
      drawing += `<path d="M${round(x - (width * 0.7 * i) / 4)},${round(y - height - roofHeight + ((roofHeight - 4) * i) / 4)}Q${x},${round(y - height - roofHeight + ((roofHeight - 4) * i) / 4 + 7)} ${round(x + (width * 0.7 * i) / 4)},${round(y - height - roofHeight + ((roofHeight - 4) * i) / 4)}" stroke="${mix(roofColour, '#3f1f66', 0.45)}" stroke-width="2.4" fill="none" opacity=".6"/>`;
    }
    if (options.flag !== 'none') drawing += flag(x, y - height - roofHeight + 2, options.flag || '#ffc53d', options.flagSide || 0.8);
  }
  for (const [dx, dy] of options.windows || []) {
    drawing += arrowSlit(x + dx, y - height + dy, width / 54);
  }
  return drawing;
};

/** A guard who looks over the wall. */
const watcher = (x, y, scale, colour, colour2) =>
  `<g transform="translate(${round(x)},${round(y)}) scale(${scale})">` +
  `<path d="M-9,14Q-9,-2 0,-2Q9,-2 9,14Z" fill="${colour}"/>` +
  `<circle cy="-8" r="7" fill="#ffc83d"/>` +
  `<path d="M-7.6,-9Q-7,-18 0,-18Q7,-18 7.6,-9Z" fill="${colour2}"/>` +
  `<path d="M11,14V-30" stroke="#8a5a4a" stroke-width="2.4"/>` +
  `<path d="M11,-38L14.5,-29H7.5Z" fill="#e8ecf5"/>` +
  `</g>`;

/** A banner with a sign on it. */
const banner = (x, y, width, height, colour, signName) => {
  const dark = mix(colour, '#2b1150', 0.35);
  return (
    `<path d="M${x - width / 2 - 5},${y}H${x + width / 2 + 5}" stroke="#8a5a3a" stroke-width="6" stroke-linecap="round"/>` +
    shape(
      `M${x - width / 2},${y + 2}H${x + width / 2}V${y + height * 0.82}L${x},${y + height}L${x - width / 2},${y + height * 0.82}Z`,
      linear(
        [
          [0, dark],
          [0.25, colour],
          [0.5, mix(colour, '#ffffff', 0.14)],
          [0.75, colour],
          [1, mix(colour, '#ffffff', 0.2)],
        ],
        0,
        0,
        1,
        0,
      ),
    ) +
    `<path d="M${x - width / 2 + 4},${y + 6}V${y + height * 0.8}L${x},${y + height - 6}L${x + width / 2 - 4},${y + height * 0.8}V${y + 6}" fill="none" stroke="#ffd45e" stroke-width="2.6"/>` +
    sign(signName, x, y + height * 0.42, width * 0.66, '#ffe08a')
  );
};

/** A torch on the wall. */
const torch = (x, y, scale = 1) =>
  glow(x, y - 22 * scale, 70 * scale, '#ff9a2e', 0.9) +
  `<path d="M${x - 8 * scale},${y}H${x + 8 * scale}L${x + 3 * scale},${y + 30 * scale}H${x - 3 * scale}Z" fill="#5a3a4a"/>` +
  `<path d="M${x},${y - 40 * scale}Q${x + 15 * scale},${y - 18 * scale} ${x + 9 * scale},${y}H${x - 9 * scale}Q${x - 14 * scale},${y - 16 * scale} ${x},${y - 40 * scale}Z" fill="#ff7a2f"/>` +
  `<path d="M${x + 1},${y - 25 * scale}Q${x + 8 * scale},${y - 12 * scale} ${x + 5 * scale},${y}H${x - 5 * scale}Q${x - 7 * scale},${y - 12 * scale} ${x + 1},${y - 25 * scale}Z" fill="#ffe88a"/>`;

/** A string of small flags across the yard. */
const bunting = (x1, y1, x2, y2, sag, count) => {
  let drawing = `<path d="M${x1},${y1}Q${(x1 + x2) / 2},${(y1 + y2) / 2 + sag * 2} ${x2},${y2}" fill="none" stroke="#7a4a5a" stroke-width="2.4"/>`;
  for (let i = 1; i < count; i++) {
    const t = i / count;
    const x = (1 - t) * (1 - t) * x1 + (2 * t * (1 - t) * (x1 + x2)) / 2 + t * t * x2;
    const y = (1 - t) * (1 - t) * y1 + 2 * t * (1 - t) * ((y1 + y2) / 2 + sag * 2) + t * t * y2;
    drawing += polygon([[x - 9, y], [x + 9, y], [x + 1, y + 22]], ['#f2545b', '#ffffff', '#ffc53d', '#3fa7f5'][i % 4]);
  }
  return drawing;
};

module.exports = { cloud, STONE, stones, flag, tower, watcher, banner, torch, bunting };
