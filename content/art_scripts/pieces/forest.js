// Pieces of the forest: trunks, a burrow in an old tree, mushrooms and ferns.
const { round, mix, between, linear, circle, shape, glow } = require('../lib/battle.js');

const SUN_X = 520;

/** A trunk up to the top of the screen, lit on the side of the sun. */
const trunk = (x, y, width, colour, options = {}) => {
  const lightSide = x < SUN_X + 60 ? 1 : -1;
  const lightColour = options.bright || '#fbffc0';
  const dark = mix(colour, '#0f3a44', 0.35);
  const t = options.turn || 0;
  const top = -110;
  let drawing = '';
  const half = (dx, offX) =>
    `M${round(x + t + dx * width * 0.4)},${top}Q${round(x + dx * width * 0.34)},${round(y * 0.5)} ${round(x + dx * width * 0.5)},${round(y - width * 0.7)}Q${round(x + dx * width * 0.62)},${round(y - width * 0.2)} ${round(x + dx * width * 1.1)},${y}H${round(x + offX)}L${round(x + t + offX * 0.5)},${top}Z`;
  drawing += shape(half(-1, 0), lightSide < 0 ? dark : colour) + shape(half(1, 0), lightSide < 0 ? colour : dark);
  drawing += `<path d="M${round(x + t + lightSide * width * 0.4)},${top}Q${round(x + lightSide * width * 0.34)},${round(y * 0.5)} ${round(x + lightSide * width * 0.5)},${round(y - width * 0.7)}Q${round(x + lightSide * width * 0.62)},${round(y - width * 0.2)} ${round(x + lightSide * width * 1.1)},${y}Q${round(x + lightSide * width * 0.5)},${round(y - width * 0.3)} ${round(x + lightSide * width * 0.38)},${round(y - width * 0.7)}Q${round(x + lightSide * width * 0.22)},${round(y * 0.5)} ${round(x + t + lightSide * width * 0.3)},${top}Z" fill="${lightColour}" opacity="${options.low || 0.75}"/>`;
  for (let i = 0; i < (options.bark || 0); i++) {
    const dx = between(-0.3, 0.22);
    const y2 = between(100, y - 60);
    const height = between(24, 70);
    drawing += `<path d="M${round(x + dx * width)},${round(y2)}q${round(between(-4, 4))},${round(height / 2)} 0,${round(height)}" stroke="${dark}" stroke-width="${round(width * 0.035)}" fill="none" stroke-linecap="round" opacity=".7"/>`;
  }
  return drawing;
};

/** An old tree with a door and windows. */
const burrow = (x, y) => {
  let drawing = trunk(x, y, 150, '#4f7a58', { turn: -26, bark: 10, bright: '#f2ff9a', low: 0.9 });
  for (const [dx, dy] of [[-96, 4], [92, 6], [-40, 10], [44, 10]]) {
    drawing += `<path d="M${x + dx * 0.4},${y - 34}Q${x + dx * 0.8},${y - 12} ${x + dx * 1.5},${y + dy}H${x + dx * 0.3}Z" fill="#3d6650"/>`;
  }
  drawing += glow(x + 6, y - 62, 110, '#ffc04a', 0.85);
  drawing += `<path d="M${x - 40},${y + 2}V${y - 58}A46,46 0 0 1 ${x + 52},${y - 58}V${y + 2}Z" fill="#274a40"/>`;
  drawing += `<path d="M${x - 31},${y + 2}V${y - 56}A37,37 0 0 1 ${x + 43},${y - 56}V${y + 2}Z" fill="${linear([[0, '#ffd76a'], [1, '#fff6c0']])}"/>`;
  drawing += `<path d="M${x - 31},${y + 2}V${y - 56}A37,37 0 0 1 ${x - 12},${y - 88}V${y + 2}Z" fill="#b8643c"/>`;
  drawing += `<path d="M${x - 22},${y + 2}V${y - 78}" stroke="#8a4530" stroke-width="2.5"/>`;
  drawing += circle(x - 16, y - 38, 3, '#ffd45e');
  for (const [dx, dy, radius] of [[-34, -176, 13], [10, -214, 11]]) {
    drawing += glow(x + dx, y + dy, 44, '#ffc04a', 0.9);
    drawing += circle(x + dx, y + dy, radius + 4, '#274a40');
    drawing += circle(x + dx, y + dy, radius, '#ffe88f');
    drawing += `<path d="M${x + dx - radius},${y + dy}h${2 * radius}M${x + dx},${y + dy - radius}v${2 * radius}" stroke="#a8663a" stroke-width="2.4"/>`;
  }
  return drawing;
};

/** A toadstool. */
const mushroom = (x, y, scale, colour = '#f2545b') =>
  `<g transform="translate(${x},${y}) scale(${scale})">` +
  `<path d="M-4,0Q-3,-9 -4,-14H4Q3,-9 5,0Z" fill="#fff0d0"/>` +
  `<path d="M1,0Q2,-9 1,-14H4Q3,-9 5,0Z" fill="#d9bd86"/>` +
  `<path d="M-14,-12Q-12,-27 0,-27Q13,-27 14,-12Q0,-8 -14,-12Z" fill="${colour}"/>` +
  `<path d="M-14,-12Q-12,-27 0,-27Q-8,-22 -9,-11Z" fill="#fff" opacity=".25"/>` +
  `<circle cx="-5" cy="-20" r="2.6" fill="#fff3da"/>` +
  `<circle cx="5" cy="-17" r="3" fill="#fff3da"/>` +
  `<circle cx="1" cy="-24" r="1.6" fill="#fff3da"/>` +
  `</g>`;

const fern = (x, y, scale, colour, bright) => {
  let drawing = `<g transform="translate(${round(x)},${round(y)}) scale(${scale})">`;
  for (const dx of [-62, -36, -12, 14, 38, 62]) {
    let outline = '';
    for (let i = 1; i < 8; i++) {
      const t = i / 8;
      const length = 11 * (1 - t * 0.75);
      const y2 = -44 * t;
      outline += `M0,${round(y2)}q${round(-length * 0.6)},${round(-length * 0.5)} ${round(-length)},${round(-length * 0.1)}q${round(length * 0.5)},${round(length * 0.5)} ${round(length)},${round(length * 0.35)}M0,${round(y2)}q${round(length * 0.6)},${round(-length * 0.5)} ${round(length)},${round(-length * 0.1)}q${round(-length * 0.5)},${round(length * 0.5)} ${round(-length)},${round(length * 0.35)}`;
    }
    drawing += `<g transform="rotate(${dx})">`;
    drawing += `<path d="${outline}" fill="${dx * (x < SUN_X ? 1 : -1) > 0 ? bright : colour}"/>`;
    drawing += `<path d="M0,0V-46" stroke="${colour}" stroke-width="1.6"/>`;
    drawing += `</g>`;
  }
  return drawing + '</g>';
};

module.exports = { SUN_X, trunk, burrow, mushroom, fern };
