// Draws each step of the summoners' taunts, and animates them.
const { start } = require('./lib/paint.js');
const { writeContent, writePictures, writeSvg } = require('./lib/content.js');
const { TAUNTS, taunt } = require('./pieces/taunts.js');

const pictures = {};
for (const [name, [, starts, length]] of Object.entries(TAUNTS)) {
  const children = {};
  const show = { loop: true, length };
  starts.forEach((from, i) => {
    const step = `Step${i + 1}`;
    const until = starts[i + 1];
    start();
    writeSvg(`taunts/${name}_${i + 1}`, taunt(name, i), { left: 0, top: 0, width: 220, height: 220 });
    pictures[`${name}_${i + 1}`] = `taunts/${name}_${i + 1}.svg`;
    children[step] = {
      sprite: `Sprites/Taunts/${name}_${i + 1}`,
      SpriteRenderer: { Size: [1.35, 1.35], Layer: 'AboveUnits', Order: 29001 },
      ...(i > 0 && { active: false }),
    };
    show[`${step}.active`] = [
      [0, i ? 0 : 1],
      ...(i ? [[from, 1, 'step']] : []),
      ...(until ? [[until, 0, 'step']] : []),
    ];
  });
  writeContent(
    `Prefabs/Battle/Taunts/${name}`, { Animator: { Animation: `Animations/Taunts/${name}` }, children },
    'It lies in a speech bubble.',
  );
  writeContent(`Animations/Taunts/${name}`, { clips: { Show: show } }, 'Its steps, one after the other.');
}
writePictures('taunts', { folder: 'Sprites/Taunts/', size: 160, pictures });
