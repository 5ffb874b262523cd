// node place.js OUT NAME
//
// Draws a battlefield. When run in a terminal, it also prints the positions of the moving parts, which have to be
// entered in the template.
if (!process.stdout.isTTY) console.log = () => {};
const [out, name] = process.argv.slice(2);
require('./lib/place.js').drawPlace(name, `${out}/pictures`);
