// The parts of the clan's camp in the evening: characters in the light of the fire, a chest, lamps, trees and clouds.
const paint = require('../lib/paint.js');

const { INK, COLOURS, mix, randomNumbers, define, linear, radial, clip, box, sparkle, iconBody } = paint;

/**
 * A filter that lights a drawing. ink: width of its outline; rimX, rimY: the direction from which the rim light comes;
 * shadeX, shadeY: the direction from which the shade comes; darken: how much of darkColour covers everything; drop: how
 * far below the drawing its shadow is.
 */
const light = (options = {}) => {
  const { ink = 0, inkColour = INK, darken = 0, darkColour = '#2b1560', drop = 0 } = options;
  const { rimX = 0, rimY = 0, rim = '#fff', rimOpacity = 0.9, rimBlur = 0.6 } = options;
  const { shadeX = 0, shadeY = 0, shade = '#2b1560', shadeOpacity = 0.35, shadeBlur = 2 } = options;
  const flood = (colour, opacity, result) =>
    `<feFlood flood-color="${colour}" flood-opacity="${opacity}" result="${result}"/>`;

  // The part of the silhouette that isn't covered by a copy of it that is moved by x and y.
  const edge = (x, y, softness, colour, opacity, result) =>
    `<feOffset in="SourceAlpha" dx="${x}" dy="${y}"/><feGaussianBlur stdDeviation="${softness}" result="moved"/>` +
    flood(colour, opacity, 'colour') +
    '<feComposite in="colour" in2="moved" operator="out"/>' +
    `<feComposite in2="SourceAlpha" operator="in" result="${result}"/>`;

  const layers = ['SourceGraphic'];
  let steps = '';
  if (darken) {
    steps += flood(darkColour, darken, 'dark') + '<feComposite in2="SourceAlpha" operator="in" result="veil"/>';
    layers.push('veil');
  }
  if (shadeX || shadeY) {
    steps += edge(shadeX, shadeY, shadeBlur, shade, shadeOpacity, 'shade');
    layers.push('shade');
  }
  if (rimX || rimY) {
    steps += edge(rimX, rimY, rimBlur, rim, rimOpacity, 'rim');
    layers.push('rim');
  }
  if (ink) {
    steps += `<feGaussianBlur in="SourceAlpha" stdDeviation="${ink * 0.62}"/>`;
    steps +=
      '<feComponentTransfer result="swollen"><feFuncA type="linear" slope="14" intercept="-.75"/></feComponentTransfer>';
    steps +=
      flood(inkColour, 1, 'inkColour') + '<feComposite in="inkColour" in2="swollen" operator="in" result="ink"/>';
    layers.unshift('ink');
  }
  if (drop) {
    steps += `<feOffset in="${ink ? 'swollen' : 'SourceAlpha'}" dx="0" dy="${drop}"/>`;
    steps += `<feGaussianBlur stdDeviation="${drop * 0.5}" result="below"/>` + flood('#140c30', 0.45, 'shadowColour');
    steps += '<feComposite in="shadowColour" in2="below" operator="in" result="drop"/>';
    layers.unshift('drop');
  }
  const merge = layers.map(layer => `<feMergeNode in="${layer}"/>`).join('');
  const area = 'x="-25%" y="-25%" width="150%" height="150%" color-interpolation-filters="sRGB"';
  const write = id => `<filter id="${id}" ${area}>${steps}<feMerge>${merge}</feMerge></filter>`;
  return `url(#${define('light' + JSON.stringify(options), write)})`;
};

/** Groups drawings and applies a transform, filter, opacity, blend mode, clip path or mask to them. */
const group = (inner, { transform = '', filter = '', opacity = 1, blend = '', clip = '', mask = '' } = {}) =>
  `<g${transform ? ` transform="${transform}"` : ''}${filter ? ` filter="${filter}"` : ''}${opacity !== 1 ? ` opacity="${opacity}"` : ''}${blend ? ` style="mix-blend-mode:${blend}"` : ''}${clip ? ` clip-path="url(#${clip})"` : ''}${mask ? ` mask="url(#${mask})"` : ''}>${inner}</g>`;

/** Rays from a point; from and to: degrees, hole: where they begin, uneven: how irregular they are. */
const rays = (
  cx,
  cy,
  radius,
  count,
  colour,
  opacity,
  {
    seed = 1,
    thickness = 0.5,
    hole = 0,
    uneven = 0.6,
    from = 0,
    to = 360,
    blend = 'screen',
    fade = 1,
    strength = 1,
  } = {},
) => {
  const random = randomNumbers(seed);
  let drawing = '';
  const fill = radial(
    [[0, colour, strength], [0.35 * fade, colour, 0.55 * strength], [1, colour, 0]],
    cx,
    cy,
    radius,
    1,
  );
  for (let i = 0; i < count; i++) {
    const step = (to - from) / count;
    const angle = ((from + step * (i + 0.5) + (random() - 0.5) * uneven * step) * Math.PI) / 180;
    const halfAngle = (step * thickness * (0.5 + random() * 0.8) * Math.PI) / 360;
    const reach = radius * 1.02;
    random();
    drawing += `<path d="M${cx + Math.cos(angle) * hole} ${cy + Math.sin(angle) * hole}L${(cx + Math.cos(angle - halfAngle) * reach).toFixed(1)} ${(cy + Math.sin(angle - halfAngle) * reach).toFixed(1)}L${(cx + Math.cos(angle + halfAngle) * reach).toFixed(1)} ${(cy + Math.sin(angle + halfAngle) * reach).toFixed(1)}Z"/>`;
  }
  return `<g fill="${fill}" opacity="${opacity}" style="mix-blend-mode:${blend}">${drawing}</g>`;
};

/** A soft disc of light; core: a brighter colour in its middle. */
const glow = (cx, cy, rx, ry, colour, opacity = 1, { core = '', blend = 'screen' } = {}) =>
  `<ellipse cx="${cx}" cy="${cy}" rx="${rx}" ry="${ry}" fill="${radial(core ? [[0, core, 1], [0.25, core, 0.8], [0.5, colour, 0.5], [1, colour, 0]] : [[0, colour, 1], [0.3, colour, 0.6], [0.65, colour, 0.18], [1, colour, 0]])}" opacity="${opacity}" style="mix-blend-mode:${blend}"/>`;

/** A closed chest with its middle at x, y. Colours from top to bottom: of the wood and of the metal. */
const chest = (
  x,
  y,
  width,
  [top, middle, bottom],
  [metalTop, metal, metalBottom] = ['#fff0a8', '#ffc53d', '#c97806'],
  { filter = '' } = {},
) => {
  const gold = linear([[0, metalTop], [0.25, metal], [1, metalBottom]]);
  const ink = COLOURS.ink;
  const outline = 'M-96 -6V-34Q-96 -74 -56 -76H56Q96 -74 96 -34V-6L90 66Q89 74 80 74H-80Q-89 74 -90 66Z';
  return group(
    group(
      `<path d="${outline}" fill="${ink}" stroke="${ink}" stroke-width="11" stroke-linejoin="round"/>` +
        `<path d="${outline}" fill="${linear([[0, top], [0.5, middle], [1, bottom]])}"/>` +
        `<path d="M-90 -36Q-88 -66 -56 -69H56Q88 -66 90 -36Q60 -56 0 -56T-90 -36Z" fill="#fff" opacity=".3"/>` +
        [-1, 1]
          .map(
            side =>
              `<path d="M${side * 70} -75L${side * 66} 74H${side * 42}V-76Z" fill="${gold}" stroke="${ink}" stroke-width="4"/>` +
              `<circle cx="${side * 55}" cy="-46" r="5" fill="${metalTop}"/>` +
              `<circle cx="${side * 55}" cy="50" r="5" fill="${metalTop}"/>`,
          )
          .join('') +
        `<rect x="-96" y="-14" width="192" height="16" fill="${gold}" stroke="${ink}" stroke-width="4"/>` +
        `<path d="M-23 -26H23V14Q22 28 0 34Q-22 28 -23 14Z" fill="${gold}" stroke="${ink}" stroke-width="5" stroke-linejoin="round"/>` +
        `<circle cx="0" cy="-3" r="7" fill="${ink}"/>` +
        `<path d="M-3.5 -2H3.5L6 14H-6Z" fill="${ink}"/>`,
      { transform: `translate(${x},${y}) scale(${width / 200})` },
    ),
    { filter },
  );
};

/** An emoji with shoulders and legs. Its feet are at x, y. */
const figure = (
  name,
  x,
  y,
  height,
  {
    flip = 1,
    turn = 0,
    trousers = '#2b2140',
    trousersFront = '#3a2d57',
    shoe = '#6d3f1f',
    shoeBack = '#4a2a15',
    legBack = 6,
    legFront = -6,
    filter = '',
    arms = '',
    behind = '',
    squash = 1,
    shadow = 1,
    lift = 0,
    front = '',
    bodyScale = 1,
    shadowOpacity = 0.35,
  } = {},
) => {
  const scale = height / 46; // 32 bust + 14 legs
  const leg = (cx, angle, colour, colour2) =>
    `<g transform="translate(${cx},29) rotate(${angle})">` +
    `<rect x="-2.9" y="-2" width="5.8" height="13" rx="1.6" fill="${colour}"/>` +
    `<path d="M-3.2 10.2H3.2Q6.8 11 6.8 14H-3.2Z" fill="${colour2}"/>` +
    `<rect x="-3.2" y="13.2" width="10" height="1.2" rx=".5" fill="#2b1609"/>` +
    `</g>`;
  const inner =
    `<g transform="translate(-16,-43.5)">${behind}${arms}${leg(12, legBack, trousers, shoeBack)}${leg(20, legFront, trousersFront, shoe)}<rect x="9" y="27" width="14" height="5" rx="1.5" fill="${trousers}"/>` +
    `<g transform="translate(16,30) scale(${bodyScale}) translate(-16,-30)">${iconBody(name)}</g>${front}</g>`;
  return (
    (shadow
      ? `<ellipse cx="${x}" cy="${y}" rx="${height * 0.34 * (1 - lift / 400)}" ry="${height * 0.075}" fill="${radial([[0, '#1a1038', 0.9], [0.55, '#1a1038', 0.6], [1, '#1a1038', 0]])}" opacity="${shadowOpacity * 1.6}"/>`
      : '') +
    group(
      group(inner, {
        transform: `translate(${x},${y - lift}) rotate(${turn}) scale(${scale * flip * (2 - squash)},${scale * squash})`,
      }),
      { filter },
    )
  );
};

/** An arm from shoulder to hand, in the units of a figure (1/32 of its emoji). */
const arm = (x1, y1, x2, y2, colour, { hand = '#ffc83d', width = 5, open = 1 } = {}) =>
  `<path d="M${x1} ${y1}L${x2} ${y2}" stroke="${colour}" stroke-width="${width}" stroke-linecap="round"/>` +
  `<g transform="translate(${x2 + (x2 - x1) * 0.2},${y2 + (y2 - y1) * 0.2}) rotate(${Math.atan2(y2 - y1, x2 - x1) * 57.3 + 90})">` +
  `<rect x="-2.7" y="-2.9" width="5.4" height="5.6" rx="2.2" fill="${hand}"/>${open ? `<rect x="-2.6" y="-5.4" width="1.5" height="4" rx=".7" fill="${hand}"/>` + `<rect x="-.8" y="-6" width="1.5" height="4.4" rx=".7" fill="${hand}"/>` + `<rect x="1" y="-5.4" width="1.5" height="4" rx=".7" fill="${hand}"/>` + `<rect x="2" y="-2.6" width="2.6" height="1.5" rx=".7" fill="${hand}"/>` : `<path d="M-1 -2.4V0M1 -2.4V0" stroke="#d67504" stroke-width=".5" stroke-linecap="round"/>`}</g>`;

/** The point at t (0 to 1) of a curve from x1, y1 to x2, y2 that bends towards cx, cy. */
const curvePoint = (x1, y1, cx, cy, x2, y2, t) => [
  (1 - t) ** 2 * x1 + 2 * t * (1 - t) * cx + t * t * x2,
  (1 - t) ** 2 * y1 + 2 * t * (1 - t) * cy + t * t * y2,
];

/** Lamps on a line. */
const lamps = (
  x1,
  y1,
  x2,
  y2,
  sag,
  count,
  { colours = ['#ffd45e', '#ff8a5c', '#ffe9a0'], scale = 1, wire = '#2b1c4a' } = {},
) => {
  let drawing = `<path d="M${x1} ${y1}Q${(x1 + x2) / 2} ${(y1 + y2) / 2 + sag * 2} ${x2} ${y2}" fill="none" stroke="${wire}" stroke-width="${3 * scale}"/>`;
  for (let i = 1; i < count; i++) {
    const [x, y] = curvePoint(x1, y1, (x1 + x2) / 2, (y1 + y2) / 2 + sag * 2, x2, y2, i / count);
    const colour = colours[i % colours.length];
    drawing += glow(x, y + 12 * scale, 40 * scale, 40 * scale, colour, 0.85);
    drawing += box(x - 5 * scale, y + 1 * scale, 10 * scale, 4 * scale, 1, wire);
    drawing += `<ellipse cx="${x}" cy="${y + 13 * scale}" rx="${9 * scale}" ry="${10 * scale}" fill="${colour}" stroke="${INK}" stroke-width="${2.5 * scale}"/>`;
    drawing += `<ellipse cx="${x - 2.5 * scale}" cy="${y + 10 * scale}" rx="${3 * scale}" ry="${4.5 * scale}" fill="#fff" opacity=".85"/>`;
  }
  return drawing;
};

/** A cloud with a flat base. */
const cloud = (x, y, width, colour, opacity = 1) => {
  const random = randomNumbers(Math.round(x * 7 + y));
  let lumps = '';
  for (let i = 0; i < 6; i++) {
    const t = i / 5;
    const radius = width * (0.1 + 0.13 * Math.sin(t * 3.14)) * (0.85 + random() * 0.3);
    lumps += `<circle cx="${(x - width * 0.4 + t * width * 0.8).toFixed(1)}" cy="${(y - radius * 0.55).toFixed(1)}" r="${radius.toFixed(1)}"/>`;
  }
  const flatFoot = clip(`<rect x="${x - width}" y="${y - width}" width="${2 * width}" height="${width}"/>`);
  return (
    `<g fill="${colour}" opacity="${opacity}" clip-path="url(#${flatFoot})">${lumps}<rect x="${x - width * 0.5}" y="${y - width * 0.09}" width="${width}" height="${width * 0.1}" rx="${width * 0.045}"/>` +
    `</g>`
  );
};

/** A fir; side: 1 if the light comes from the right. */
const pine = (x, y, height, colour, light, side = 1) => {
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

/** Stars of the night sky. */
const stars = (count, seed, { x0 = 0, x1 = 1280, y0 = 0, y1 = 300, colour = '#fff', avoid } = {}) => {
  const random = randomNumbers(seed);
  let drawing = '';
  for (let i = 0; i < count; i++) {
    const x = x0 + random() * (x1 - x0);
    const y = y0 + random() * (y1 - y0);
    const size = random();
    if (avoid && avoid(x, y)) {
      continue;
    }
    drawing +=
      size > 0.8
        ? sparkle(x, y, 4 + size * 5, colour, 0.9)
        : `<circle cx="${x.toFixed(0)}" cy="${y.toFixed(0)}" r="${(0.8 + size * 1.6).toFixed(1)}" fill="${colour}" opacity="${(0.4 + size * 0.6).toFixed(2)}"/>`;
  }
  return drawing;
};

module.exports = { ...paint, light, glow, rays, chest, figure, arm, lamps, cloud, pine, stars };
