// Pieces of the village: a windmill, houses, trees and lanterns. Their light comes from the direction of SUN_X.
const { round, mix, random, between, linear, box, circle, ellipse, shape, polygon, glow } = require('../lib/battle.js');

const SUN_X = 640;

/** A long flat cloud, lit from below. */
const cloud = (x, y, width, colour, opacity) => {
  let drawing = '';
  for (let i = 0; i < 4; i++) {
    const barWidth = width * (1 - i * 0.2);
    const barX = x + between(-0.15, 0.15) * width;
    const barY = y - i * 9;
    drawing += `<rect x="${round(barX - barWidth / 2)}" y="${round(barY)}" width="${round(barWidth)}" height="13" rx="6.5"/>`;
  }
  return `<g fill="${colour}" opacity="${opacity}">${drawing}</g>`;
};

/** A distant fir: its colour, and that of the side towards the sun. */
const pine = (x, y, height, colour, dark) => {
  let drawing = '';
  for (let i = 0; i < 3; i++) {
    const width = height * (0.2 + i * 0.09);
    const top = y - height + i * height * 0.24;
    const bottom = top + height * 0.42;
    drawing += `<path d="M${round(x)},${round(top)}L${round(x + width)},${round(bottom)}Q${round(x)},${round(bottom + height * 0.05)} ${round(x - width)},${round(bottom)}Z" fill="${colour}"/>`;
    drawing += `<path d="M${round(x)},${round(top)}L${round(x + (x < SUN_X ? width : -width))},${round(bottom)}Q${round(x + (x < SUN_X ? width : -width) * 0.5)},${round(bottom + height * 0.03)} ${round(x + (x < SUN_X ? width : -width) * 0.3)},${round(bottom + height * 0.02)}Z" fill="${dark}"/>`;
  }
  return (
    box(x - height * 0.04, y - height * 0.18, height * 0.08, height * 0.2, 0, mix(colour, '#3a1f2a', 0.5)) + drawing
  );
};

/** A house with lit windows. options: colour, roof, windows (their positions from -0.5 to 0.5). */
const house = (x, y, width, options = {}) => {
  const height = width * 0.62;
  const colour = options.colour || '#e9a56b';
  const dark = mix(colour, '#5a2f55', 0.38);
  const roof = options.roof || '#b8414e';
  const darkRoof = mix(roof, '#3a1f55', 0.42);
  const onLeft = x < SUN_X;
  let drawing = '';
  drawing += box(
    x - width / 2,
    y - height,
    width,
    height,
    3,
    onLeft ? linear([[0, dark], [1, colour]], 0, 0, 1, 0) : linear([[0, colour], [1, dark]], 0, 0, 1, 0),
  );
  for (const i of [-0.5, 0.42]) {
    drawing += box(x + width * i, y - height, width * 0.08, height, 0, '#7d4533');
  }
  drawing += box(x - width / 2, y - height * 0.5, width, width * 0.055, 0, '#7d4533');
  drawing += polygon(
    [
      [x - width * 0.66, y - height * 0.9],
      [x - width * 0.36, y - height * 1.72],
      [x + width * 0.36, y - height * 1.72],
      [x + width * 0.66, y - height * 0.9],
    ],
    onLeft ? linear([[0, darkRoof], [1, roof]], 0, 0, 1, 0) : linear([[0, roof], [1, darkRoof]], 0, 0, 1, 0),
  );
  for (let i = 0; i < 3; i++) {
    drawing += `<path d="M${round(x - width * (0.6 - i * 0.08))},${round(y - height * (1.06 + i * 0.2))}H${round(x + width * (0.6 - i * 0.08))}" stroke="${darkRoof}" stroke-width="${round(width * 0.022)}" opacity=".7"/>`;
  }
  drawing += polygon(
    onLeft
      ? [
          [x + width * 0.36, y - height * 1.72],
          [x + width * 0.66, y - height * 0.9],
          [x + width * 0.6, y - height * 0.9],
          [x + width * 0.31, y - height * 1.72],
        ]
      : [
          [x - width * 0.36, y - height * 1.72],
          [x - width * 0.66, y - height * 0.9],
          [x - width * 0.6, y - height * 0.9],
          [x - width * 0.31, y - height * 1.72],
        ],
    '#ffd98a',
    'opacity=".9"',
  );
  drawing += box(x + width * (onLeft ? -0.25 : 0.13), y - height * 1.98, width * 0.13, height * 0.42, 2, '#8a5060');
  drawing += box(x + width * (onLeft ? -0.27 : 0.11), y - height * 2.02, width * 0.17, height * 0.1, 2, '#6a3b55');
  for (const windowX of options.windows || [-0.26, 0.2]) {
    drawing += box(
      x + width * windowX - width * 0.09,
      y - height * 0.8,
      width * 0.18,
      width * 0.2,
      width * 0.03,
      '#6a3b33',
    );
    drawing += box(
      x + width * windowX - width * 0.07,
      y - height * 0.77,
      width * 0.14,
      width * 0.155,
      width * 0.02,
      '#fff0a0',
    );
    drawing += box(x + width * windowX - width * 0.007, y - height * 0.77, width * 0.014, width * 0.155, 0, '#b0653a');
    drawing += glow(x + width * windowX, y - height * 0.65, width * 0.3, '#ffc04a', 0.75);
  }
  drawing += `<path d="M${x - width * 0.08},${y}V${y - height * 0.36}Q${x},${y - height * 0.52} ${x + width * 0.08},${y - height * 0.36}V${y}Z" fill="#5b2f2c"/>`;
  return drawing;
};

/** A windmill; x and y are the middle of its foot. */
const windmill = (x, y, height) => {
  let drawing =
    polygon(
      [
        [x - height * 0.17, y],
        [x - height * 0.11, y - height * 0.66],
        [x + height * 0.11, y - height * 0.66],
        [x + height * 0.17, y],
      ],
      linear([[0, '#a8607a'], [1, '#f2b98a']], 0, 0, 1, 0),
    ) +
    polygon(
      [[x - height * 0.14, y - height * 0.65], [x, y - height * 0.88], [x + height * 0.14, y - height * 0.65]],
      linear([[0, '#6a2f5c'], [1, '#c4444e']], 0, 0, 1, 0),
    );
  drawing += glow(x, y - height * 0.4, height * 0.16, '#ffc04a', 0.8);
  drawing += box(x - height * 0.03, y - height * 0.45, height * 0.06, height * 0.09, height * 0.03, '#fff0a0');
  drawing += `<path d="M${x - height * 0.035},${y}V${y - height * 0.12}Q${x},${y - height * 0.18} ${x + height * 0.035},${y - height * 0.12}V${y}Z" fill="#5b2f2c"/>`;
  return drawing;
};

/** The sails of a windmill, which turn. */
const sails = (x, y, height) => {
  let drawing = '';
  for (let i = 0; i < 4; i++) {
    drawing += `<g transform="translate(${x},${y - height * 0.66}) rotate(${i * 90 + 24})">`;
    drawing += `<rect x="-1.6" y="${-height * 0.46}" width="3.2" height="${height * 0.46}" fill="#5f3040"/>`;
    drawing += `<path d="M2,${-height * 0.44}H${height * 0.1}V${-height * 0.1}H2Z" fill="#fff0cf"/>`;
    drawing += `<path d="M2,${-height * 0.33}H${height * 0.1}M2,${-height * 0.22}H${height * 0.1}M${height * 0.05},${-height * 0.44}V${-height * 0.1}" stroke="#c98a6a" stroke-width="1.6"/>`;
    drawing += `</g>`;
  }
  return drawing + circle(x, y - height * 0.66, height * 0.03, '#5f3040');
};

/** A round tree with single leaves. */
const tree = (x, y, height, colour, options = {}) => {
  const side = x < SUN_X ? 1 : -1;
  const dark = mix(colour, '#43204f', 0.5);
  const bright = options.bright || '#ffc95a';
  let drawing = `<path d="M${round(x - height * 0.055)},${round(y)}Q${round(x - height * 0.02)},${round(y - height * 0.3)} ${round(x - height * 0.04)},${round(y - height * 0.5)}H${round(x + height * 0.04)}Q${round(x + height * 0.03)},${round(y - height * 0.3)} ${round(x + height * 0.07)},${round(y)}Z" fill="#5f3040"/>`;
  const LUMPS = 11;
  const lumps = [];
  for (let i = 0; i < LUMPS; i++) {
    const angle = (i / LUMPS) * 6.283 + 0.3;
    const distance = 0.245 + 0.03 * ((i * 5) % 3);
    lumps.push([Math.cos(angle) * distance * 1.12, -0.66 + Math.sin(angle) * distance, 0.118 + 0.02 * ((i * 7) % 3)]);
  }
  lumps.push([0, -0.66, 0.26]);
  const leaves = (dx, dy, scale, colour, opacity = 1) =>
    `<g fill="${colour}" opacity="${opacity}">` +
    lumps
      .map(
        point =>
          `<circle cx="${round(x + (point[0] * scale + dx) * height)}" cy="${round(y + (-0.66 + (point[1] + 0.66) * scale + dy) * height)}" r="${round(point[2] * height * scale)}"/>`,
      )
      .join('') +
    '</g>';
  drawing += leaves(0, 0, 1, dark);
  drawing += leaves(side * 0.035, -0.035, 0.86, colour);
  drawing += leaves(side * 0.075, -0.08, 0.62, mix(colour, bright, 0.3));
  drawing += leaves(side * 0.11, -0.12, 0.36, mix(colour, bright, 0.6));
  for (let i = 0; i < Math.min(26, height / 6); i++) {
    const angle = between(0, 6.28);
    const distance = Math.sqrt(random()) * 0.36;
    const pointX = x + distance * Math.cos(angle) * height * 1.1;
    const pointY = y - height * 0.66 + distance * Math.sin(angle) * height;
    const size = height * 0.022 + 1.5;
    drawing += `<path d="M${round(pointX - size)},${round(pointY)}Q${round(pointX)},${round(pointY - size)} ${round(pointX + size)},${round(pointY)}Q${round(pointX)},${round(pointY + size * 0.7)} ${round(pointX - size)},${round(pointY)}Z" fill="${random() < 0.6 ? bright : dark}" opacity=".75"/>`;
  }
  return drawing;
};

/** A sagging string of lanterns. */
const lanterns = (x1, y1, x2, y2, sag, count) => {
  let drawing = `<path d="M${x1},${y1}Q${(x1 + x2) / 2},${(y1 + y2) / 2 + sag * 2} ${x2},${y2}" fill="none" stroke="#4a2440" stroke-width="2.5"/>`;
  for (let i = 1; i < count; i++) {
    const t = i / count;
    const x = (1 - t) * (1 - t) * x1 + (2 * t * (1 - t) * (x1 + x2)) / 2 + t * t * x2;
    const y = (1 - t) * (1 - t) * y1 + 2 * t * (1 - t) * ((y1 + y2) / 2 + sag * 2) + t * t * y2;
    drawing += glow(x, y + 11, 34, '#ffb23e', 0.8);
    drawing += box(x - 5, y + 2, 10, 3, 1, '#5b2f44');
    drawing += ellipse(x, y + 12, 8.5, 9, ['#ffd45e', '#ff8a5c', '#ffe9a0'][i % 3]);
    drawing += ellipse(x - 2, y + 10, 3, 4.5, '#fffbe0', 'opacity=".8"');
    drawing += box(x - 4, y + 20, 8, 2.6, 1, '#5b2f44');
  }
  return drawing;
};

/** The trunk of a giant tree that frames the screen. side: 1 on the left, -1 on the right. */
const bigTree = (x, side) => {
  let drawing = `<g transform="translate(${x},0) scale(${side},1)">`;
  drawing += shape(
    'M-60,470Q-22,380 -34,230Q-40,120 -70,40H44Q26,130 30,230Q34,380 84,470Q30,452 10,470Q-20,450 -60,470Z',
    linear([[0, '#4d2950'], [1, '#5f3040']]),
  );
  drawing += shape(
    'M30,230Q34,380 84,470Q60,458 44,460Q14,390 16,230Q16,120 30,40H44Q26,130 30,230Z',
    '#ffb057',
    'opacity=".9"',
  );
  for (const [leafX, leafY] of [[0, 186], [6, 276]]) {
    drawing += glow(leafX, leafY, 60, '#ffb23e', 1);
    drawing += `<path d="M${leafX - 15},${leafY + 20}V${leafY - 6}A15,15 0 0 1 ${leafX + 15},${leafY - 6}V${leafY + 20}Z" fill="#3a1c34"/>`;
    drawing += `<path d="M${leafX - 11},${leafY + 17}V${leafY - 5}A11,11 0 0 1 ${leafX + 11},${leafY - 5}V${leafY + 17}Z" fill="#ffe88f"/>`;
    drawing += `<path d="M${leafX - 11},${leafY + 3}H${leafX + 11}M${leafX},${leafY - 16}V${leafY + 17}" stroke="#a85f3e" stroke-width="2.2"/>`;
    drawing += `<rect x="${leafX - 19}" y="${leafY + 18}" width="38" height="6" rx="3" fill="#8a4e52"/>`;
  }
  drawing += shape('M30,205Q70,180 112,176L110,186Q70,194 32,236Z', '#5f3040');
  for (const [leafX, leafY, radius, colour] of [
    [-40, 60, 120, '#4a2a58'],
    [70, 40, 96, '#4a2a58'],
    [150, 74, 58, '#4a2a58'],
    [-30, 40, 104, '#7c3f56'],
    [76, 26, 82, '#7c3f56'],
    [146, 62, 44, '#7c3f56'],
    [100, 16, 54, '#b85a4c'],
    [156, 54, 28, '#d87a48'],
  ]) {
    drawing += circle(leafX, leafY, radius, colour);
  }
  for (let i = 0; i < 26; i++) {
    const leafX = between(-60, 190);
    const leafY = between(20, 128) - Math.max(0, leafX - 60) * 0.2;
    drawing += `<path d="M${round(leafX)},${round(leafY)}q7,-7 15,-2q-6,8 -15,2Z" fill="${['#e88a4a', '#ffb057', '#a84f55'][i % 3]}" opacity=".9"/>`;
  }
  return drawing + '</g>';
};

/** Dark leaves in the foreground. */
const bush = (x, y, scale, side) => {
  let drawing = `<g transform="translate(${x},${y}) scale(${scale * side},${scale})">`;
  for (const [angle, length, width] of [
    [-78, 120, 25],
    [-56, 138, 27],
    [-32, 146, 28],
    [-8, 132, 27],
    [14, 112, 25],
    [36, 90, 22],
  ]) {
    drawing += `<g transform="rotate(${angle + 30})">`;
    drawing += `<path d="M0,0C${-width},${-length * 0.35} ${-width},${-length * 0.75} 0,${-length}C${width},${-length * 0.75} ${width},${-length * 0.35} 0,0Z" fill="#3d2058"/>`;
    drawing += `<path d="M0,0C${width},${-length * 0.35} ${width},${-length * 0.75} 0,${-length}Z" fill="#2c1646"/>`;
    drawing += `<path d="M0,${-length}C${width},${-length * 0.75} ${width},${-length * 0.5} ${width * 0.7},${-length * 0.3}" fill="none" stroke="#ff9a4a" stroke-width="2.6" opacity=".75"/>`;
    drawing += `</g>`;
  }
  return drawing + '</g>';
};

module.exports = { SUN_X, cloud, pine, house, windmill, sails, tree, lanterns, bigTree, bush };
