// Draws the arena where players meet, wider than any screen: evening sky, full stands, torches and sand.
const paint = require('./lib/lobby.js');
const { writeDrawings } = require('./lib/content.js');

const { COLOURS, box, circle, ellipse, glow, icon, linear, mix, randomNumbers, round, shape } = paint;

const fromMiddle = x => (x - 640) / 640;
const top = x => 176 - 70 * fromMiddle(x) ** 2;
const floor = x => 352 + 46 * fromMiddle(x) ** 2;
const heightAt = (x, t) => top(x) + (floor(x) - top(x)) * t;

const line = (t, dy = 0, reversed) => {
  const points = [];
  for (let x = -340; x <= 1620; x += 30) {
    points.push(round(x) + ' ' + round(heightAt(x, t) + dy));
  }
  if (reversed) {
    points.reverse();
  }
  return points.join('L');
};

const band = (from, to, fill, attributes = '') =>
  shape('M' + line(from) + 'L' + line(to, 0, 1) + 'Z', fill, attributes);

const stadium = () => {
  const random = randomNumbers(21);
  let drawing = '';
  // sky
  drawing += box(
    -340, 0, 1960, 420, 0, linear([[0, '#1d1b5e'], [0.2, '#4a36a8'], [0.38, '#b5569e'], [0.5, '#ff9a6a']]),
  );
  for (let i = 0; i < 40; i++) {
    drawing += circle(
      -340 + random() * 1960, random() * 120, 0.8 + random() * 1.6, '#fff', `opacity="${0.3 + random() * 0.6}"`,
    );
  }

  drawing += glow(640, 190, 620, 130, '#ffc07a', 0.7);

  // poles and banners at the top of the stands
  for (let i = -2; i < 11; i++) {
    const x = 40 + i * 150;
    const y = top(x);
    const colours = i % 2 ? COLOURS.red : COLOURS.blue;
    drawing += box(x - 2.5, y - 62, 5, 64, 2, '#2a1c5c');
    drawing += shape(
      `M${x + 2} ${y - 60}Q${x + 20} ${y - 68} ${x + 34} ${y - 56}Q${x + 46} ${y - 48} ${x + 58} ${y - 54}L${x + 50} ${y - 42}L${x + 56} ${y - 30}Q${x + 42} ${y - 24} ${x + 30} ${y - 32}Q${x + 18} ${y - 40} ${x + 2} ${y - 34}Z`,
      mix(colours[0], '#5a3aa0', 0.25),
    );
    drawing += shape(
      `M${x + 2} ${y - 60}Q${x + 12} ${y - 64} ${x + 20} ${y - 62}Q${x + 16} ${y - 48} ${x + 20} ${y - 36}Q${x + 12} ${y - 38} ${x + 2} ${y - 34}Z`,
      '#fff', 'opacity=".2"',
    );
  }

  // stands
  drawing += band(0, 0.1, '#6a4a9c') + band(0, 0.02, '#ffb98a', 'opacity=".9"');
  for (let x = -330; x < 1620; x += 34) {
    drawing += box(x, top(x) - 11, 19, 14, 2, '#6a4a9c') + box(x, top(x) - 11, 19, 3, 1, '#ffb98a');
  }

  drawing += band(0.08, 0.46, linear([[0, '#2b1d5e'], [1, '#4a3390']]));
  const CROWD = ['#6b4bb5', '#5a3fa6', '#7f5cc4', '#8f5fb0', '#5c55bd', '#a56a9e'];
  for (let row = 0; row < 4; row++) {
    const t = 0.15 + row * 0.088;
    for (let x = -330 + (row % 2) * 11; x < 1620; x += 22 + random() * 5) {
      const y = heightAt(x, t) + random() * 4;
      const size = 7.2 + row * 0.7 + Math.abs(fromMiddle(x)) * 2.5;
      const colour = mix(CROWD[(random() * 6) | 0], '#ffb27a', row * 0.035 + (random() < 0.1 ? 0.4 : 0));
      if (random() < 0.16) {
        drawing += box(x - size - 1, y - size * 1.9, 3.2, size * 2, 1.6, colour);
        drawing += box(x + size - 1, y - size * 2.1, 3.2, size * 2, 1.6, colour);
      }
      drawing += ellipse(x, y + size * 1.3, size * 1.15, size * 1, mix(colour, '#2b1d5e', 0.35));
      drawing += circle(x, y, size * 0.8, colour);
      drawing += shape(
        `M${round(x - size * 0.6)} ${round(y - size * 0.45)}A${size * 0.8} ${size * 0.8} 0 0 1 ${round(x + size * 0.6)} ${round(y - size * 0.45)}`,
        'none', `stroke="#ffd0a0" stroke-width="1.6" opacity=".6"`,
      );
      if (random() < 0.07) {
        drawing += glow(x + size, y - size * 2, 10, 10, '#fff0a0', 0.9) + circle(x + size, y - size * 2, 2, '#fff');
      }
    }
  }

  drawing += band(0.46, 0.53, '#8a68bb') + band(0.46, 0.478, '#ffcf9a', 'opacity=".85"');

  // wall with arches
  drawing += band(0.52, 1, linear([[0, '#7d5cae'], [1, '#4c3585']], 0, 250, 0, 400, 1));
  for (let i = -10; i <= 10; i++) {
    const x = 640 + i * 92 + Math.sign(i) * i * i * 1.2;
    const y0 = heightAt(x, 0.62);
    const y1 = heightAt(x, 1);
    const width = 30 + Math.abs(i) * 1.4;
    drawing += shape(
      `M${x - width - 5} ${y1}V${y0 + width * 0.7}Q${x - width - 5} ${y0 - 7} ${x} ${y0 - 7}T${x + width + 5} ${y0 + width * 0.7}V${y1}Z`,
      '#a584cf',
    );
    drawing += shape(
      `M${x - width} ${y1}V${y0 + width * 0.7}Q${x - width} ${y0} ${x} ${y0}T${x + width} ${y0 + width * 0.7}V${y1}Z`,
      linear([[0, '#1a1145'], [1, '#3d2775']]),
    );
  }

  for (const x of [-312, -108, 96, 300, 505, 775, 980, 1184, 1388, 1592]) {
    const y = heightAt(x, 0.6);
    drawing += glow(x, y + 4, 80, 70, '#ffa23a', 0.75);
    drawing += box(x - 4, y + 8, 8, 26, 3, '#2b1d5e');
    drawing += shape(`M${x - 11} ${y + 6}h22l-5 9h-12z`, '#2b1d5e');
    drawing += icon('fire', x, y - 7, 32);
  }

  // sand
  drawing += shape(
    'M' + line(1) + 'L1620 720L-340 720Z',
    linear([[0, '#f0b36a'], [0.25, '#d98f52'], [1, '#7a3f52']], 0, 352, 0, 600, 1),
  );

  drawing += shape('M' + line(1), 'none', 'stroke="#ffe2a8" stroke-width="5" opacity=".85"');
  for (let i = 0; i < 26; i++) {
    drawing += ellipse(
      -340 + random() * 1960, 390 + random() * 190, 24 + random() * 60, 3 + random() * 5, i % 2 ? '#8a4a4e' : '#ffd898',
      'opacity=".28"',
    );
  }

  // spotlights
  drawing += '<g>';
  [
    [560, -30, 1035, 470, 160, 0.8],
    [1290, -30, 1035, 470, 150, 0.75],
    [20, -30, 410, 400, 190, 0.5],
    [800, -30, 410, 400, 190, 0.5],
  ].forEach(([x, y, targetX, targetY, width, opacity]) => {
    drawing += shape(
      `M${x - 14} ${y}L${x + 14} ${y}L${targetX + width} ${targetY}L${targetX - width} ${targetY}Z`,
      linear([[0, '#fff6d0', 0.9], [0.7, '#ffe6a8', 0.35], [1, '#ffe6a8', 0.0]]), `opacity="${opacity}"`,
    );
  });
  drawing += '</g>';
  drawing += ellipse(1035, 452, 190, 34, '#fff0b8', 'opacity=".55"');

  // confetti
  for (let i = 0; i < 90; i++) {
    const x = -340 + random() * 1960;
    const y = 90 + random() * 380;
    drawing += `<rect x="${round(x)}" y="${round(y)}" width="${round(4 + random() * 5)}" height="${round(3 + random() * 3)}" rx="1" fill="${['#ffc53d', '#3fa7f5', '#f2545b', '#62c83c', '#b45cff', '#fff'][(random() * 6) | 0]}" transform="rotate(${round(random() * 180)} ${round(x)} ${round(y)})" opacity=".9"/>`;
  }
  return drawing + box(-340, 420, 1960, 300, 0, linear([[0, '#1d1040', 0], [1, '#1d1040', 0.72]]));
};

// An empty chest slot.
const empty = () =>
  box(0, 0, 268, 190, 36, COLOURS.ink) +
  box(6, 6, 256, 178, 30, linear([[0, '#17102f'], [1, '#2c2155']])) +
  box(20, 20, 228, 150, 20, 'none', 'stroke="#6a58a8" stroke-width="4" stroke-dasharray="16 13"') +
  `<g opacity=".4" transform="translate(134,80)">${shape('M-56 34V4Q-56 -30 -24 -30H24Q56 -30 56 4V34Z', '#8f7fd0')}${box(-12, -6, 24, 22, 5, '#17102f')}</g>`;

// The mountain that symbolises the climb through the leagues.
const mountain = () => {
  const peak =
    shape('M-40 700L300 150L660 700Z', linear([[0, '#a58be0'], [1, '#5a3f9c']])) +
    shape('M300 150L660 700H380L330 420Z', '#2b1d5e', 'opacity=".3"');
  const snow =
    shape('M300 150L222 276L262 262L292 296L330 258L362 284L390 268Z', '#fff') +
    shape('M300 150L390 268L362 284L330 258L318 220Z', '#c8d4f6');
  const route = 'M150 690Q420 640 330 560Q210 500 330 440Q420 400 320 350Q260 310 302 180';
  return (
    box(0, 0, 640, 760, 0, linear([[0, '#3f5fd0'], [0.3, '#9a7ae0'], [0.55, '#ffb08a'], [1, '#ffe0a0']])) +
    glow(300, 190, 320, 260, '#fff3b0', 0.95) +
    paint.rays(300, 190, 620, 26, '#fff3c0', 0.5, 0.42, 0.05) +
    peak +
    snow +
    shape(route, 'none', 'stroke="#fff3da" stroke-width="11" stroke-dasharray="2 22" stroke-linecap="round"') +
    shape('M0 640Q160 590 330 650T640 620V760H0Z', linear([[0, '#4fa060'], [1, '#1f5a50']])) +
    [[40, 650, 80], [110, 672, 96], [540, 650, 92], [610, 640, 80]]
      .map(([x, y, size]) => icon('evergreen-tree', x, y - size / 3, size))
      .join('')
  );
};

const pictures = {
  stadium: { draw: stadium, size: 820, area: { left: -200, top: 0, width: 1680, height: 720 } },
  empty: { draw: empty, size: 190, area: { left: 0, top: 0, width: 268, height: 190 } },
  mountain: { draw: mountain, size: 760, area: { left: 0, top: 0, width: 640, height: 760 } },
};
writeDrawings('arena', 'Sprites/Arena/', pictures);
