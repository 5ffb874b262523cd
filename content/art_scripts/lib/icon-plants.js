// The game's own icons of plants, fruit and sweets. See icons.js.
const { box, circle, ellipse, polygon, shape } = require('./paint.js');
const {
  GOLD, DARK_GOLD, PALE_GOLD, RED, DARK_RED, GREEN, DARK_GREEN, WOOD, PALE_WOOD, DARK_WOOD, PAPER, DARK_PAPER, stroke,
  turned, add,
} = require('./icon-pieces.js');

const PALE_GREEN = '#86e24a';
const [PINK, DARK_PINK] = ['#ff8fb8', '#e0558e'];

// ---------- flowers
/** A flower seen from above, with round petals. */
const flower = (name, petals, colour, dark, [middle, darkMiddle]) =>
  add(
    name,
    [
      [...Array(petals)].map((_, i) => ellipse(16, 8, 5.2, 6.6, colour, turned((i * 360) / petals))).join(''),
      shape('M31,8V31H8Q24,28 25,10Z', dark, 'opacity=".75"') +
        [...Array(petals)].map((_, i) => box(15.4, 6, 1.2, 8, 0.6, dark, turned((i * 360) / petals))).join(''),
    ],
    [circle(16, 16, 5, middle), circle(17.4, 17.4, 5, darkMiddle) + circle(15.2, 15.2, 4.4, middle)],
  );
flower('blossom', 5, PINK, DARK_PINK, [PALE_GOLD, DARK_GOLD]);
flower('white-flower', 6, '#ffffff', '#c4d2f0', [GOLD, DARK_GOLD]);
add(
  'tulip',
  [box(14.6, 16, 2.8, 14.6, 1.2, DARK_GREEN)],
  [
    shape('M15.6,30.4Q4.6,28.6 4.4,17.4Q13.6,19.6 15.6,30.4Z', GREEN) +
      shape('M16.4,30.4Q27.4,28.6 27.6,17.4Q18.4,19.6 16.4,30.4Z', DARK_GREEN),
  ],
  [
    shape('M7.4,4.4Q10.6,4.6 12.6,7Q14,3.6 16,1.8Q18,3.6 19.4,7Q21.4,4.6 24.6,4.4Q27,19 16,19.4Q5,19 7.4,4.4Z', RED),
    shape('M24,3Q29,20 13,20.4Q21,16 19.4,7Q21,4 24,3Z', DARK_RED) + shape('M16,2Q20,8 16,14Q12,8 16,2Z', '#ff8a80'),
  ],
);
add(
  'potted-plant',
  [shape('M16,20Q2.4,20 2.6,8.4Q13.4,8 16,20Z', GREEN) + shape('M16,20Q29.6,20 29.4,8.4Q18.6,8 16,20Z', DARK_GREEN)],
  [shape('M16,20.6Q8.6,10 16,1.4Q23.4,10 16,20.6Z', PALE_GREEN), shape('M16,1L25,10L16,21Z', GREEN)],
  [shape('M7.6,21H24.4L22.4,29.2Q22.2,30.4 21,30.4H11Q9.8,30.4 9.6,29.2Z', WOOD), box(19, 20, 7, 11, 0, DARK_WOOD)],
  [box(6, 17.6, 20, 5, 1.6, PALE_WOOD), box(19.6, 17, 8, 6, 0, WOOD)],
);

add(
  'lotus',
  [shape('M2.4,24Q16,31.4 29.6,24Q27,30 16,30Q5,30 2.4,24Z', GREEN)],
  [
    shape('M16,27.4Q2.6,27 2.4,14Q12,14.4 16,27.4Z', PINK) +
      shape('M16,27.4Q29.4,27 29.6,14Q20,14.4 16,27.4Z', DARK_PINK),
  ],
  [shape('M16,27.6Q6.6,21 9,8.4Q16,14 16,27.6Z', '#ffb4d0') + shape('M16,27.6Q25.4,21 23,8.4Q16,14 16,27.6Z', PINK)],
  [shape('M16,27.8Q8.6,16 16,4Q23.4,16 16,27.8Z', '#ffd4e4'), shape('M16,3L25,16L16,28Z', '#ffa0c4')],
);

// ---------- mushrooms, leaves and stones
add(
  'mushroom',
  [
    shape('M11.4,15H20.6L22.4,27Q22.4,30.2 16,30.2Q9.6,30.2 9.6,27Z', PAPER),
    shape('M18,14H24V31H16Q20,24 18,14Z', DARK_PAPER),
  ],
  [
    shape('M2.2,16.4Q2.6,2.4 16,2.2Q29.4,2.4 29.8,16.4Q29.6,19.4 26,19.4H6Q2.4,19.4 2.2,16.4Z', RED),
    shape('M22,2Q27,15 7,20H31V2Z', DARK_RED) +
      circle(12.4, 8, 3.4, '#ffffff') +
      circle(21.6, 12.2, 3, '#ffe4e0') +
      circle(6.6, 14.2, 2.2, '#ffffff'),
  ],
);
const mapleHalf = [[16, 1.4], [18.4, 6.2], [21.2, 4.8], [20.6, 10.8], [24.2, 7.6], [25.2, 10], [29, 9.4], [27.6, 13.2], [29.6, 14.8], [23.2, 20], [24, 22.8], [16.8, 21.8]];
const maple = [...mapleHalf, ...mapleHalf.map(([x, y]) => [32 - x, y]).reverse()];
add('maple-leaf', [
  polygon(maple, '#ff6a35', `${turned(24)} stroke="#ff6a35" stroke-width="1.4" stroke-linejoin="round"`) +
    box(14.9, 20, 2.2, 10.6, 1, '#c23a2c', turned(24)),
  box(16, 0, 18, 24, 0, '#d23f2c', turned(24)) +
    `<path d="M16,29V7M16,19L9,12.6M16,19L23,12.6" fill="none" stroke="#ffc06a" stroke-width="1.4" ${turned(24)}/>`,
]);
add('fallen-leaf', [
  shape('M28.8,3.2Q31,17.6 22,23.4Q15.4,27 8.8,23.2Q5,16.6 8.6,10Q14.4,1.4 28.8,3.2Z', '#f0a03a') +
    stroke('M9.4,22.6L3.6,28.6', '#a85a2c', 2.6),
  polygon(
    [[29, 3], [8, 24], [20, 30], [34, 18]], '#cf7228',
  ) + stroke('M4,28.2L24.4,7.6M13,19V12M18,14V8.4M14,18.2H21M19,13H24.6', '#ffdc9a', 1.3),
]);
add('rock', [
  polygon(
    [[2.4, 25], [5.6, 13], [13, 5.4], [21.4, 6.6], [28.4, 15], [29.8, 25], [25.4, 28.8], [6, 28.8]],
    '#a9a4c4',
    'stroke="#a9a4c4" stroke-width="1.6" stroke-linejoin="round"',
  ),
  polygon([[20, 4], [23, 15], [17, 31], [32, 31], [32, 12]], '#736d98') +
    polygon([[13, 4], [22, 5], [23, 15], [11, 16], [5, 13]], '#d4d0e6'),
]);

// ---------- fruit, vegetables and sweets
add('leafy-green', [
  shape(
    'M14.4,29.6Q9,28.4 8.8,24.6Q3.6,23.6 5.2,18.6Q1.8,14.4 5.8,11.2Q5.6,6 10.8,5.8Q13.6,1.6 17.6,3.6Q22.6,2 24.6,6.6Q29,8.4 27.4,13Q30.6,17.6 26.4,20.4Q26.4,25 21.8,25.4Q20,29 17,29.6Z',
    GREEN,
  ),
  shape('M23,3Q27,18 14,30H32V2Z', DARK_GREEN) +
    shape('M13.8,31Q15,18 16,7.4Q17.4,18 18.2,31Z', '#e4ffc0') +
    stroke('M15.4,22L9.6,17.6M16.8,22L22.4,17.6M15.6,15L11.4,11.4M16.4,15L20.8,11.4', '#e4ffc0', 1.5),
]);
add(
  'cherries',
  [stroke('M9.6,19Q11,9 20.6,4.6Q21.4,12 22.4,17', DARK_GREEN, 2.4)],
  [shape('M20,5.2Q25.6,0.4 30.4,5.4Q25.6,10.6 20,5.2Z', GREEN), shape('M20,5L31,5V11H20Z', DARK_GREEN)],
  [
    circle(22.6, 21.4, 6.8, RED),
    shape('M26,13Q28,24 17,28H31V13Z', DARK_RED) + ellipse(20, 18.6, 1.4, 2, '#ffffff', turned(40, 20, 18.6)),
  ],
  [
    circle(9.4, 23, 7, RED),
    shape('M12.6,15Q15,26 4,30H18V15Z', DARK_RED) + ellipse(6.6, 20.2, 1.5, 2.1, '#ffffff', turned(40, 6.6, 20.2)),
  ],
);
add(
  'candy',
  [
    polygon(
      [[11, 16], [2.2, 10.2], [4.4, 16], [2.2, 21.8]],
      PINK,
      `${turned(-38)} stroke="${PINK}" stroke-width="1.6" stroke-linejoin="round"`,
    ) +
      polygon(
        [[21, 16], [29.8, 10.2], [27.6, 16], [29.8, 21.8]],
        DARK_PINK,
        `${turned(-38)} stroke="${DARK_PINK}" stroke-width="1.6" stroke-linejoin="round"`,
      ),
  ],
  [
    circle(16, 16, 7.8, '#ffffff'),
    shape(
      'M16,16Q11,12 13,7H18Q16,11 16,16Q20,11 25,12V17Q20,16 16,16Q21,19 19.4,25H14Q16.6,20 16,16Q12,21 7,20V15Q12,16.6 16,16Z',
      '#f2407a',
    ) + shape('M22,8Q24,18 12,24H25V8Z', '#2b1560', 'opacity=".2"'),
  ],
);
add(
  'pie',
  [shape('M3.4,18H28.6L25.4,26.6Q25,27.6 24,27.6H8Q7,27.6 6.6,26.6Z', '#c4d2f0'), box(20, 17, 10, 11, 0, '#8f9cc4')],
  [
    shape(
      'M2.6,17.6Q3,8 16,7.6Q29,8 29.4,17.6Q29.4,20.6 26.4,20.4Q23.6,21.6 21,20.2Q18.4,21.8 16,20.2Q13.6,21.8 11,20.2Q8.4,21.6 5.6,20.4Q2.6,20.6 2.6,17.6Z',
      '#f0b45c',
    ),
    shape('M22,8Q27,18 9,22H31V8Z', '#cf7f38') +
      stroke('M11,13.4L12.4,11M16,13.2V10.6M21,13.4L19.6,11', '#8f4a2a', 1.8),
  ],
);
add(
  'coconut',
  [circle(16, 16, 13, '#8a5234')],
  [
    shape('M4.4,10.4Q16,4 27.6,10.4Q31,24 16,27.6Q1,24 4.4,10.4Z', '#8a5234'),
    shape('M24,4Q27,20 9,28H31V4Z', '#5c3226'),
  ],
  [ellipse(15.6, 12.4, 10, 6.4, '#ffffff'), ellipse(15.6, 13.6, 7, 4, '#d4e4f8')],
);
