// Writes a depfile with all files that a script has used, so that the build runs the script again if one of them
// changes. tools/draw loads this module before the script.
const fs = require('fs');
const path = require('path');

const CONTENT = path.join(__dirname, '../..');
const { DEPFILE, OUTPUT } = process.env;
const used = new Set();

// Folders are listed, too, because new files can change the result of a script that reads all files of a folder.
for (const name of ['readdirSync', 'readFileSync']) {
  const read = fs[name];
  fs[name] = (file, ...options) => {
    used.add(path.resolve(String(file)));
    return read(file, ...options);
  };
}

process.on('exit', () => {
  const files = [...used, ...Object.keys(require.cache)].filter(file => file.startsWith(CONTENT + path.sep));
  const escaped = [...new Set(files)].map(file => file.replace(/[ #]/g, '\\$&'));
  fs.writeFileSync(DEPFILE, `${OUTPUT}: ${escaped.join(' \\\n  ')}\n`);
});
