// Draws the scenery of live events for Prefabs/Ui/Events, and the images that players download: the banners and icons
// of events, and the images of offers and news.
const fs = require('fs');
const path = require('path');
const paint = require('./lib/paint.js');
const { filledArea, writeContent, writePictures } = require('./lib/content.js');
const { convertSvg } = require('./lib/images.js');
const { LEFT, WIDTH, WORLDS, BANNERS, SIGNS } = require('./pieces/event-worlds.js');
const banners = require('./pieces/events.js');
const news = require('./pieces/news.js');

const out = process.argv[2];
const writeImage = (file, bytes) => {
  fs.mkdirSync(path.dirname(file), { recursive: true });
  fs.writeFileSync(file, bytes);
};

/** The bounds of a character, down to the window's frame, which hides the feet. */
const areaOf = drawing => filledArea(drawing, { left: LEFT, top: -40, width: WIDTH, height: 610 });

const pictures = {};
/** Draws a part of an event's scenery and returns its widget, for a canvas of 1920 x 1080. */
const part = async (name, draw, { area, size = 1 }) => {
  paint.start(7);
  const drawing = draw();
  const { left, top, width, height } = area || (await areaOf(drawing));
  writeImage(path.join(out, 'pictures', `${name}.svg`), paint.svgFile(drawing, { left, top, width, height }));
  pictures[name] = { icon: `${name}.svg`, size: Math.round(height * size) };
  return {
    image: `Sprites/Events/${name}`,
    at: [Math.round((left + width / 2 - 640) * 1.5), Math.round((360 - top - height / 2) * 1.5)],
    size: [Math.round(width * 1.5), Math.round(height * 1.5)],
  };
};

const worlds = async () => {
  for (const [name, world] of Object.entries(WORLDS)) {
    const back = await part(name, world.back, { area: { left: LEFT, top: 0, width: WIDTH, height: 720 } });
    // GrowToCover enlarges the image on long screens.
    const ground = { anchor: 'wide', size: [400, back.size[1]], children: [{ ...back, GrowToCover: {} }] };
    const hero = await part(`${name}_hero`, world.hero, { size: 1.35 });
    const front = await part(`${name}_front`, world.front, {
      area: { left: -70, top: -70, width: 140, height: 140 },
      size: 1.5,
    });
    const alive = { ClipPlayer: { Animation: 'Animations/Ui/EventHero', Automatic: 'Live' } };
    const feet = [hero.at[0], hero.at[1] - hero.size[1] / 2];
    const air = Object.entries(world.air).map(([particle, icon]) => {
      pictures[`${name}_${particle}`] = { icon, size: 64, ink: 4 };
      return `Sprites/Events/${name}_${particle}`;
    });
    writeContent(
      `Prefabs/Ui/Events/${name}`,
      {
        size: [100, 100],
        children: [
          {
            name: 'Back',
            anchor: 'fill',
            children: [ground, { ...hero, at: feet, name: 'Hero', pivot: [0.5, 0], ...alive }],
          },
          {
            name: 'Front',
            anchor: 'fill',
            children: [
              { ...front, anchor: 'bottom left', at: [46, 36], pivot: [0.3, 0.24], size: [150, 150] },
              {
                name: 'Air',
                layer: 'UI',
                anchor: 'top',
                at: [-500, -90],
                size: [10, 10],
                CanvasParticleSorting: { RelativeToParentCanvas: true, SortingOrderOffset: 2 },
                ParticleSystem: {
                  Sprites: air,
                  Rate: 1.6,
                  Burst: 0,
                  Life: [5, 7],
                  Speed: [40, 90],
                  Direction: -90,
                  Spread: 50,
                  Size: [26, 46],
                  StartRotation: [-30, 30],
                  Spin: [-50, 50],
                  Area: [1000, 20],
                  Gravity: [0, -8],
                  Layer: 'UI',
                },
              },
            ],
          },
        ],
      },
      `The world of the event "${name}".`,
    );
  }
  writePictures('events', { folder: 'Sprites/Events/', pictures });
};

const downloads = async () => {
  const write = async (name, draw, size, isRound) => {
    paint.start();
    const steps = isRound ? { png: {} } : { flatten: {}, jpeg: { quality: 88 } };
    writeImage(path.join(out, 'downloads', name), await convertSvg(paint.svgFile(draw(), size), steps));
  };
  const writeAll = (list, fileName, size, isRound) =>
    Promise.all(Object.entries(list).map(([name, draw]) => write(fileName(name), draw, size, isRound)));
  const bannerSize = { width: 1024, height: 512 };
  const events = { ...banners.EVENTS, ...BANNERS };
  await writeAll({ ...banners.KINDS, ...events }, name => `LiveOpsEvents/${name}_default`, bannerSize);
  // For the lobby's home page.
  await writeAll(events, name => `LiveOpsEvents/${name}_sign_landing_default`, bannerSize);
  await writeAll(
    { ...banners.SIGNS, ...SIGNS }, name => `LiveOpsEvents/${name}_sign_default`, { width: 200, height: 200 }, true,
  );
  await writeAll(banners.PACKS, name => `Offers/${name}_default.jpg`, bannerSize);
  await writeAll(banners.NEWS, name => `Events/${name}_default.jpg`, bannerSize);
  await writeAll(news, name => `Events/${name}_default.jpg`, bannerSize);
};

worlds().then(downloads);
