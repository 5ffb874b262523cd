// node place.js NAME FOLDER [PACKER ICONS OUT]    draws a place in which battles are fought, and lets the game's picture packer
// pack it. On a terminal it also tells where the moving pieces stand in their template.
const { execFileSync } = require('child_process');
if (!process.stdout.isTTY) console.log = () => {};
const [name, folder, packer, icons, out] = process.argv.slice(2);
require('./lib/place.js').drawPlace(name, folder);
if (packer) execFileSync(packer, [folder, icons, `${out}/pictures.json`], { stdio: 'inherit' });
