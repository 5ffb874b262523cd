// Draws what the lobby greets the player with: the land behind everything, and the chapters of the campaign, wide for the one
// that is open and narrow for the others.
const fs = require('fs');
const path = require('path');
const {
  randomNumbers, start, svgFile, linear, radial, box, circle, ellipse, shape, sparkle, icon, glow, rays, puff, portal, rimFilter,
  outlineFilter, roundTree, pine, figure,
} = require('./lib/lobby.js');
const { writePictures } = require('./lib/content.js');
const { drawBody } = require('./lib/bodies.js');
const cast = require('./cast/index.js');

let random = randomNumbers(14);

function snow(x, y, width, height) {
  let t = box(x, y, width, height, 0, linear([[0, '#2b3f9a'], [0.5, '#6fa8ee'], [0.7, '#dff2ff']]));
  t += shape(
    `M${x - 20} ${y + height * 0.3}Q${x + width * 0.4} ${y + height * 0.02} ${x + width + 20} ${y + height * 0.22}Q${x + width * 0.5} ${y + height * 0.14} ${x - 20} ${y + height * 0.42}Z`,
    '#8affd8',
    'opacity=".6"',
  );
  t += shape(
    `M${x - 30} ${y + height * 0.7}L${x + width * 0.42} ${y + height * 0.24}L${x + width + 40} ${y + height * 0.7}Z`,
    '#7f9fdc',
  );
  t += shape(
    `M${x + width * 0.42} ${y + height * 0.24}L${x + width * 0.62} ${y + height * 0.7}H${x + width + 40}Z`,
    '#a9c6f2',
  );
  t += shape(
    `M${x + width * 0.2} ${y + height * 0.4}L${x + width * 0.42} ${y + height * 0.24}L${x + width * 0.72} ${y + height * 0.41}L${x + width * 0.56} ${y + height * 0.39}L${x + width * 0.44} ${y + height * 0.46}L${x + width * 0.32} ${y + height * 0.38}Z`,
    '#fff',
  );
  t += shape(
    `M${x} ${y + height * 0.64}Q${x + width * 0.5} ${y + height * 0.55} ${x + width} ${y + height * 0.66}V${y + height}H${x}Z`,
    linear([[0, '#ffffff'], [1, '#a9c8ee']]),
  );
  const isWide = width > height;
  if (isWide) {
    t += icon('castle', x + width * 0.42, y + height * 0.5, width * 0.3);
    t += shape(
      `M${x} ${y + height * 0.7}Q${x + width * 0.3} ${y + height * 0.62} ${x + width * 0.62} ${y + height * 0.7}T${x + width} ${y + height * 0.68}V${y + height}H${x}Z`,
      linear([[0, '#ffffff'], [1, '#8fb4e6']]),
    );
    t += shape(`M${x + width * 0.4} ${y + height * 0.62}Q${x + width * 0.5} ${y + height * 0.68} ${x + width * 0.36} ${y + height * 0.78}T${x + width * 0.44} ${y + height}H${x + width * 0.76}Q${x + width * 0.5} ${y + height * 0.8} ${x + width * 0.52} ${y + height * 0.74}T${x + width * 0.44} ${y + height * 0.62}Z`, '#b7cff0', 'opacity=".8"');
  }
  const pines = [[0.12, 0.66, 0.8], [0.86, 0.7, 0.95], [0.3, 0.64, 0.5]];
  if (isWide) pines.push([0.05, 0.74, 1.5], [0.22, 0.7, 1], [0.62, 0.66, 0.7], [0.7, 0.67, 0.85], [0.95, 0.72, 1.3]);
  for (const [dx, dy, s] of pines) {
    t += pine(x + width * dx, y + height * dy, s, '#a8cfe6', { dark: '#5a86b8', light: '#ffffff', shadowOpacity: 0.2 });
  }
  if (!isWide) t += icon('castle', x + width * 0.55, y + height * 0.55, width * 0.5);
  for (let i = 0; i < 40; i++) t += circle(x + random() * width, y + random() * height, 1 + random() * 2.4, '#fff', 'opacity=".75"');
  return t;
}

function lava(x, y, width, height) {
  const isWide = width > height;
  const c = x + width * (isWide ? 0.5 : 0.56);
  const w = isWide ? 2 : 1;
  const top = y + height * 0.32;
  let t = box(x, y, width, height, 0, linear([[0, '#2a1450'], [0.35, '#a0305a'], [0.6, '#ff8a4a'], [0.75, '#ffd06a']]));
  t += glow(c, top, 120 * w, 110 * w, '#ffd24a', 1) + rays(c, top, 170 * w, 20, '#ffe9a0', 0.4);
  t += puff(c + 4, y + height * 0.13, 0.8 * w, '#4a2450', '#6d3560', '#a04a66') + puff(c - 34 * w, y + height * 0.22, 0.5 * w, '#4a2450', '#6d3560', '#a04a66', 0.8);
  for (const [dx, size] of [[-0.42, 0.5], [0.44, 0.42]]) {
    const at = c + dx * width;
    t += shape(`M${at - 120 * size * w} ${y + height * 0.78}L${at} ${y + height * (0.72 - size * 0.5)}L${at + 120 * size * w} ${y + height * 0.78}Z`, '#7a2f62', 'opacity=".8"');
  }
  t += shape(
    `M${c - 110 * w} ${y + height * 0.8}Q${c - 40 * w} ${y + height * 0.6} ${c - 20 * w} ${top}H${c + 20 * w}Q${c + 40 * w} ${y + height * 0.6} ${c + 110 * w} ${y + height * 0.8}Z`,
    linear([[0, '#9a4a66'], [1, '#3f1d4a']]),
  );
  t += shape(`M${c + 4 * w} ${top}H${c + 20 * w}Q${c + 40 * w} ${y + height * 0.6} ${c + 110 * w} ${y + height * 0.8}H${c + 40 * w}Q${c + 20 * w} ${y + height * 0.55} ${c + 4 * w} ${top}Z`, '#2f1440', 'opacity=".45"');
  t += shape(
    `M${c - 20 * w} ${top}H${c + 20 * w}L${c + 22 * w} ${top + height * 0.1}L${c + 13 * w} ${top + height * 0.06}L${c + 8 * w} ${top + height * 0.24}L${c} ${top + height * 0.09}L${c - 8 * w} ${top + height * 0.15}L${c - 14 * w} ${top + height * 0.05}L${c - 22 * w} ${top + height * 0.09}Z`,
    linear([[0, '#fff3a0'], [1, '#ff9a2c']]),
  );
  t += shape(
    `M${x} ${y + height * 0.72}Q${c} ${y + height * 0.66} ${x + width} ${y + height * 0.73}V${y + height}H${x}Z`,
    linear([[0, '#5a2a5a'], [1, '#2a1236']]),
  );
  const river = `M${c + 6 * w} ${y + height * 0.69}Q${c + 30 * w} ${y + height * 0.76} ${c - 16 * w} ${y + height * 0.82}T${c} ${y + height + 10}`;
  t += shape(river, 'none', `stroke="#a0305a" stroke-width="${20 * w}" stroke-linecap="round"`) + shape(river, 'none', `stroke="#ff9a2c" stroke-width="${13 * w}" stroke-linecap="round"`);
  t += shape(river, 'none', `stroke="#fff0a0" stroke-width="${5 * w}" stroke-linecap="round"`);
  for (const [dx, dy, size] of [[0.08, 0.8, 1.2], [0.2, 0.92, 0.8], [0.86, 0.84, 1], [0.94, 0.95, 1.4]]) {
    const [X, Y, k] = [x + width * dx, y + height * dy, size * (isWide ? 1.5 : 0.8)];
    t += shape(`M${X - 24 * k} ${Y}L${X - 14 * k} ${Y - 22 * k}L${X + 4 * k} ${Y - 28 * k}L${X + 22 * k} ${Y - 10 * k}L${X + 26 * k} ${Y}Z`, '#3a1a4a') + shape(`M${X - 14 * k} ${Y - 22 * k}L${X + 4 * k} ${Y - 28 * k}L${X + 2 * k} ${Y - 12 * k}Z`, '#c0607a');
  }
  for (let i = 0; i < 30; i++) t += circle(x + random() * width, y + height * (0.1 + random() * 0.8), 1 + random() * 2, '#ffd06a', 'opacity=".8"');
  return t;
}

function forest(x, y, width, height) {
  const mx = x + width * 0.52;
  const my = y + height * 0.36;
  let t = box(x, y, width, height, 0, linear([[0, '#2a8fc4'], [0.3, '#8fe0d0'], [0.5, '#fff3a8']]));
  t += glow(mx, my, 280, 240, '#fff6b0', 1) + rays(mx, my, 420, 20, '#fffbd8', 0.5, 0.42, 0.12);
  for (let i = 0; i < 17; i++) {
    t += pine(x + (i * width) / 16, y + height * 0.52 + Math.sin(i * 2) * 6, 0.75 + random() * 0.35, '#8fd0a0', {
      dark: '#5fae98',
      light: '#f4f8b0',
      shadow: 0,
    });
  }
  t += shape(
    `M${x} ${y + height * 0.53}Q${x + width * 0.5} ${y + height * 0.47} ${x + width} ${y + height * 0.52}V${y + height}H${x}Z`,
    linear([[0, '#d8f07a'], [1, '#6cc25a']]),
  );
  for (const [dx, W] of [[0.16, 9], [0.35, 11], [0.42, 7], [0.66, 8], [0.75, 12], [0.9, 10]]) {
    t += shape(
      `M${x + width * dx - W * 0.4} ${y}L${x + width * dx - W * 0.8} ${y + height * 0.56}Q${x + width * dx} ${y + height * 0.545} ${x + width * dx + W * 0.8} ${y + height * 0.56}L${x + width * dx + W * 0.4} ${y}Z`,
      linear([[0, '#5fb08c'], [1, '#7fc48a']]),
    );
    t += shape(
      dx < 0.56
        ? `M${x + width * dx + W * 0.1} ${y}L${x + width * dx + W * 0.4} ${y + height * 0.553}L${x + width * dx + W * 0.8} ${y + height * 0.56}L${x + width * dx + W * 0.4} ${y}Z`
        : `M${x + width * dx - W * 0.1} ${y}L${x + width * dx - W * 0.4} ${y + height * 0.553}L${x + width * dx - W * 0.8} ${y + height * 0.56}L${x + width * dx - W * 0.4} ${y}Z`,
      '#f6f8b0',
      'opacity=".8"',
    );
  }
  t += portal(mx, y + height * 0.55, 0.82);

  // trunks, mid
  const trunk = (X, W, colour, l) =>
    shape(
      `M${X - W * 0.5} ${y - 10}Q${X - W * 0.36} ${y + height * 0.35} ${X - W * 0.8} ${y + height * 0.63}Q${X} ${y + height * 0.6} ${X + W * 0.85} ${y + height * 0.63}Q${X + W * 0.36} ${y + height * 0.35} ${X + W * 0.55} ${y - 10}Z`,
      colour,
    ) +
    shape(
      X < mx
        ? `M${X + W * 0.36} ${y - 10}Q${X + W * 0.2} ${y + height * 0.35} ${X + W * 0.5} ${y + height * 0.622}L${X + W * 0.85} ${y + height * 0.63}Q${X + W * 0.36} ${y + height * 0.35} ${X + W * 0.55} ${y - 10}Z`
        : `M${X - W * 0.32} ${y - 10}Q${X - W * 0.2} ${y + height * 0.35} ${X - W * 0.5} ${y + height * 0.622}L${X - W * 0.8} ${y + height * 0.63}Q${X - W * 0.36} ${y + height * 0.35} ${X - W * 0.5} ${y - 10}Z`,
      l,
    );
  t += trunk(x + width * 0.25, 26, '#377c66', '#d8ec8a');
  t += trunk(x + width * 0.84, 28, '#377c66', '#e4f294');
  t += shape(
    `M${x} ${y + height * 0.62}Q${x + width * 0.45} ${y + height * 0.55} ${x + width} ${y + height * 0.62}V${y + height}H${x}Z`,
    linear([[0, '#8fd44a'], [0.5, '#3fa552'], [1, '#1a6a4c']]),
  );
  t += shape(
    `M${mx - 12} ${y + height * 0.53}Q${mx + 30} ${y + height * 0.6} ${x + width * 0.46} ${y + height * 0.68}Q${x + width * 0.28} ${y + height * 0.78} ${x + width * 0.4} ${y + height}H${x + width * 0.78}Q${x + width * 0.6} ${y + height * 0.82} ${x + width * 0.68} ${y + height * 0.7}Q${x + width * 0.72} ${y + height * 0.6} ${mx + 12} ${y + height * 0.53}Z`,
    linear([[0, '#fff3c0'], [1, '#e3ac62']]),
  );
  t += trunk(x + width * 0.07, 52, '#1c4f50', '#6fae5a');
  t += trunk(x + width * 0.965, 56, '#1c4f50', '#7cb85e');

  // canopy
  let drawing = '';
  for (let i = 0; i < 15; i++) {
    const X = x + (i * width) / 14;
    const scale = Math.abs(i - 8) / 8;
    drawing += circle(X, y + 4 + scale * 26, 30 + scale * 20, i % 2 ? '#1c5a50' : '#246b52');
  }
  for (let i = 0; i < 15; i++) {
    const X = x + (i * width) / 14;
    const scale = Math.abs(i - 8) / 8;
    drawing += circle(X + (X < mx ? 8 : -8), y - 10 + scale * 26, 24 + scale * 16, '#3f9a58', 'opacity=".8"');
  }
  t += drawing;
  for (const [dx, dy, s] of [[0.16, 0.7, 1.2], [0.9, 0.72, 1.1], [0.24, 0.86, 1.4]]) {
    t += shape(
      `M${x + width * dx - 18 * s} ${y + height * dy}q${4 * s} ${-14 * s} ${-4 * s} ${-22 * s}q${14 * s} ${4 * s} ${14 * s} ${16 * s}q${2 * s} ${-18 * s} ${8 * s} ${-28 * s}q${6 * s} ${14 * s} ${4 * s} ${28 * s}q${8 * s} ${-12 * s} ${18 * s} ${-14 * s}q${-8 * s} ${10 * s} ${-8 * s} ${20 * s}z`,
      '#155548',
    );
  }
  return t;
}


/** The crowd of lamps, flags and sand that waits in the arena. */
function arena(x, y, width, height) {
  let t = box(x, y, width, height, 0, linear([[0, '#1d1b5e'], [0.45, '#7a3f9a'], [0.7, '#ff9a6a']]));
  t += glow(x + width * 0.5, y + height * 0.42, width * 0.6, height * 0.7, '#ffd98a', 0.9) + rays(x + width * 0.5, y + height * 0.42, width * 0.8, 22, '#fff3c0', 0.45);
  for (let row = 0; row < 3; row++) {
    for (let i = 0; i < 26; i++) {
      const at = x + ((i + (row % 2) / 2) * width) / 25;
      t += circle(at, y + height * (0.4 + row * 0.07) + random() * 5, 10 + row * 2, ['#5a3a8a', '#6d4a9e', '#4a2f7a', '#7c58ae'][Math.floor(random() * 4)]);
    }
  }
  t += box(x, y + height * 0.58, width, height * 0.14, 0, linear([[0, '#8a6a9e'], [1, '#4f3a6e']]));
  for (let i = 0; i < 7; i++) t += shape(`M${x + (i * width) / 6 - 16} ${y + height * 0.58}h32v26l-16 14l-16 -14z`, i % 2 ? '#f2545b' : '#3fa7f5');
  t += box(x, y + height * 0.71, width, height * 0.3, 0, linear([[0, '#f0b36a'], [1, '#a35a52']]));
  t += ellipse(x + width * 0.5, y + height * 0.86, width * 0.42, height * 0.08, '#ffe0a0', 'opacity=".5"');
  return t;
}

/** Evening hills, and light from where the open chapter stands. */
function evening() {
  let t = box(-160, 0, 1600, 720, 0, radial([[0, '#9a7cf5'], [0.35, '#6a4cc4'], [0.7, '#3c2a80'], [1, '#22184f']], 0.4, 0.42, 0.7));
  t += rays(452, 300, 1180, 30, '#d9c4ff', 0.26, 0.45, 0.06);
  let outline = 'M-160 720V470';
  [440, 470, 430, 452, 400, 440, 470, 420, 455, 410, 450, 425, 470, 440].forEach((y, i) => {
    outline += `Q${i * 116 - 130} ${y - 26} ${i * 116 - 102} ${y}T${i * 116 - 44} ${y + 16}`;
  });
  t += shape(outline + 'V720Z', '#2c2068', 'opacity=".55"');
  t += puff(60, 600, 2.2, '#4a379a', '#5a45ae', '#6a54c0', 0.8) + puff(560, 610, 2.6, '#4a379a', '#5a45ae', '#6a54c0', 0.7);
  t += puff(1100, 606, 2.4, '#3f2f88', '#4d3a9c', '#5d48b2', 0.8);
  for (let i = 0; i < 54; i++) {
    const [x, y] = [-160 + random() * 1600, 90 + random() * 480];
    t += i % 5 ? circle(x, y, 1 + random() * 2, '#fff2c0', `opacity="${0.35 + random() * 0.5}"`) : sparkle(x, y, 5 + random() * 6, '#fff2c0', 0.7);
  }
  return t;
}

/** Whom one meets in the open chapter. */
const lord = (who, back, up, size) => (x, y, width, height) => {
  rimFilter('rR', -1, -0.6, '#fff6b8', '#3a1a5a', 0.45, 0.95, 0.35);
  const at = [x + width - back, y + height - up];
  const body = `<g transform="translate(${at}) scale(${-size},${size})">${drawBody(cast[who].tree)}</g>`;
  return ellipse(at[0], at[1], size * 22, size * 5, '#120a2a', 'opacity=".5"') + `<g filter="url(#rR)">${body}</g>`;
};
const villains = people => (x, y, width, height) => {
  rimFilter('rR', -1, -0.6, '#fff6b8', '#3a1a5a', 0.45, 0.95, 0.35);
  return people
    .map(([who, back, up, size]) => figure(x + width - back, y + height - up, size, who, { flip: 1, filter: 'rR', lean: 2, backLeg: 10, frontLeg: -10 }))
    .join('');
};

const shade = colour => (x, y, width, height) => box(x, y + height * 0.62, width, height * 0.39, 0, linear([[0, colour, 0], [1, colour, 0.8]]));
const [WIDE, NARROW, LYING] = [[476, 432], [142, 390], [390, 200]];
const scene = ([width, height], ...parts) => ({ area: { left: 0, top: 0, width, height }, draw: () => parts.map(part => part(0, 0, width, height)).join('') });
const SCREEN = [920, 414]; // Covers long phones and tablets; what matters is in its middle.
const begins = (land, ...parts) => ({ ...scene(SCREEN, land, ...parts), size: 900, folder: 'Sprites/EpisodeIntro/' });
const pictures = {
  evening: { area: { left: -160, top: 0, width: 1600, height: 720 }, draw: evening, size: 900 },
  league_1: scene(WIDE, forest, villains([['man-vampire', 150, 122, 140], ['troll', 58, 106, 160]]), shade('#0c2a38')),
  league_2: scene(WIDE, snow, lord('Ottilie', 168, 122, 2.7), lord('Frost', 78, 106, 2.9), shade('#1a2a5a')),
  league_3: scene(WIDE, lava, lord('Rumble', 104, 112, 3.1), shade('#1a0a30')),
  league_1_far: scene(NARROW, forest, shade('#0c2a38')),
  league_2_far: scene(NARROW, snow, shade('#1a2a5a')),
  league_3_far: scene(NARROW, lava, shade('#1a0a30')),
  arena: scene(LYING, arena),
  'league_1Intro/league_1_intro': begins(forest, villains([['man-vampire', 620, 120, 130], ['troll', 530, 100, 150]])),
  'league_2Intro/league_2_intro': begins(snow, lord('Ottilie', 620, 120, 2.5), lord('Frost', 530, 100, 2.7)),
  'league_3Intro/league_3_intro': begins(lava, lord('Rumble', 560, 100, 3)),
};
const names = Object.entries(pictures);
const fileOf = name => `${name.split('/').pop()}.svg`;
const listOf = folder => ({
  folder,
  pictures: Object.fromEntries(names.filter(([, one]) => (one.folder || 'Sprites/Home/') === folder)
    .map(([name, { size, area }]) => [name, { icon: fileOf(name), size: size || Math.round(area.height * 1.5) }])),
});
writePictures('home', listOf('Sprites/Home/'));
writePictures('episodes', listOf('Sprites/EpisodeIntro/'));
for (const [name, { area, draw }] of names) {
  start();
  random = randomNumbers(14);
  outlineFilter('ink0', 1);
  const drawing = draw();
  fs.writeFileSync(path.join(process.argv[2], 'pictures', fileOf(name)), svgFile(drawing, area));
}
