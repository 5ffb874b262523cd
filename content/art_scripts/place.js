// node place.js NAME FOLDER [PACKER ICONS OUT]
//
// Draws a battlefield and packs its images with PACKER (programs/pack_pictures). At a terminal, it also prints the
// positions of the moving parts, which have to be entered in the template.
const { execFileSync } = require('child_process');
if (!process.stdout.isTTY) console.log = () => {};
const [name, folder, packer, icons, out] = process.argv.slice(2);
require('./lib/place.js').drawPlace(name, folder);
if (packer) execFileSync(packer, [folder, icons, `${out}/pictures.json`], { stdio: 'inherit' });
