// Helpers for drawing heads. In these drawings, the neck is at 0, 0, and the light comes from the upper left.
const { darker, ellipse, group, line, shape } = require('../../lib/bodies.js');
const { inside, silhouette } = require('../../lib/ink.js');
const { mix } = require('../../lib/paint.js');

const SKIN = {
  snow: '#e4e4f4',
  lilac: '#d9c4ee',
  shell: '#ffdcc2',
  peach: '#ffc398',
  honey: '#e5a268',
  cinnamon: '#b87444',
  cocoa: '#8a563a',
};

/** The colour of skin in the shade. */
const warmer = (colour, fraction) => mix(colour, '#a8324a', fraction);

/** A piece with an outline of its own, which separates it from what is behind it. */
const piece = (...art) => inside(silhouette(art.join(''), 0.85)) + art.join('');

/**
 * A shape with shade along its right and lower edge. x, y: a point near the upper left edge, from which straight lines
 * to all points of the outline stay inside the shape; width: the width of the shade, as a fraction of the shape
 */
const lit = (outline, colour, [x, y], width = 0.12, shade = darker(colour, 0.22)) =>
  shape(outline, shade) + group(`translate(${x * width},${y * width}) scale(${1 - width})`, shape(outline, colour));

const JAWS = {
  soft: 'M-8,-11Q-8.5,-5 -6,-1.6Q-3.2,1.9 0,1.9Q3.2,1.9 6,-1.6Q8.5,-5 8,-11Q7.6,-17 0,-17Q-7.6,-17 -8,-11Z',
  slim: 'M-7.9,-11Q-8.4,-5.4 -4.8,-1.4Q-2.2,2 0,2Q2.2,2 4.8,-1.4Q8.4,-5.4 7.9,-11Q7.4,-17 0,-17Q-7.4,-17 -7.9,-11Z',
  broad: 'M-8.3,-11Q-8.6,-5 -7.4,-1.2Q-5,2.4 0,2.4Q5,2.4 7.4,-1.2Q8.6,-5 8.3,-11Q8,-17 0,-17Q-8,-17 -8.3,-11Z',
};

/** The face of a person, with a nose. Eyes and mouth are added later. jaw: soft, slim or broad */
const personFace = (colour, jaw, hasEars = true) => {
  const shade = warmer(colour, 0.2);
  return (
    (hasEars ? ellipse(-8.2, -7.4, 2, 2.7, colour) + ellipse(8.2, -7.4, 2, 2.7, shade) : '') +
    lit(JAWS[jaw], colour, [-6, -13], 0.09, shade) +
    shape('M-.5,-7.4Q2.2,-5.6 1.5,-4.7Q.3,-3.9 -1.1,-4.8Q.3,-5.4 -.5,-7.4Z', warmer(colour, 0.36))
  );
};

/** The pirates' skull and crossbones, with its centre at x, y. */
const pirateSign = (x, y, scale) =>
  group(
    `translate(${x},${y}) scale(${scale})`,
    line('M-5.4,-2L5.4,3.6M5.4,-2L-5.4,3.6', '#fff3da', 1.5),
    shape('M-3.6,-1Q-3.8,-4.8 0,-4.8Q3.8,-4.8 3.6,-1L2.2,.8V3H-2.2V.8Z', '#fff'),
    shape('M-2.9,-2.2L-.5,-1.4Q-.8,.4 -2,.2Q-3,-.4 -2.9,-2.2ZM2.9,-2.2L.5,-1.4Q.8,.4 2,.2Q3,-.4 2.9,-2.2Z', '#2b2140'),
    line('M-.8,1.8V2.8M.8,1.8V2.8', '#2b2140', 0.5),
  );

module.exports = { SKIN, lit, personFace, piece, pirateSign, warmer };
