// node place.js NAME FOLDER    draws a place in which battles are fought, for the game's picture packer
const [name, folder] = process.argv.slice(2);
require('./lib/place.js').drawPlace(name, folder);
