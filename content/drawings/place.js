// node place.js NAME FOLDER    draws a place in which battles are fought, for the game's picture packer. On a terminal it also
//                              tells where the moving pieces stand in their template.
if (!process.stdout.isTTY) console.log = () => {};
const [name, folder] = process.argv.slice(2);
require('./lib/place.js').drawPlace(name, folder);
