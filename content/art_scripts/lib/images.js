// Measures drawings and converts them into image files. Both take long, so the results are cached in ~/.cache/vyx by
// the hash of the drawing. programs/pack_pictures also keeps its images there, and all copies of the project share
// them.
const fs = require('fs');
const os = require('os');
const path = require('path');
const { createHash } = require('crypto');

const hash = content => createHash('md5').update(content).digest('hex');
const cache = path.join(process.env.XDG_CACHE_HOME || path.join(os.homedir(), '.cache'), 'vyx');
// Part of the cache key, because other versions of this file or of sharp may produce different results.
const version = [__filename, path.join(__dirname, '../../package-lock.json')].map(file => hash(fs.readFileSync(file)));

/** Returns the content of a cached file without the hash at its start, or null if the file is missing or incomplete. */
const readStored = file => {
  if (!fs.existsSync(file)) return null;
  const stored = fs.readFileSync(file);
  const content = stored.subarray(32);
  if (stored.toString('latin1', 0, 32) !== hash(content)) return null;
  const now = new Date();
  fs.utimesSync(file, now, now); // tools/run_cached deletes files that haven't been used for a month
  return content;
};

/** Returns the result of compute(sharp, svg, options) as a buffer, from the cache if possible. */
const cached = async (compute, svg, options) => {
  const file = path.join(cache, `${hash([...version, compute.name, JSON.stringify(options), svg].join('\n'))}.drawing`);
  const stored = readStored(file);
  if (stored) return stored;
  const content = Buffer.from(await compute(require('sharp'), svg, options));
  const unfinished = `${file}.${process.pid}`;
  fs.mkdirSync(cache, { recursive: true });
  fs.writeFileSync(unfinished, Buffer.concat([Buffer.from(hash(content)), content]));
  fs.renameSync(unfinished, file);
  return content;
};

const findVisible = async (sharp, svg) => {
  const image = sharp(Buffer.from(svg), { unlimited: true });
  const { data, info } = await image.ensureAlpha().raw().toBuffer({ resolveWithObject: true });
  let [left, top, right, bottom] = [Infinity, Infinity, -1, -1];
  for (let y = 0; y < info.height; y++) {
    for (let x = 0; x < info.width; x++) {
      if (data[(y * info.width + x) * 4 + 3] <= 8) continue;
      left = Math.min(left, x);
      right = Math.max(right, x);
      top = Math.min(top, y);
      bottom = y;
    }
  }
  return JSON.stringify(right < 0 ? null : { left, top, width: right + 1 - left, height: bottom + 1 - top });
};

const findTrimmed = async (sharp, svg) => {
  const image = sharp(Buffer.from(svg), { unlimited: true }).trim({ threshold: 0 });
  const { info } = await image.toBuffer({ resolveWithObject: true });
  const { trimOffsetLeft, trimOffsetTop, width, height } = info;
  return JSON.stringify({ left: -trimOffsetLeft, top: -trimOffsetTop, width, height });
};

const convert = (sharp, svg, steps) =>
  Object.entries(steps)
    .reduce((image, [step, options]) => image[step](options), sharp(Buffer.from(svg), { unlimited: true }))
    .toBuffer();

module.exports = {
  /** The bounds of all visible pixels of an SVG file: {left, top, width, height}, or null if there are none. */
  visibleBounds: async svg => JSON.parse(await cached(findVisible, svg)),

  /** The bounds of an SVG file without its margins, in pixels. Margins have the colour of the upper left corner. */
  trimmedBounds: async svg => JSON.parse(await cached(findTrimmed, svg)),

  /**
   * Converts an SVG file into another format, and returns the new file. steps: sharp's methods with their options, such
   * as {resize: 128, png: {}}
   */
  convertSvg: (svg, steps) => cached(convert, svg, steps),
};
