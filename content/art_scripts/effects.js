// Converts the effects in content/effects into templates with animation clips, and draws their images.
const fs = require('fs');
const path = require('path');
const paint = require('./lib/paint.js');
const pictures = require('./effects/pictures.js');
const { createTemplate } = require('./effects/templates.js');
const { writeContent, writePictures, writeSvg } = require('./lib/content.js');

const folder = path.join(__dirname, '../effects');

const list = {};
for (const [name, { width, height, border, draw }] of Object.entries(pictures)) {
  paint.start(7);
  writeSvg(name, draw(), { left: -width / 2, top: -height / 2, width, height });
  list[name] = { icon: `${name}.svg`, size: height, ...(border && { border }) };
}
writePictures('effects', { folder: 'Sprites/Battle/Effects/', pictures: list });

for (const file of fs.readdirSync(folder)) {
  if (!file.endsWith('.json')) continue;
  const name = path.basename(file, '.json');
  const { template, clips } = createTemplate(name, require(path.join(folder, file)));
  writeContent(`Prefabs/Battle/Effects/${name}`, template);
  for (const [clip, animation] of Object.entries(clips)) writeContent(clip, animation);
}
