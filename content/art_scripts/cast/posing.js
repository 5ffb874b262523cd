// Turns a pose from moves.json into changes of one figure's parts: {Torso: {turn: 12}, ...}
//
// A figure is {parts: {name: {node, parent, path}}}, with parents before their children. `parent` is the name of the
// part to which this part is attached.
const DEGREES = 180 / Math.PI;
const LEG = /^Leg(Front|Back)(Far)?$/;
const NO_ELBOW = 20; // the maximum turn of an arm without an elbow towards its target, in degrees

const clamp = (value, low, high) => Math.min(high, Math.max(low, value));

/** The angle of a triangle between the sides a and b, by the law of cosines. */
const triangleAngle = (opposite, a, b) => Math.acos(clamp((a * a + b * b - opposite * opposite) / (2 * a * b), -1, 1));

/**
 * Combines two poses: turns and positions are added, and scales are multiplied. The second pose determines the
 * direction in which a part points.
 */
const add = (pose, other) => {
  const sum = { ...pose };
  for (const [name, change] of Object.entries(other)) sum[name] = addChange(sum[name], change);
  return sum;
};

const addChange = (change, other) => {
  const sum = { ...change };
  for (const [key, value] of Object.entries(other)) {
    if (key === 'pointing' || key === 'under') sum[key] = value;
    else sum[key] = key.startsWith('scale') ? (sum[key] ?? 1) * value : (sum[key] ?? 0) + value;
  }
  return sum;
};

/** Returns the same pose with all changes multiplied by a factor. */
const scalePose = (pose, factor) =>
  Object.fromEntries(
    Object.entries(pose).map(([name, change]) => [
      name,
      Object.fromEntries(
        Object.entries(change).map(([key, value]) => {
          if (key === 'pointing' || key === 'under') return [key, value];
          return [key, key.startsWith('scale') ? 1 + (value - 1) * factor : value * factor];
        }),
      ),
    ]),
  );

/** `scale` sets both scaleX and scaleY. */
const expandScale = ({ scale, ...change }) => (scale ? { scaleX: scale, scaleY: scale, ...change } : change);

/** The position of a leg's foot relative to its hip, and how the leg is bent. */
const footPosition = ({ parts }, leg, changes = {}) => {
  const { node } = parts[leg];
  const shin = parts[`${leg}Shin`].node;
  const foot = parts[`${leg}Foot`]?.node;
  const thighLength = shin.y;
  const shinLength = foot ? foot.y : thighLength * 0.91 + 1.4; // including the sole
  const thigh = (node.turn + (changes[leg]?.turn || 0)) / DEGREES;
  const bend = (shin.turn + (changes[`${leg}Shin`]?.turn || 0)) / DEGREES;
  return {
    thighLength,
    shinLength,
    bendsBack: bend > -0.02,
    x: -thighLength * Math.sin(thigh) - shinLength * Math.sin(thigh + bend),
    y: thighLength * Math.cos(thigh) + shinLength * Math.cos(thigh + bend),
    flat: ((foot?.turn || 0) + shin.turn + node.turn) / DEGREES,
  };
};

/** Inverse kinematics: turns thigh, shin and foot so that the foot reaches (x, y), relative to the hip. */
const placeFoot = (figure, leg, { thighLength, shinLength, bendsBack, flat }, x, y, footTurn) => {
  const { parts } = figure;
  const distance = clamp(Math.hypot(x, y), Math.abs(thighLength - shinLength) + 0.5, thighLength + shinLength - 0.01);
  const sign = bendsBack ? 1 : -1;
  const straight = Math.atan2(-x, y);
  const thigh = straight - sign * triangleAngle(shinLength, thighLength, distance);
  const bend = sign * (Math.PI - triangleAngle(distance, thighLength, shinLength));
  const shin = parts[`${leg}Shin`].node;
  const foot = parts[`${leg}Foot`]?.node;
  return {
    [leg]: { turn: thigh * DEGREES - parts[leg].node.turn },
    [`${leg}Shin`]: { turn: bend * DEGREES - shin.turn },
    ...(foot && { [`${leg}Foot`]: { turn: (flat - thigh - bend) * DEGREES + footTurn - foot.turn } }),
  };
};

/**
 * Applies a pose to a figure. Returns the changes of its parts and their absolute angles. stand: changes that make a
 * figure stand on its legs, needed if it is drawn in a leap.
 */
const applyPose = (figure, pose, stand = {}) => {
  const { parts } = figure;
  const has = name => name in parts;
  const posesLegs = Object.keys(pose).some(name => LEG.test(name));
  const combined = add(
    Object.fromEntries(Object.entries(stand).filter(([name]) => !posesLegs || !name.startsWith('Leg'))),
    pose,
  );
  const changes = Object.fromEntries(
    Object.entries(combined)
      .filter(([name]) => has(name))
      .map(([name, change]) => [name, expandScale(change)]),
  );

  const legs = Object.keys(parts).filter(name => LEG.test(name) && has(`${name}Shin`));
  if (!has('Hips')) moveHips(figure, changes, combined.Hips, legs, posesLegs);
  const angles = resolveDirections(figure, changes);
  if (!posesLegs) placeFeet(figure, changes, combined, legs, stand);
  return { changes, angles };
};

/** For figures without hips: moves everything but the feet instead. */
const moveHips = ({ parts }, changes, { x = 0, y = 0 } = {}, legs, posesLegs) => {
  for (const [name, { parent }] of Object.entries(parts)) {
    if (parent !== 'Pose' || (/^Leg|^Earth|^Rubble/.test(name) && !legs.includes(name))) continue;
    if (posesLegs && legs.includes(name)) continue;
    changes[name] = addChange(changes[name], { x, y });
  }
};

/** Replaces `pointing`, an absolute direction, with the turn of the part. Returns the absolute angles of all parts. */
const resolveDirections = ({ parts }, changes) => {
  const angles = {};
  for (const [name, { node, parent }] of Object.entries(parts)) {
    const parentAngle = angles[parent] || 0;
    const change = changes[name];
    if (change?.pointing !== undefined) {
      const { pointing, ...others } = change;
      const isArm = name.startsWith('Arm'); // arms hang down, but weapons point upwards
      const hasElbow = name.endsWith('Fore') || `${name}Fore` in parts;
      let turn = pointing - (isArm ? 180 : 0) - parentAngle - node.turn;
      if (isArm && !hasElbow) turn = clamp(turn, -NO_ELBOW, NO_ELBOW);
      changes[name] = { ...others, turn: turn + (others.turn || 0) };
    }
    angles[name] = parentAngle + node.turn + (changes[name]?.turn || 0);
  }
  return angles;
};

/** Keeps the feet on the ground, or moves them as the pose specifies, while the hips move. */
const placeFeet = (figure, changes, pose, legs, stand) => {
  const { parts } = figure;
  const hips = pose.Hips || {};
  const standing = Object.fromEntries(legs.map(leg => [leg, footPosition(figure, leg, stand)]));
  const onGround = leg => standing[leg].y + ('Hips' in parts ? 0 : parts[leg].node.y);
  const ground = Math.max(...legs.map(onGround));
  for (const leg of legs) {
    const foot = standing[leg];
    const step = pose[`Foot${leg}`] || {};
    const x = (step.under ? 0 : foot.x) + (step.x || 0) - (hips.x || 0);
    const y = (step.under ? ground - onGround(leg) : 0) + foot.y + (step.y || 0) - (hips.y || 0);
    for (const [name, change] of Object.entries(placeFoot(figure, leg, foot, x, y, step.turn || 0)))
      changes[name] = { ...changes[name], ...change };
  }
};

module.exports = { add, applyPose, scalePose };
