// Draws the screens before and after a battle: the two realms that meet in the versus window, the gauge between them,
// and the hill after the battle, in the evening sun or in the rain.
const paint = require('./lib/paint.js');
const { writeDrawings } = require('./lib/content.js');

const {
  COLOURS, INK, box, circle, clipTo, ellipse, icon, linear, mix, radial, randomNumbers, round, shape, softCloud,
  sparkle, title, squareArea,
} = paint;

const glow = (x, y, width, height, colour, opacity = 1) => {
  const light = radial([
    [0, colour, 1],
    [0.25, colour, 0.62],
    [0.5, colour, 0.28],
    [0.75, colour, 0.08],
    [1, colour, 0],
  ]);
  return ellipse(x, y, width, height, light, `opacity="${opacity}"`);
};
const rays = (x, y, radius, count, colour, opacity, from = 0) => {
  const random = randomNumbers(count);
  let outline = '';
  for (let i = 0; i < count; i++) {
    const angle = ((i + random() * 0.3) / count) * 2 * Math.PI;
    const halfAngle = (Math.PI / count) * (0.35 + random() * 0.3);
    const point = (turn, distance) => `${round(x + distance * Math.cos(turn))} ${round(y + distance * Math.sin(turn))}`;
    outline += `M${point(angle, from)}L${point(angle - halfAngle, radius)}L${point(angle + halfAngle, radius)}Z`;
  }
  return shape(
    outline, radial([[0, colour, 1], [0.5, colour, 0.5], [1, colour, 0]], x, y, radius, true), `opacity="${opacity}"`,
  );
};

// ---------- the two realms. They extend beyond the screen of 1280 x 720 on both sides

const border = y => 705 - y * 0.17; // the x of the slanted border between them
const BEYOND = 300;
const FEET = 408;

const tower = (x, y, width, height, [wall, lit, roof, litRoof]) => {
  const top = y - height;
  const point = `${x} ${top - width * 1.25}`;
  return (
    box(x - width / 2, top, width, height, 0, wall) +
    box(x + width * 0.18, top, width * 0.32, height, 0, lit) +
    shape(`M${x - width * 0.68} ${top + 2}L${point}L${x + width * 0.68} ${top + 2}Z`, roof) +
    shape(`M${point}L${x + width * 0.68} ${top + 2}H${x + width * 0.12}Z`, litRoof) +
    box(x - width * 0.1, top + width * 0.35, width * 0.2, width * 0.42, width * 0.1, roof)
  );
};

const stand = (x, colour, light) => {
  const dark = amount => mix(colour, INK, amount);
  const bright = amount => mix(colour, '#ffffff', amount);
  return (
    glow(x, FEET + 6, 260, 74, light, 0.75) +
    ellipse(x, FEET + 20, 176, 36, INK) +
    shape(
      `M${x - 170} ${FEET + 2}a170 32 0 0 1 340 0v14a170 32 0 0 1 -340 0z`, linear([[0, dark(0.35)], [1, dark(0.65)]]),
    ) +
    ellipse(x, FEET, 170, 32, linear([[0, bright(0.15)], [1, bright(0.55)]])) +
    ellipse(x, FEET, 140, 25, dark(0.2)) +
    ellipse(x, FEET + 1, 134, 23, linear([[0, dark(0.05)], [1, bright(0.4)]])) +
    ellipse(x, FEET + 2, 96, 15, '#120a2a', 'opacity=".4"')
  );
};

const night = () =>
  box(
    -BEYOND, 420, 1280 + 2 * BEYOND, 300, 0, linear([[0, '#120a2a', 0], [0.3, '#120a2a', 0.5], [1, '#120a2a', 0.86]]),
  );

const sparks = (colour, from, to, stars) => {
  const random = randomNumbers(from + 11);
  let drawing = '';
  for (let i = 0; i < 46; i++) {
    const [x, y, size] = [from + random() * (to - from), 90 + random() * 330, 2 + random() * 4];
    drawing += stars
      ? sparkle(x, y, size * 2.2, colour, 0.8)
      : circle(x, y, size * 0.8, colour, 'opacity=".9"') + circle(x, y, size * 0.4, '#fff3c0');
  }
  return drawing;
};

const leftRealm = () => {
  const colours = ['#2a6cc4', '#58a6ea', '#2057a8', '#4a94e0'];
  const x = 250;
  let drawing = box(
    -BEYOND, 0, 1280, 720, 0,
    radial([[0, '#8fe0ff'], [0.3, '#3fa7f5'], [0.65, '#2160b8'], [1, '#152c70']], x, 290, 800, true),
  );
  drawing += rays(x, 270, 860, 26, '#d6f4ff', 0.42);
  for (const [cloudX, seed] of [[-180, 5], [60, 3], [500, 9]])
    drawing += softCloud(cloudX, 410, 230, 190, ['#3c8ede', '#62b0f2', '#a4defe'], seed);
  let town = '';
  for (const [towerX, width, height] of [
    [-230, 60, 170],
    [-120, 44, 230],
    [60, 56, 200],
    [128, 40, 120],
    [400, 40, 110],
    [470, 50, 170],
  ])
    town += tower(towerX, 420, width, height, colours);
  town += box(-BEYOND, 345, 960, 100, 0, colours[0]);
  for (let i = 0; i < 24; i++) town += box(-BEYOND + i * 40, 331, 24, 18, 0, colours[0]);
  drawing += `<g opacity=".8">${town}</g>`;
  const ridge = `M-${BEYOND} 420Q-60 440 60 412Q190 386 330 402T720 394`;
  drawing += shape(
    `${ridge}V720H-${BEYOND}Z`, linear([[0, '#79d06a'], [0.25, '#2f9a5e'], [1, '#123f6a']], 0, 390, 0, 600, true),
  );
  drawing += shape(ridge, 'none', 'stroke="#dcffb0" stroke-width="5" opacity=".75"');
  drawing +=
    sparks('#e4fbff', -BEYOND, 660, true) +
    glow(x, 250, 240, 230, '#ffffff', 0.5) +
    stand(x, '#3fa7f5', '#bff0ff') +
    night();
  return clipTo(drawing, shape(`M-${BEYOND} 0H${border(0)}L${border(720)} 720H-${BEYOND}Z`, '#000'));
};

const bat = (x, y, scale) =>
  shape(
    `M${x} ${y + scale * 0.34}Q${x - scale * 0.12} ${y + scale * 0.1} ${x - scale * 0.42} ${y + scale * 0.24}Q${x - scale * 0.5} ${y} ${x - scale} ${y + scale * 0.06}Q${x - scale * 0.7} ${y - scale * 0.42} ${x - scale * 0.2} ${y - scale * 0.2}L${x - scale * 0.14} ${y - scale * 0.4}L${x} ${y - scale * 0.26}L${x + scale * 0.14} ${y - scale * 0.4}L${x + scale * 0.2} ${y - scale * 0.2}Q${x + scale * 0.7} ${y - scale * 0.42} ${x + scale} ${y + scale * 0.06}Q${x + scale * 0.5} ${y} ${x + scale * 0.42} ${y + scale * 0.24}Q${x + scale * 0.12} ${y + scale * 0.1} ${x} ${y + scale * 0.34}Z`,
    '#4a1040', 'opacity=".85"',
  );

const rightRealm = () => {
  const colours = ['#7a1c48', '#c23a56', '#561240', '#a52a50'];
  const x = 1028;
  const end = 1280 + BEYOND;
  let drawing = box(
    500, 0, end - 500, 720, 0,
    radial([[0, '#ffb08a'], [0.28, '#f2545b'], [0.62, '#8e1f4c'], [1, '#3b1245']], x, 290, 800, true),
  );
  drawing += rays(x, 270, 860, 26, '#ffd0a8', 0.4);
  for (const [cloudX, seed] of [[1460, 6], [1230, 4], [790, 7]])
    drawing += softCloud(cloudX, 410, 230, 190, ['#7c1f4c', '#a8325a', '#e0605f'], seed, -1);
  let town = '';
  for (const [towerX, width, height] of [
    [842, 50, 180],
    [908, 38, 120],
    [1150, 40, 110],
    [1226, 58, 210],
    [1390, 44, 240],
    [1510, 60, 170],
  ])
    town += tower(towerX, 420, width, height, colours);
  town += box(540, 345, end - 540, 100, 0, colours[0]);
  for (let i = 0; i < 27; i++) town += shape(`M${540 + i * 40} 347l12 -24l12 24z`, colours[0]);
  drawing +=
    `<g opacity=".85">${town}</g>` + bat(1172, 138, 34) + bat(1212, 176, 22) + bat(868, 300, 24) + bat(1420, 120, 30);
  const ridge = `M500 398Q820 386 960 402T1280 416T${end} 396`;
  drawing += shape(
    `${ridge}V720H500Z`, linear([[0, '#c2574f'], [0.25, '#7b2750'], [1, '#2f1140']], 0, 390, 0, 600, true),
  );
  drawing += shape(ridge, 'none', 'stroke="#ffc890" stroke-width="5" opacity=".75"');
  drawing +=
    sparks('#ffb04a', 700, end, false) +
    glow(x, 250, 240, 230, '#ffe0b0', 0.5) +
    stand(x, '#f2545b', '#ffd09a') +
    night();
  return clipTo(drawing, shape(`M${end} 0H${border(0)}L${border(720)} 720H${end}Z`, '#000'));
};

const lightning = () => {
  const random = randomNumbers(4);
  const points = [];
  for (let i = 0; i <= 13; i++)
    points.push([border(-30 + i * 60) + (i % 2 ? 1 : -1) * (13 + random() * 17), -30 + i * 60]);
  const bolt = `M${points.map(point => point.map(round).join(' ')).join('L')}`;
  const line = (outline, colour, width, attributes = '') =>
    shape(outline, 'none', `stroke="${colour}" stroke-width="${width}" stroke-linejoin="miter" ${attributes}`);
  let drawing = '';
  for (let i = 9; i > 0; i--) drawing += line(bolt, '#fff2a0', 24 + i * 8, 'opacity=".07" stroke-linecap="round"');
  drawing += line(bolt, '#ffc53d', 24, 'opacity=".95"') + line(bolt, '#fff6c0', 14) + line(bolt, '#fff', 7);
  for (let i = 2; i < 13; i += 2) {
    const side = i % 4 ? 1 : -1;
    const branch = `M${points[i].map(round).join(' ')}l${side * 34} ${round(14 + random() * 14)}l${side * 6} -16l${side * 38} 24`;
    drawing += line(branch, '#ffd24a', 8, 'opacity=".9"') + line(branch, '#fff', 3.4);
  }
  return drawing;
};

const burst = () => {
  const random = randomNumbers(9);
  let outline = '';
  for (let i = 0; i < 28; i++) {
    const angle = (i / 28) * Math.PI * 2;
    const radius = i % 2 ? 112 : 150 + random() * 26;
    outline += `${i ? 'L' : 'M'}${round(Math.cos(angle) * radius)} ${round(Math.sin(angle) * radius * 0.86)}`;
  }
  const gold = linear([[0, '#ffffff'], [0.45, '#fff6d8'], [0.55, '#ffd24a'], [1, '#ff8f1c']]);
  return (
    shape(`${outline}Z`, INK, `stroke="${INK}" stroke-width="13" stroke-linejoin="round"`) +
    shape(`${outline}Z`, radial([[0, '#ffffff'], [0.4, '#fff0a0'], [0.75, '#ffc53d'], [1, '#f08a1d']])) +
    title('VS', -3, 56, 158, { fill: gold, outline: 0.2, turn: -7 })
  );
};

// The needle rotates around a point below the panel. This point is also the centre of the hub, so the needle's end
// always touches the hub. Each of the four fields is 16.5 degrees wide.
const HUB_RADIUS = 66;
const gauge = () => {
  const radius = 190;
  const point = (degrees, distance) =>
    `${round(Math.sin((degrees * Math.PI) / 180) * distance)} ${round(-Math.cos((degrees * Math.PI) / 180) * distance)}`;
  const arc = (from, to, colour, radius, width, attributes = '') =>
    shape(
      `M${point(from, radius)}A${radius} ${radius} 0 0 1 ${point(to, radius)}`, 'none',
      `stroke="${colour}" stroke-width="${width}" ${attributes}`,
    );
  const side = 124;
  const panel = `M${-side} -${radius - 40}Q${-side} -${radius + 12} ${-side + 34} -${radius + 20}Q0 -${radius + 58} ${side - 34} -${radius + 20}Q${side} -${radius + 12} ${side} -${radius - 40}V-46Q${side} -22 ${side - 24} -22H${-side + 24}Q${-side} -22 ${-side} -46Z`;
  let drawing = shape(
    panel, linear([[0, '#4a3b80'], [1, COLOURS.night2]]), `stroke="${INK}" stroke-width="8" stroke-linejoin="round"`,
  );
  drawing += arc(-34.5, 34.5, INK, radius, 40);
  [['#62c83c', -33], ['#b7d43a', -16.5], ['#ffc53d', 0], ['#f2545b', 16.5]].forEach(([colour, from]) => {
    drawing +=
      arc(from + 0.4, from + 16.1, colour, radius, 30) +
      arc(from + 0.4, from + 16.1, '#fff', radius + 10, 5, 'opacity=".4"');
  });
  const hubBottom = 26;
  const hubSide = Math.sqrt(HUB_RADIUS ** 2 - hubBottom ** 2);
  drawing += shape(
    `M${-hubSide} -${hubBottom}A${HUB_RADIUS} ${HUB_RADIUS} 0 0 1 ${hubSide} -${hubBottom}Z`,
    linear([[0, '#7a68c0'], [1, '#4a3b80']]), `stroke="${INK}" stroke-width="8" stroke-linejoin="round"`,
  );
  drawing += arc(-50, 50, '#fff', HUB_RADIUS - 9, 4, 'opacity=".35" stroke-linecap="round"');
  return drawing;
};

const needle = () => {
  const outline = `M0 -186L9 -${HUB_RADIUS + 7}H-9Z`;
  return (
    shape(outline, INK, `stroke="${INK}" stroke-width="9" stroke-linejoin="round"`) +
    shape(outline, '#fff', 'stroke="#fff" stroke-width="1.5" stroke-linejoin="round"')
  );
};

// ---------- the hill after the battle

// The id of a filter that gives the landscape the colours of the night.
const NIGHT = 'night';
const inNight = drawing => {
  paint.defineFilter(NIGHT, '<feColorMatrix values=".26 .1 .04 0 .15 .08 .3 .06 0 .18 .08 .1 .4 0 .36 0 0 0 1 0"/>');
  return `<g filter="url(#${NIGHT})">${drawing}</g>`;
};
const tree = (x, y, size, name, light) =>
  ellipse(x, y + size * 0.46, size * 0.36, size * 0.07, '#2a1560', 'opacity=".3"') +
  (light
    ? icon(name, x, y, size) + glow(x + light * size * 0.2, y - size * 0.2, size * 0.3, size * 0.35, '#fff0a0', 0.4)
    : inNight(icon(name, x, y, size)));

const ABOVE = 700; // how far the sky continues above the screen, for tablets and portrait windows
const hill = ({ sky, sun, light, ray, clouds, hanging = [], cloudColours, castle, far, middle, near, edge, isWon }) => {
  const [x, y] = [420, 400];
  const random = randomNumbers(8);
  const [from, to] = [-BEYOND, 1280 + BEYOND];
  const totalWidth = to - from;
  let drawing = box(from, -ABOVE, totalWidth, ABOVE + 1, 0, sky[0][1]) + box(from, 0, totalWidth, 720, 0, linear(sky));
  drawing +=
    glow(x, y, 620, 470, sun, 1) + glow(x, y, 250, 200, light, 1) + rays(x, y, 1300, 26, ray, isWon ? 0.75 : 0.25, 60);
  for (const [cloudX, cloudY, width, seed] of clouds)
    drawing += softCloud(cloudX, cloudY, width, width * 0.66, cloudColours, seed, cloudX < x ? 1 : -1);
  // These clouds are upside down at the top of the image, and lit from below.
  for (const [cloudX, width, height, seed] of hanging)
    drawing += `<g transform="translate(${cloudX},-30) scale(1,-1)">${softCloud(0, 0, width, height, cloudColours, seed, cloudX < x ? 1 : -1)}</g>`;
  if (hanging.length)
    drawing += box(
      from, -ABOVE, totalWidth, ABOVE + 130, 0,
      linear([[(ABOVE - 18) / (ABOVE + 130), cloudColours[0]], [1, cloudColours[0], 0]]),
    );
  for (const dy of [-270, -500]) {
    for (const [cloudX, width, height, seed] of hanging)
      drawing += `<g transform="translate(${cloudX - dy / 3},${dy}) scale(1,-1)" opacity=".3">${softCloud(0, 0, width, height * 0.7, cloudColours, seed, cloudX < x ? 1 : -1)}</g>`;
    if (hanging.length)
      drawing += box(from, dy - 230, totalWidth, 260, 0, linear([[0.8, cloudColours[0]], [1, cloudColours[0], 0]]));
  }
  const ridge = (path, colours, line, width) =>
    shape(`${path}V720H${from}Z`, linear(colours)) +
    shape(path, 'none', `stroke="${line}" stroke-width="${width}" opacity=".7"`);
  drawing += ridge(
    `M${from} 440Q-120 380 0 452Q150 350 330 430Q520 340 700 430Q900 330 1080 420Q1200 370 1320 410T${to} 400`, far,
    edge, 3,
  );
  drawing += isWon ? icon('castle', ...castle) : inNight(icon('castle', ...castle));
  drawing += ridge(`M${from} 470Q-140 500 0 510Q260 420 560 490Q860 420 1280 500T${to} 470`, middle, edge, 4);
  for (const [treeX, treeY, size, name] of [
    [-200, 420, 130, 'evergreen-tree'],
    [-90, 440, 110, 'deciduous-tree'],
    [60, 446, 110, 'deciduous-tree'],
    [672, 446, 84, 'evergreen-tree'],
    [1236, 434, 100, 'deciduous-tree'],
    [1390, 424, 130, 'evergreen-tree'],
    [1500, 430, 110, 'deciduous-tree'],
  ]) {
    drawing += tree(treeX, treeY, size, name, isWon ? (treeX < x ? 1 : -1) : 0);
  }
  drawing += ridge(`M${from} 570Q-100 640 0 606Q420 540 860 612T${to} 610`, near, edge, 5);
  for (let i = 0; i < 46; i++) {
    const [grassX, grassY, size] = [from + random() * totalWidth, 628 + random() * 80, 0.6 + random() * 0.6];
    drawing += `<path transform="translate(${round(grassX)},${round(grassY)}) scale(${round(size)})" d="M-16 0Q-14 -16 -20 -24Q-8 -18 -5 -4Q-4 -24 2 -34Q6 -20 5 -4Q10 -18 20 -22Q14 -12 15 0Z" fill="${mix(near[1][1], random() < 0.5 ? '#143020' : edge, 0.3)}"/>`;
  }
  for (let i = 0; isWon && i < 22; i++)
    drawing += icon(
      random() < 0.5 ? 'blossom' : 'white-flower', from + random() * totalWidth, 632 + random() * 70, 16 + random() * 10,
    );
  const dusk = radial(
    [[0, '#1a1048', 0], [0.62, '#1a1048', 0], [1, '#1a1048', isWon ? 0.55 : 0.8]], 560, 380, 1050, true,
  );
  drawing += box(from, -ABOVE, totalWidth, 720 + ABOVE, 0, dusk);
  // Windows that are even taller show this colour above the image.
  const top = hanging.length ? cloudColours[0] : sky[0][1];
  return drawing + box(from, -ABOVE, totalWidth, 160, 0, linear([[0, top], [1, top, 0]]));
};

const won = () =>
  hill({
    sky: [[0, '#3b55c9'], [0.28, '#7c6fe0'], [0.48, '#ff9fa0'], [0.6, '#ffd48a']],
    sun: '#ffd36b',
    light: '#fff8d8',
    ray: '#fff3b0',
    edge: '#ffe9a0',
    isWon: true,
    castle: [800, 398, 112],
    cloudColours: ['#ef9fbc', '#fbc0cb', '#fff0e2'],
    clouds: [[-160, 250, 120, 2], [106, 200, 96, 3], [800, 250, 76, 5], [1180, 330, 110, 6], [1440, 220, 120, 8]],
    far: [[0, '#b77bc4'], [1, '#e89a9a']],
    middle: [[0, '#7fb069'], [1, '#4a8f5a']],
    near: [[0, '#a6dd52'], [0.2, '#62b83c'], [1, '#1f6a45']],
  });

const lost = () =>
  hill({
    sky: [[0, '#1a1a52'], [0.3, '#343480'], [0.5, '#5a5aa8'], [0.62, '#8a8ac8']],
    sun: '#8fa8ff',
    light: '#dce4ff',
    ray: '#c0ccff',
    edge: '#a8b8ff',
    isWon: false,
    castle: [592, 398, 96],
    cloudColours: ['#29275e', '#3b3980', '#8f9be6'],
    clouds: [[-170, 330, 110, 2], [60, 312, 90, 3], [640, 276, 84, 4], [1190, 300, 84, 6], [1440, 330, 110, 8]],
    hanging: [
      [-240, 190, 180, 2],
      [330, 220, 130, 5],
      [1330, 200, 205, 8],
      [860, 210, 160, 9],
      [40, 210, 210, 3],
      [610, 190, 180, 4],
      [1110, 210, 146, 6],
      [1540, 180, 165, 7],
    ],
    far: [[0, '#3c3c7c'], [1, '#5a5a9c']],
    middle: [[0, '#2f5a6c'], [1, '#24485c']],
    near: [[0, '#3f7a68'], [0.2, '#2c5c58'], [1, '#16304a']],
  });

// ---------- fireworks and other things in the air after a victory

const firework = (colour, secondColour) => () => {
  let drawing = glow(0, 0, 84, 84, colour, 0.5);
  for (let i = 0; i < 14; i++) {
    const [cos, sin] = [Math.cos((i * Math.PI) / 7 + 0.2), Math.sin((i * Math.PI) / 7 + 0.2)];
    const distance = i % 2 ? 62 : 45;
    const ray = `M${round(cos * distance * 0.35)} ${round(sin * distance * 0.35)}L${round(cos * distance - sin * 3.4)} ${round(sin * distance + cos * 3.4)}L${round(cos * distance + sin * 3.4)} ${round(sin * distance - cos * 3.4)}Z`;
    drawing +=
      shape(ray, i % 2 ? colour : secondColour) +
      circle(cos * distance, sin * distance, i % 2 ? 5 : 4, i % 2 ? secondColour : '#fff');
  }
  return drawing + sparkle(0, 0, 19, '#fff');
};

const paper = (colour, outline) => () =>
  outline
    ? shape(outline, 'none', `stroke="${colour}" stroke-width="5" stroke-linecap="round"`)
    : box(-9, -15, 18, 30, 4, colour);

const drop = () => box(-2, -24, 4, 48, 2, linear([[0, '#dce4ff', 0], [0.4, '#dce4ff', 0.8], [1, '#ffffff', 1]]));

const pictures = {
  left: { draw: leftRealm, size: 900, area: { left: -BEYOND, width: 1010 } },
  right: { draw: rightRealm, size: 900, area: { left: 570, width: 1010 } },
  lightning: { draw: lightning, size: 900, area: { left: 500, width: 300 } },
  versus: { draw: burst, size: 500, area: { left: -190, top: -165, width: 380, height: 330 } },
  gauge: { draw: gauge, size: 340, area: { left: -130, top: -242, width: 260, height: 226 } },
  needle: { draw: needle, size: 198, area: { left: -20, top: -196, width: 40, height: 132 } },
  won: { draw: won, size: 1497, area: { left: -BEYOND, top: -ABOVE, width: 1280 + 2 * BEYOND, height: 720 + ABOVE } },
  lost: { draw: lost, size: 1497, area: { left: -BEYOND, top: -ABOVE, width: 1280 + 2 * BEYOND, height: 720 + ABOVE } },
  firework1: { draw: firework('#ff8ac0', '#ffe27a'), size: 230, area: squareArea(86) },
  firework2: { draw: firework('#8fe4ff', '#ffffff'), size: 230, area: squareArea(86) },
  firework3: { draw: firework('#ffe27a', '#ff9f6c'), size: 230, area: squareArea(86) },
  drop: { draw: drop, size: 48, area: squareArea(25) },
  paper1: { draw: paper('#ffc53d'), size: 40, area: squareArea(18) },
  paper2: { draw: paper('#3fa7f5'), size: 40, area: squareArea(18) },
  paper3: { draw: paper('#62c83c', 'M-12 4Q-7 -10 0 0T12 -4'), size: 40, area: squareArea(18) },
  paper4: { draw: paper('#f2545b'), size: 40, area: squareArea(18) },
  paper5: { draw: paper('#b45cff', 'M-12 -4Q-6 10 0 0T12 4'), size: 40, area: squareArea(18) },
};
writeDrawings('fights', 'Sprites/Fights/', pictures, {
  crown: { icon: 'emoji:crown', size: 220, ink: 7 },
  star: { icon: 'emoji:star', size: 64, ink: 4 },
});
