// Converts an effect from content/effects into a template. content/effects/README.md describes the format.
const fs = require('fs');
const path = require('path');
const { round3 } = require('../lib/paint.js');

const SPRITES = 'Sprites/Battle/Effects/';
const SOUNDS = path.join(__dirname, '../../sounds/Sfx/Battle');

// The attachment points of a figure of normal height at 0, 0, for effects that aren't attached to a body. The other
// figure stands 2 units in front of it.
const POINTS = {
  pivot: [0, 0],
  bottomCenter: [0, 0],
  center: [0, 0.7],
  impact: [-0.2, 0.7],
  attack: [0.7, 0.7],
  topCenter: [0, 1.5],
  statusIcon: [0, 1.7],
  'Unit-Head': [0, 1.1],
  ability: [0.4, 1.5],
};
const pointAt = name => {
  const [x, y] = POINTS[name.replace('other:', '')];
  return name.startsWith('other:') ? [2 - x, y] : [x, y];
};

/**
 * Returns the sounds of a family. "Thud" refers to Thud1, Thud2 and so on, and the game plays one of them at random.
 */
const soundsOf = family => {
  const names = fs.readdirSync(SOUNDS).map(file => path.basename(file, '.json'));
  const clips = names.filter(name => name.replace(/\d$/, '') === family).sort();
  if (!clips.length) throw new Error(`There is no sound "${family}" in ${SOUNDS}.`);
  return clips.map(name => `Audio/Sfx/Battle/${name}`);
};

/** Delays a track. Until `start`, the part keeps the track's first value. */
const delay = (keys, start) => keys.map(([time, ...rest]) => [round3(time + start), ...rest]);

/** Converts a part into an object. Adds the part's tracks to those of the clip. */
const createPart = (part, prefix, tracks) => {
  const { name, start = 0, at = [0, 0], turn, scale, tracks: partTracks = {}, ParticleSystem, TrailRenderer } = part;
  const partPath = `${prefix}${name}`;
  if (start) tracks[`${partPath}.active`] = [[0, 0], [start, 1, 'step']];
  for (const [channel, keys] of Object.entries(partTracks)) {
    if (channel !== 'progress') tracks[`${partPath}.${channel}`] = delay(keys, start);
  }
  return {
    ...(start && { active: false }),
    ...((at[0] || at[1]) && { at }),
    ...(turn && { turn }),
    ...(scale && { scale: Array.isArray(scale) ? [...scale, 1] : scale }),
    ...(ParticleSystem && {
      ParticleSystem: { ...ParticleSystem, Sprites: ParticleSystem.Sprites.map(sprite => SPRITES + sprite) },
    }),
    ...(TrailRenderer && { TrailRenderer }),
  };
};

const partLength = ({ start = 0, tracks: partTracks = {}, ParticleSystem, TrailRenderer }) => {
  const life = ParticleSystem
    ? Math.max(...[ParticleSystem.Life ?? 1].flat()) + (ParticleSystem.Duration || 0)
    : TrailRenderer.Seconds;
  return Math.max(start + life, ...Object.values(partTracks).map(keys => start + keys[keys.length - 1][0]));
};

/**
 * Converts a list of parts into {children, tracks}. Parts that belong to an attachment point become children of an
 * object that follows this point.
 */
const createGroup = (parts, origin) => {
  const children = {};
  const tracks = {};
  for (const part of parts) {
    const { point = 'pivot', to, arc, start = 0, tracks: partTracks = {} } = part;
    const [x, y] = pointAt(point);
    if (origin) {
      // Relative to the centre, because the game places the effect where the hit lands.
      const at = [round3(x - origin[0] + (part.at || [0, 0])[0]), round3(y - origin[1] + (part.at || [0, 0])[1])];
      children[part.name] = createPart({ ...part, at }, '', tracks);
    } else if (to) {
      const flight = `To${part.name}`;
      children[flight] = {
        at: [x, y],
        PointFollower: { Point: point, To: to, ...(arc && { Arc: arc }) },
        children: { [part.name]: createPart(part, `${flight}/`, tracks) },
      };
      tracks[`${flight}.PointFollower.Progress`] = delay(partTracks.progress, start);
    } else if (point === 'pivot') {
      children[part.name] = createPart(part, '', tracks);
    } else {
      const group = `At-${point}`;
      children[group] ??= { at: [x, y], PointFollower: { Point: point }, children: {} };
      children[group].children[part.name] = createPart(part, `${group}/`, tracks);
    }
  }
  return { children, tracks };
};

/**
 * Returns the additional parts that a spell shows from its second level on, one list for each level: stars, a wave,
 * larger stars, rays. They appear when the spell takes effect.
 */
const levelParts = (colour, start, range = 2) => {
  const fades = [[0, colour], [0.6, colour], [1, `${colour}00`]];
  const stars = (name, count, speed, size) => ({
    name, start, at: [0, 0.3],
    ParticleSystem: {
      Sprites: ['star'], Rate: 0, Burst: count, Life: [0.6, 1], Speed: speed, Size: size, Spin: [-200, 200], Direction: 90,
      Spread: 110, Area: [range, 0.2], StartColor: colour, Gravity: [0, -5],
      SizeOverLife: [[0, 0.2], [0.2, 1.15], [0.35, 1], [0.85, 1], [1, 0]], Order: 14,
    },
  });
  const flat = (name, sprite, size, life, order, fields) => ({
    name, start, ...fields,
    ParticleSystem: {
      Sprites: [sprite], Rate: 0, Burst: 1, Life: life, Speed: 0, Size: size,
      SizeOverLife: [[0, 0.2], [0.4, 0.85], [1, 1]], Colors: fades, Order: order,
    },
  });
  return [
    [stars('Stars', 6, [2.4, 4.2], [0.2, 0.3])],
    [flat('Wave', 'ring_bold', 2.6 * range, 0.5, -9, { scale: [1, 0.3] })],
    [stars('Stars', 6, [3.6, 6], [0.34, 0.5])],
    [flat('Rays', 'rays', 3 * range, 0.7, -6, { at: [0, 0.8] })],
  ];
};

/**
 * Returns whether the game puts the effect at a position in the world, such as that of a hit. All other effects are
 * attached to a body and face in the same direction.
 */
const isInWorld = (name, effect) =>
  /^(Hit|Summon)/.test(name) || (!effect.when && effect.impactTime !== undefined) || name === 'HurryUp';

/**
 * Returns whether the game shows a perk's effect when this event happens. Other effects belong to a spell or a status.
 */
const isPerkEvent = when => /^(arrival|always|attack|splash|is shot|acts|On[A-Z]\w+)$/.test(when);

/** Converts an effect into {template, clips by path}. */
const createTemplate = (name, effect) => {
  const clips = {};
  const origin = name.startsWith('Hit') ? POINTS.center : null;
  const createObject = (parts, ending, loop) => {
    const { children, tracks } = createGroup(parts, origin);
    if (!Object.keys(tracks).length) return { children };
    const clip = `Animations/Effects/${name}${ending}`;
    const length = loop || round3(Math.max(...parts.map(partLength)));
    clips[clip] = { clips: { Play: { ...(loop && { loop: true }), length, ...tracks } } };
    return { ClipPlayer: { Animation: clip, Automatic: 'Play' }, children };
  };

  const { parts, begin, body, end, loop, unit, shakes, fade, swell, levels, blast, word, shout, sounds = [] } = effect;
  const bodyChanges = unit && { ...unit, ...(body && loop && { LoopSeconds: loop }) };
  const children = {};
  if (begin) children.BeginPart = createObject(begin, 'Begin');
  if (body) children.LoopPart = createObject(body, '', loop);
  if (end) children.EndPart = { active: false, ...createObject(end, 'End') };
  // The game mirrors effects in the world for the player's side, so they have to face in the opponent's direction here.
  if (parts) children.Parts = { ...(isInWorld(name, effect) && { scale: [-1, 1, 1] }), ...createObject(parts, '') };

  // The render layer puts these texts in front of the units and their health bars. The sorting layer and the order put
  // them in front of the scenery's foreground.
  const layer = 'Fg0';
  const inFront = Order => ({ Layer: 'AboveUnits', Order: 100000 + Order });
  const wordAt = (height, text) => ({
    at: POINTS.topCenter, PointFollower: { Point: 'topCenter' },
    children: { Text: { layer, at: [0, height], ...text } },
  });
  if (word) {
    children.Word = wordAt(0.55, {
      WorldText: { Font: 'Fonts/Title', Size: 0.74, Color: '#ffd45e', ...inFront(0) },
    });
  }
  if (shout) {
    const sprite = (name, Order) => ({ layer, SpriteRenderer: { Sprite: SPRITES + name, ...inFront(Order) } });
    children.Word = wordAt(0.75, {
      WorldText: { Font: 'Fonts/Text', Size: 0.42, Color: '#4a3b63', ...inFront(2) },
      children: { Bubble: sprite('shout', 0), Tail: sprite('shout_tail', 1) },
    });
  }
  const higherLevels = levels ? levelParts(levels, effect.impactTime, effect.range) : [];
  higherLevels.forEach((list, i) => {
    const name = `Level${i + 2}`;
    children[name] = { active: false, ...createObject(list, name) };
  });

  const template = {
    BaseEffect: {
      ...(!body && !unit?.ShouldEndOnRevival && { Duration: effect.length }),
      ...(levels && { Levels: higherLevels.map((_, i) => `Level${i + 2}`) }),
      ...(end && { EndDuration: round3(Math.max(...end.map(partLength))) }),
      ...(effect.range && { Range: effect.range }),
      ...(effect.endsAtSummoners && { EndsAtSummoners: true }),
      ...(isPerkEvent(effect.when) && { PerkEvent: effect.when }),
      ...(effect.point && { Point: effect.point }),
      ...(effect.isHit && { IsImpact: true }),
      ...(sounds.length && { Sounds: sounds.map(([Time, family]) => ({ Time, Clips: soundsOf(family) })) }),
    },
    ...(bodyChanges && { BodyModifierEffect: bodyChanges }),
    ...(blast && { BlastEffect: { Start: effect.impactTime || 0, Reach: effect.range || 1.5, ...blast } }),
    ...(word && { WordEffect: { Text: word } }),
    ...(shout && {
      WordEffect: {
        Text: shout, ...(effect.isForWalking && { ShouldWaitForPass: true }),
        Bubble: 'Word/Text/Bubble', Tail: 'Word/Text/Tail',
      },
    }),
    ...(effect.isForWalking && { WalkEffect: {} }),
    ...(effect.changesSide && { FlipEffect: {} }),
    ...(shakes && { ShakeEffect: shakes.map(({ start, ...rest }) => ({ ...(start && { Start: start }), ...rest })) }),
    ...(fade && { FadeEffect: fade }),
    ...(swell !== undefined && { SwellEffect: { Start: swell } }),
    children,
  };
  return { template, clips };
};

module.exports = { createTemplate };
