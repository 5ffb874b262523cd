// Pieces of the castle's yard: towers, banners, torches and riders.
const {
  round, mix, between, linear, box, circle, shape, polygon, starPoints, icon, sign, glow, weapons, shield,
} = require('../lib/battle.js');

/** A heap of clouds. */
const cloud = (x, y, scale, opacity) =>
  `<g opacity="${opacity}">` +
  [[-80, 0, 30], [-40, -20, 42], [10, -34, 50], [60, -14, 40], [100, 2, 28], [10, 0, 44]]
    .map(point => circle(x + point[0] * scale, y + point[1] * scale, point[2] * scale, '#ffffff'))
    .join('') +
  '</g>';

// stone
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
    const rc = options.roof || '#e0484e';
    drawing += polygon(
      [[x - width * 0.7, y - height - 4], [x, y - height - roofHeight], [x + width * 0.7, y - height - 4]],
      linear([[0, mix(rc, '#3f1f66', 0.5)], [0.5, rc], [1, mix(rc, '#ffd0a0', 0.45)]], 0, 0, 1, 0),
    );
    for (let i = 1; i < 4; i++) {
      drawing += `<path d="M${round(x - (width * 0.7 * i) / 4)},${round(y - height - roofHeight + ((roofHeight - 4) * i) / 4)}Q${x},${round(y - height - roofHeight + ((roofHeight - 4) * i) / 4 + 7)} ${round(x + (width * 0.7 * i) / 4)},${round(y - height - roofHeight + ((roofHeight - 4) * i) / 4)}" stroke="${mix(rc, '#3f1f66', 0.45)}" stroke-width="2.4" fill="none" opacity=".6"/>`;
    }
    if (options.flag !== 'none') drawing += flag(x, y - height - roofHeight + 2, options.flag || '#ffc53d', options.flagSide || 0.8);
  }
  for (const [dx, dy] of options.windows || []) {
    drawing += arrowSlit(x + dx, y - height + dy, width / 54);
  }
  return drawing;
};

/** A character who looks over the wall. */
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

/**
 * A knight on a horse, for the option `beast` of a figure. options: lance (its turn), broken, pennant, horse, colour.
 */
const rider = (options = {}) => {
  const pen = options.pennant;
  const colour = options.colour || '#43306e';
  const dark = mix(colour, '#150c30', 0.4);
  const colour2 = '#ffc53d';
  let drawing = '';
  drawing += `<path d="M20,8Q29,4 38,9Q34,13 37,19Q28,19 21,17Z" fill="#e0424e"/>`;
  drawing += `<path d="M21,13Q30,13 37,19Q28,19 21,17Z" fill="#8f2440"/>`;

  // the lance is on the far side, so that it doesn't cover the horse's head
  drawing += `<g transform="translate(11,12) rotate(${-90 + (options.lance || 0)})">${options.broken ? '' : weapons.lance() + `<path d="M1,-34Q6,-36 9,-33Q13,-30 17,-32Q14,-28 16,-24Q11,-23 8,-26Q4,-28 1,-25Z" fill="${pen || '#f2545b'}"/>`}</g>`;
  drawing += icon(options.horse || 'horse', 16, 24.4, 38);
  drawing += `<path d="M11.4,13.4Q9,16 6.4,21Q5,27 4.6,33Q6.7,35 8.8,33Q11,35 13.2,33Q15.4,35 17.6,33Q19.8,35 22,33Q24.2,35 26.4,33Q28.6,35 31,33Q31.6,26 29.6,21.6Q28,19.4 25,19.4H15.4Q12.6,17 11.4,13.4Z" fill="${colour}"/>`;
  drawing += `<path d="M22,19.4H25Q28,19.4 29.6,21.6Q31.6,26 31,33Q28.6,35 26.4,33Q25,27 22,19.4Z" fill="${dark}"/>`;
  drawing += `<path d="M4.7,31Q6.7,33 8.8,31Q11,33 13.2,31Q15.4,33 17.6,31Q19.8,33 22,31Q24.2,33 26.4,31Q28.6,33 31.1,31" fill="none" stroke="${colour2}" stroke-width="1.2"/>`;
  drawing += `<path d="M11.4,13.4Q9,16 6.4,21" stroke="${colour2}" stroke-width="1.2" fill="none"/>`;
  drawing += polygon(starPoints(9.4, 26.4, 2.4, 1, 4, 0.785), colour2);
  drawing += polygon(starPoints(26, 25.6, 2.4, 1, 4, 0.785), colour2);
  drawing += `<path d="M6,8.2L-.7,14.2L.3,15.6L2.8,13.2L7,10.2Z" fill="#eef1f8"/>`;
  drawing += `<path d="M5.4,8.4Q1.6,3 6.4,.4Q11.4,.4 13.4,4.2Q9.6,3.4 7.2,8.2Z" fill="#f2545b"/>`;
  drawing += `<path d="M6.4,.4Q11.4,.4 13.4,4.2Q9.6,2.4 6.8,5Z" fill="#ff9096"/>`;
  drawing += `<path d="M2.2,16L11,17.4" stroke="#ffc53d" stroke-width=".9"/>`;
  if (options.broken) {
    drawing += `<g transform="translate(15,9.6) rotate(-85)">`;
    drawing += `<path d="M-1.5,6L-1.2,-19L-.5,-25L.3,-20L1,-27L1.3,-19L1.5,6Z" fill="#fff6e2"/>`;
    drawing += `<path d="M.4,6L.4,-20L1,-27L1.3,-19L1.5,6Z" fill="#d9bd92"/>${[-4, -10, -16].map(y => `<path d="M-1.3,${y}L1.3,${y - 2.8}V${y - 6}L-1.3,${y - 3.2}Z" fill="#f2545b"/>`).join('')}</g>`;
  }

  // rider
  drawing += `<g transform="translate(18,20) scale(.9) translate(-18,-20)">`;
  drawing += `<path d="M19,18.5L15.4,24.5L16.8,30" stroke="#b4bdd2" stroke-width="4" stroke-linecap="round" stroke-linejoin="round" fill="none"/>`;
  drawing += `<path d="M12.8,29.6H18.8V32.6H12.2Z" fill="#5b6380"/>`;
  drawing += `<path d="M12.6,20Q11.6,8 15,6H21Q24.4,8 23.6,20Z" fill="${colour}"/>`;
  drawing += `<path d="M18.4,6H21Q24.4,8 23.6,20H19Z" fill="${dark}"/>`;
  drawing += `<rect x="12.4" y="17.4" width="11.4" height="2" fill="${colour2}"/>`;
  drawing += `<path d="M21.6,-5Q31,-12 35,-3Q31,-4 28,-1.6Q31,.6 30,5Q26,1 21.4,1Z" fill="#f2545b"/>`;
  drawing += `<path d="M17.6,-8.6Q25,-14.6 32,-7Q26,-7.4 22,-4.6Z" fill="#ff8088"/>`;
  drawing += `<path d="M11.6,5.4V-3Q11.6,-8.8 17.6,-8.8Q23.6,-8.8 23.6,-3V5.4Q17.6,8 11.6,5.4Z" fill="#e6eaf4"/>`;
  drawing += `<path d="M18.6,-8.7Q23.6,-8.2 23.6,-3V5.4Q21.4,6.6 19.4,6.7Z" fill="#a3acc4"/>`;
  drawing += `<path d="M11,-2.8H20.4V-.2H11Z" fill="#1e1740"/>`;
  drawing += `<path d="M15.2,-8.4H16.8V6.6H15.2Z" fill="${colour2}"/>`;
  drawing += `<circle cx="13.2" cy="2.4" r=".5" fill="#4a4668"/>`;
  drawing += `<circle cx="13.2" cy="4.2" r=".5" fill="#4a4668"/>`;
  drawing += `<path d="M20,9.6L16,14" stroke="#c7cddd" stroke-width="4" stroke-linecap="round" fill="none"/>`;
  drawing += `<g transform="translate(15.4,14.4) rotate(6) scale(.98)">${shield('#e0424e', '#a02a44')}${polygon(starPoints(0, 0, 2.8, 1.2, 5, -1.571), colour2)}</g>`;
  drawing += `</g>`;
  return drawing;
};

module.exports = { cloud, STONE, stones, flag, arrowSlit, tower, watcher, banner, torch, bunting, rider };
