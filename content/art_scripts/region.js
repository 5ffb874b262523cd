// node region.js OUT NAME
//
// Draws the layers and the moving parts of a region of the world map, or the pins of all regions.
const fs = require('fs');
const path = require('path');
const { output, canvas, WIDTH } = require('./lib/paint.js');

console.log = () => {};
const PER_UNIT = 64;
// Image pixels per pixel of the drawing. With this factor, two images fit above each other into a layer of the
// TextureAtlas.
const SHARPNESS = 1.05;
const WIDEST = 2032; // TextureAtlas::MaxImageSize
const [out, name] = process.argv.slice(2);
const folder = path.join(out, 'pictures');
Object.assign(output, { folder, layers: true });
Object.assign(canvas, { isWide: true, left: -0.35 * WIDTH, right: 1.35 * WIDTH });
require(`./regions/${name}.js`);

const list = { folder: `Sprites/Map/${name}/`, trimmed: true, pictures: {} };
const drawn = fs.readdirSync(folder, { recursive: true }).filter(file => file.endsWith('.svg'));
for (const file of drawn.sort()) {
  const svg = fs.readFileSync(path.join(folder, file), 'utf8');
  const [width, height] = ['width', 'height'].map(side => Number(svg.match(new RegExp(` ${side}="([\\d.]+)"`))[1]));
  const size = Math.floor(height * Math.min(SHARPNESS, WIDEST / width));
  list.pictures[path.basename(file, '.svg')] = { icon: file, size, units: height / PER_UNIT };
}
fs.writeFileSync(path.join(folder, `${name}.json`), JSON.stringify(list, null, 2));
