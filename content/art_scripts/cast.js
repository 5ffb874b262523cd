// Draws the cast: all units and summoners as trees of parts, their animations, and what the player's summoner can wear.
//   Prefabs/Battle/Units/Visuals, .../Characters/Visuals   the bodies, with their points
//   Animations/Units                                       their animations
//   Prefabs/Battle/Projectiles                             their projectiles
//   Prefabs/Battle/Characters/Customisations               the options of each category of clothes
//   Prefabs/Ui/Components/Menu/Summoner...Portrait         the portraits of the two that players dress
const summoners = require('./cast/summoners.js');
const cast = require('./cast/index.js');
const faces = require('./cast/faces.js');
const projectiles = require('./cast/projectiles.js');
const { UNIT, createAnimation, calculateWalkSpeed } = require('./cast/clips.js');
const { findFigures } = require('./cast/figures.js');
const { INK } = require('./lib/paint.js');
const { circle, inked, part, flattenParts, silhouette } = require('./lib/bodies.js');
const {
  boundsOf, attachmentPoints, round3, toWorld, writeContent, writePictures, writeSvg,
} = require('./lib/content.js');
const { MOODS, drawMood } = require('./lib/faces.js');
const { SLOTS, drawPiece, drawSlot, portraitParts } = require('./lib/wardrobe.js');
const { SKIN_COLOURS, SKIN_PARTS, bodyTree } = require('./wardrobe/bodies.js');
const { BEHIND, connectedSlots, defaults, optionsOf, wardrobe, wornSlots } = require('./wardrobe/index.js');

const SPRITES = 'Sprites/Battle/Bodies/';
const EDGE_INK = '#2b2252'; // behind the bright edge. It stays dark if the game tints the edge

const pictures = {};
const icons = {};
const PIXELS = { unit: 4.3, summoner: 6.5 }; // image pixels per unit of a drawing (1/42 of a figure), for a screen that is 1080 pixels high

const addImage = (name, drawing, box, pixels) => {
  writeSvg(name, drawing, box);
  pictures[name] = { icon: `${name}.svg`, size: Math.max(8, Math.ceil(box.height * pixels)) };
};

// ---------- the parts of bodies
const drawnParts = new Map(); // bodies share parts that look alike

/**
 * Draws a part, and its edge (outline and bright rim) as a second image. Returns both sprites with their position and
 * size.
 */
const drawPart = async (baseName, art, pixels, hasEdge = true) => {
  const key = art.replace(/i\d+/g, '') + pixels; // without the ids, which are different each time
  if (drawnParts.has(key)) return drawnParts.get(key);
  const box = await boundsOf(silhouette(art, 2.9, '#ffffff'));
  if (!box) return null;
  let name = baseName.toLowerCase();
  for (let i = 2; pictures[name]; i++) name = baseName.toLowerCase() + i;
  addImage(name, hasEdge ? inked(art) : art, box, pixels);
  if (hasEdge) {
    const edge = silhouette(art, 2.9, EDGE_INK) + silhouette(art, 0.95, '#ffffff');
    addImage(`${name}_edge`, edge, box, pixels * 0.75);
  }
  const drawn = {
    Sprite: SPRITES + name,
    ...(hasEdge && { Edge: `${SPRITES + name}_edge` }),
    At: toWorld(box.left + box.width / 2, box.top + box.height / 2),
    Size: sizeOf(box),
  };
  drawnParts.set(key, drawn);
  return drawn;
};
const sizeOf = ({ width, height }) => [round3(width * UNIT), round3(height * UNIT)];

// ---------- faces
const unionOf = (first, second) => {
  if (!first || !second) return first || second;
  const left = Math.min(first.left, second.left);
  const top = Math.min(first.top, second.top);
  const right = Math.max(first.left + first.width, second.left + second.width);
  const bottom = Math.max(first.top + first.height, second.top + second.height);
  return { left, top, width: right - left, height: bottom - top };
};

/** Adds a part for the moods to each head that has some. */
const addMoods = (node, list) => {
  for (const child of node.children) addMoods(child, list);
  const face = node.art && list.find(({ on: partName = 'Head' }) => partName === node.name);
  if (face) {
    const mood = part('Mood', { order: face.order || node.order + 0.2 }, circle(0, 0, 0.1, INK));
    node.children.push({ ...mood, face, head: node.art });
  }
};

const knownMoods = new Map();

/**
 * Returns the object that shows the moods. All their images have the same position. There is none for the usual face,
 * which is part of the head.
 */
const moodTemplate = async (id, { face, head }, pixels) => {
  const drawings = MOODS.slice(1).map(mood => [mood, drawMood(mood, face, head)]);
  const key = drawings.join().replace(/(i|mask)\d+/g, '') + pixels;
  if (knownMoods.has(key)) return knownMoods.get(key);
  let box = null;
  for (const [, drawing] of drawings) box = unionOf(box, await boundsOf(drawing));
  const sprites = drawings.map(([mood, drawing]) => {
    let name = `${id}_${mood}`.toLowerCase();
    for (let i = 2; pictures[name]; i++) name = `${id}_${mood}${i}`.toLowerCase();
    addImage(name, drawing, box, pixels);
    return SPRITES + name;
  });
  const template = {
    at: toWorld(box.left + box.width / 2, box.top + box.height / 2),
    SpriteRenderer: { Size: sizeOf(box) },
    SpriteSwapper: { Sprites: ['', ...sprites] },
  };
  knownMoods.set(key, template);
  return template;
};

// ---------- bodies
const POSE = 'Build/Figure/Pose';

/** Returns the objects of a figure's parts as a tree, and a list of all images in the order in which they are drawn. */
const createFigure = async (id, tree, paths, dress, pixels) => {
  const orders = new Map(flattenParts(tree).map((part, i) => [part.node, i]));
  const parts = [];
  const template = async (node, path) => {
    const children = {};
    const partPath = path.replace('Build/Figure/', '');
    if (node.face) {
      parts[orders.get(node)] = { Own: partPath };
      return moodTemplate(id, node, pixels);
    }
    const custom = dress(node, path);
    if (custom && custom.isSlot) {
      parts[orders.get(node)] = { Own: partPath };
      return custom.template;
    }
    const drawn = node.art && (await drawPart(`${id}_${node.name}`, node.art, pixels, node.name !== 'Face'));
    if (drawn && custom) {
      const { Sprite, Edge, At, Size } = drawn;
      const swapper = custom.isFace && { SpriteSwapper: { Sprites: [Sprite, ...MOODS.slice(1).map(() => '')] } };
      children.Art = { at: At, sprite: Sprite, SpriteRenderer: { Size, ...custom.renderer }, ...swapper };
      parts[orders.get(node)] = { Own: `${partPath}/Art`, ...(Edge && { Edge }) };
    } else if (drawn) {
      parts[orders.get(node)] = { Joint: partPath, ...drawn };
    }
    for (const child of node.children) {
      const childPath = paths.get(child);
      children[childPath.slice(path.length + 1)] = await template(child, childPath);
    }
    return {
      ...((node.x || node.y) && { at: toWorld(node.x, node.y) }),
      ...(node.turn && { turn: round3(-node.turn) }),
      ...(Object.keys(children).length && { children }),
    };
  };
  const pose = await template(tree, POSE);
  return { pose, parts: parts.filter(Boolean) };
};

/**
 * Writes a body and returns its animation. member: its description in the cast. dress(node, path): returns how a part
 * is shown if the game changes its image, otherwise null.
 */
const writeBody = async (id, member, { isSummoner = false, dress = () => null, components = () => ({}) } = {}) => {
  addMoods(member.tree, [faces[member.key || id] || []].flat());
  const fly = member.fly || 0;
  const scale = member.scale || (isSummoner ? 1.5 : 1);
  const pixels = PIXELS.unit * scale;

  const { figures, paths } = findFigures(member.tree, POSE, fly);
  const { pose, parts } = await createFigure(id, member.tree, paths, dress, pixels);
  const [x, y] = pose.at || [0, 0];
  if (fly) pose.at = [x, round3(y + fly * UNIT)];

  // The game looks for a torso and a head by name, so every body needs them, even a barrel.
  const text = JSON.stringify(pose);
  if (!text.includes('"Unit-Torso"')) pose.children['Unit-Torso'] = { at: toWorld(0, -20) };
  if (!text.includes('"Unit-Head"')) pose.children['Unit-Head'] = { at: toWorld(0, -30) };

  const { size, points } = await attachmentPoints(member.key || id, member, isSummoner);
  const walkSpeed = calculateWalkSpeed(member.key || id, figures[0], fly, scale);
  const width = (member.width || 15) * 2 * UNIT * (fly ? 0.8 : 1.12);
  writeContent(
    `Prefabs/Battle/${isSummoner ? 'Characters' : 'Units'}/Visuals/${id}`,
    {
      is: 'Prefabs/Battle/Body',
      Visual: {
        ...(isSummoner && { Type: 'Character' }),
        BoxDef: size.map(side => round3(side * scale)),
        ...(walkSpeed && { WalkSpeed: walkSpeed }),
        ...member.visual,
      },
      Animator: { Animation: `Animations/Units/${id}` },
      ...components(),
      children: {
        Build: {
          ...(scale !== 1 && { scale }),
          children: {
            Pois: { children: points },
            Shadow: { SpriteRenderer: { Size: [round3(width), round3(width * 0.28)] } },
            Figure: { Figure: { Parts: parts }, children: { Pose: pose } },
          },
        },
      },
    },
    member.name,
  );
  return createAnimation(member.key || id, figures, 'Build/Shadow', fly);
};

const writeCast = async () => {
  const idsByAnimation = new Map(); // bodies with the same structure share their clips
  for (const [key, member] of Object.entries(cast)) {
    if (key in SLOTS) continue; // players dress these bodies
    const isSummoner = key in summoners;
    const id = member.id || (isSummoner ? key : `${key}1`);
    const animation = await writeBody(id, { ...member, key }, { isSummoner });
    const text = JSON.stringify(animation);
    if (!idsByAnimation.has(text)) idsByAnimation.set(text, id);
    const sharedId = idsByAnimation.get(text);
    writeContent(`Animations/Units/${id}`, sharedId === id ? animation : { is: `Animations/Units/${sharedId}` });
  }
};

// ---------- projectiles
const writeProjectiles = async () => {
  for (const [id, { art, spin, trail, trajectory, weapon }] of Object.entries(projectiles)) {
    const drawn = await drawPart(`shot_${id}`, art, PIXELS.unit);
    const visual = `Prefabs/Battle/Projectiles/Visuals/${id}Shot`;
    writeContent(visual, {
      ProjectileVisual: {
        ImpactPoi: 'impact',
        ShouldStartAtWeapon: true,
        ...(trajectory && { Trajectory: trajectory }),
      },
      children: {
        Figure: {
          Figure: { Parts: [{ Joint: 'Joint', ...drawn }], Order: 1 },
          children: { Joint: spin ? { Rotate: { Speed: spin } } : {} },
        },
        ...(trail && {
          Trail: {
            TrailRenderer: {
              Seconds: 0.18,
              StartWidth: trail[1],
              Colors: [[0, `${trail[0]}b0`], [1, `${trail[0]}00`]],
            },
          },
        }),
      },
    });
    writeContent(`Prefabs/Battle/Projectiles/Prototypes/${id}`, {
      Prototype: {
        Stars: [{ BattleVisual: visual }],
        ...(weapon && { CustomDatas: [{ Key: 'weaponType', Value: weapon }] }),
      },
    });
  }
};

// ---------- clothes
// Slots that look the same on both sides of the body share their images. The female summoner uses the images of the
// male one's hats.
const kindOfSlot = slot =>
  slot
    .replace(/^f_(?=hat)/, '')
    .replace(/_(front|back)$/, (all, side) => (/(arm|fore|thigh|shin|foot)_/.test(slot) ? '' : all));
const boxes = {}; // all images of a slot have the same box, so that the slot never changes its size
const spriteOf = new Map(); // by kind of slot and drawing

const drawPieces = async () => {
  const drawn = [];
  for (const category of Object.keys(wardrobe)) {
    for (const option of wardrobe[category]) {
      for (const slot of [category, ...(connectedSlots[category] || [])]) {
        const kind = kindOfSlot(slot);
        const key = kind + option[slot];
        if (!option[slot] || spriteOf.has(key)) continue;
        const name = option.id + kind.slice(kindOfSlot(category).length);
        spriteOf.set(key, SPRITES + name);
        const drawing = drawSlot(slot, option[slot], option.plain);
        drawn.push({ name, kind, drawing });
        boxes[kind] = unionOf(boxes[kind], await boundsOf(drawing));
      }
    }
  }
  for (const { name, kind, drawing } of drawn) addImage(name, drawing, boxes[kind], PIXELS.summoner);
};

const writeOptions = category => {
  const slots = connectedSlots[category] || [];
  const entry = (option, slot) => ({
    Name: option.id,
    Color: option.colour || (/_(thigh|shin)_back$/.test(slot) ? BEHIND : '#ffffff'),
    Sprites: option[slot] ? [spriteOf.get(kindOfSlot(slot) + option[slot])] : [],
  });
  const groupOf = slot => ({
    SummonerCustomGroup: { Customs: optionsOf(category).map(option => entry(option, slot)) },
  });
  const customs = optionsOf(category).map(option => ({
    ...entry(option, category),
    ConnectedGroupIds: slots,
    ...(/hat$/.test(category) && { ExtraParams: [{ Id: 'ShowHair', Value: Boolean(option.open) }] }),
  }));
  writeContent(`Prefabs/Battle/Characters/Customisations/${category}`, {
    tag: category,
    SummonerCustomGroup: { Customs: customs },
    ...(slots.length && { children: Object.fromEntries(slots.map(slot => [slot, groupOf(slot)])) }),
  });
};

/** Draws a piece of clothing for the shop. */
const drawIcon = async (category, option) => {
  const drawing = drawPiece(option, [category, ...(connectedSlots[category] || [])]);
  const { left, top, width, height } = await boundsOf(drawing);
  const side = Math.max(width, height) + 1;
  const box = { left: left + width / 2 - side / 2, top: top + height / 2 - side / 2, width: side, height: side };
  writeSvg(`icon_${option.id}`, drawing, box);
  icons[option.id] = `icon_${option.id}.svg`;
};

const writeDressed = async id => {
  // Slots need a drawing so that they get their order among the parts.
  const attached = {};
  for (const [slot, [owner, order]] of Object.entries(SLOTS[id]))
    (attached[owner] ??= []).push({ name: slot, order, art: circle(0, 0, 1, INK) });
  const skin = [];
  const slot = name => {
    const box = boxes[kindOfSlot(name)];
    return {
      isSlot: true,
      template: {
        at: toWorld(box.left + box.width / 2, box.top + box.height / 2),
        SpriteRenderer: { Size: sizeOf(box) },
        CustomVisualData: { Type: name },
      },
    };
  };
  const name = id === 'SummonerMale' ? 'The summoner as a man' : 'The summoner as a woman';
  const animation = await writeBody(
    id,
    { name, tree: bodyTree(id, attached) },
    {
      isSummoner: true,
      dress: (node, path) => {
        if (SLOTS[id][node.name]) return slot(node.name);
        if (node.name === 'Face') return { isFace: true }; // Hidden while a mood is shown.
        if (!SKIN_PARTS.test(node.name)) return null;
        skin.push(`${path}/Art`);
        return { renderer: { Color: SKIN_COLOURS[0].Color } };
      },
      components: () => ({
        SkinColorsDef: { Colors: SKIN_COLOURS },
        SkinColor: { Colors: '.', BodyParts: skin },
        CustomVisualDataResolver: { SkinColor: '.' },
        CustomVisualDataContainer: {},
      }),
    },
  );
  writeContent(`Animations/Units/${id}`, animation);
};

// ---------- portraits
const CHEST = 13; // how far below the neck portraits end

const writePortrait = async id => {
  const isMan = id === 'SummonerMale';
  const clothes = wornSlots(defaults[id]);
  const shirt = Object.fromEntries(Object.entries(clothes).filter(([slot]) => slot.includes('tshirt')));
  const parts = portraitParts(id, shirt);
  const box = await boundsOf(parts.edge);
  box.height = CHEST - box.top;
  const sprites = {};
  for (const [part, drawing] of Object.entries(parts)) {
    const name = `${isMan ? 'male' : 'female'}_portrait_${part}`;
    addImage(name, drawing, box, PIXELS.summoner);
    sprites[part] = SPRITES + name;
  }

  // Each image is centred in an object of its own, so that the game can replace it with another image of the same slot.
  const layer = (name, image, { left, top, width, height }, color) => ({
    name: `Place${name}`,
    anchor: 'center',
    at: [Math.round((left + width / 2) * PIXELS.summoner), Math.round(-(top + height / 2) * PIXELS.summoner)],
    size: [1, 1],
    children: [
      {
        name: `Img${name}`,
        image,
        size: [width, height].map(side => Math.round(side * PIXELS.summoner)),
        ...(color && { color }),
        ...(!image && { Image: { enabled: false } }),
      },
    ],
  });
  const fixed = (name, part, color) => layer(name, sprites[part], box, color);
  const worn = (name, slot) =>
    layer(name, spriteOf.get(kindOfSlot(slot) + clothes[slot]?.art) || '', boxes[kindOfSlot(slot)]);
  const skin = SKIN_COLOURS[0].Color;
  writeContent(
    `Prefabs/Ui/Components/Menu/${isMan ? 'SummonerPortrait' : 'SummonerFemalePortrait'}`,
    {
      anchor: 'fill',
      SkinColorsDef: { Colors: SKIN_COLOURS },
      CustomSummonerIcon: { Colors: '.' },
      children: [
        {
          name: 'Layers',
          anchor: 'center',
          at: [0, -36],
          size: [1, 1],
          scale: 0.56,
          children: [
            ...(isMan ? [] : [worn('Ponytail', 'f_hair_ponytail')]),
            fixed('Edge', 'edge'),
            fixed('Neck', 'neck', skin),
            fixed('Shirt', 'shirt'),
            fixed('Head', 'head', skin),
            fixed('Face', 'face'),
            ...(isMan
              ? [worn('Beard', 'beard'), worn('Hair', 'hair')]
              : [worn('Hair', 'f_hair'), worn('Fringe', 'f_hair_fringe')]),
            worn('Hat', isMan ? 'hat' : 'f_hat'),
          ],
        },
      ],
    },
    'Head and shoulders of the summoner, for a round frame about 110 wide.',
  );
};

(async () => {
  await writeCast();
  await writeProjectiles();
  await drawPieces();
  for (const category of Object.keys(wardrobe)) {
    writeOptions(category);
    for (const option of wardrobe[category]) await drawIcon(category, option);
  }
  for (const id of Object.keys(SLOTS)) {
    await writeDressed(id);
    await writePortrait(id);
  }
  writePictures('bodies', { folder: SPRITES, pictures });
  writePictures('icons', { folder: 'Sprites/CustomisationIcons/', size: 128, pictures: icons });
})();
