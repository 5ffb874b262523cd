// The game's own icons of things at home: furniture, clothes, toys and tools. See icons.js.
const { INK, box, circle, ellipse, polygon, shape, starPoints } = require('./paint.js');
const {
  GOLD, DARK_GOLD, PALE_GOLD, BLUE, DARK_BLUE, RED, DARK_RED, GREEN, DARK_GREEN, PURPLE, DARK_PURPLE, STEEL,
  MIDDLE_STEEL, DARK_STEEL, WOOD, PALE_WOOD, DARK_WOOD, stroke, turned, star, add,
} = require('./icon-pieces.js');

// ---------- around the house
add(
  'basket',
  [`<path d="M6,17Q6,3 16,3Q26,3 26,17" fill="none" stroke="${WOOD}" stroke-width="3"/>`],
  [
    shape('M3.6,15H28.4L25.8,28Q25.4,29.8 23.6,29.8H8.4Q6.6,29.8 6.2,28Z', PALE_WOOD),
    shape('M21,14H30V31H17Z', WOOD) +
      stroke('M9.4,18L10.6,29M16,18V29M22.6,18L21.4,29M5,22H27M6,26H26', DARK_WOOD, 1.3),
  ],
  [box(2.4, 13, 27.2, 4.8, 2.2, PALE_GOLD), box(21, 12, 10, 7, 0, GOLD)],
);
add(
  'bucket',
  [`<path d="M4.6,11Q6,1.8 16,1.8Q26,1.8 27.4,11" fill="none" stroke="${DARK_STEEL}" stroke-width="2.2"/>`],
  [
    shape('M4.4,10.6H27.6L24.6,27.4Q24.2,29.8 21.8,29.8H10.2Q7.8,29.8 7.4,27.4Z', BLUE),
    shape('M20.6,9H29V31H15Q20,26 20.6,9Z', DARK_BLUE) + stroke('M9,16L10.4,25', '#a8dcff', 2),
  ],
  [ellipse(16, 11, 12.6, 4, STEEL), ellipse(16, 11.6, 9.8, 2.5, '#5cd6f5')],
);
add(
  'chair',
  [box(6.6, 20, 3.6, 10.4, 1.4, WOOD) + box(21.8, 20, 3.6, 10.4, 1.4, DARK_WOOD)],
  [
    box(6.6, 1.8, 18.8, 17, 3, PALE_WOOD),
    box(20.6, 1, 6, 19, 0, WOOD) +
      box(11.4, 6, 2, 14, 1, DARK_WOOD) +
      box(15.4, 6, 2, 14, 1, DARK_WOOD) +
      box(19.4, 6, 2, 14, 1, DARK_WOOD),
  ],
  [box(4.6, 16.6, 22.8, 6.4, 2.4, RED), box(21, 16, 8, 8, 0, DARK_RED)],
);
add(
  'toolbox',
  [
    `<path d="M10.6,11V7.6Q10.6,4.6 13.6,4.6H18.4Q21.4,4.6 21.4,7.6V11" fill="none" stroke="${DARK_STEEL}" stroke-width="2.8"/>`,
  ],
  [box(2.6, 16, 26.8, 12.8, 2, RED), box(22, 15, 8, 15, 0, DARK_RED)],
  [box(2.6, 9.6, 26.8, 8.4, 2.2, '#ff7a72'), box(22, 9, 8, 10, 0, RED)],
  [box(6.4, 15, 4.4, 6, 1, PALE_GOLD) + box(21.2, 15, 4.4, 6, 1, GOLD)],
);
add('sponge', [
  box(2.6, 10, 26.8, 16, 4, GOLD, turned(-14)),
  box(2, 20, 28, 7, 0, DARK_GOLD, turned(-14)) +
    circle(9, 15.6, 1.7, DARK_GOLD) +
    circle(15.4, 18.4, 1.3, DARK_GOLD) +
    circle(17.6, 12.4, 1.9, DARK_GOLD) +
    circle(24.6, 13.6, 1.5, DARK_GOLD) +
    circle(22, 17.4, 1.1, DARK_GOLD) +
    circle(10.6, 20.8, 1.1, '#b87008'),
]);
const bubble = (x, y, radius) => [
  circle(x, y, radius, '#9fdcff'),
  circle(x + radius * 0.2, y + radius * 0.2, radius, '#5cb4f0') +
    circle(x - radius * 0.08, y - radius * 0.08, radius * 0.86, '#c8f0ff') +
    ellipse(
      x - radius * 0.4,
      y - radius * 0.4,
      radius * 0.3,
      radius * 0.2,
      '#ffffff',
      turned(-40, x - radius * 0.4, y - radius * 0.4),
    ),
];
add('bubbles', bubble(12, 19.4, 9.6), bubble(23.4, 9.4, 6.4), bubble(25, 24.4, 4.2));
add(
  'house-with-garden',
  [box(7, 4.4, 4, 9, 0.8, '#c46a5a')],
  [
    box(5, 14, 22, 15, 1.4, '#ffefcc'),
    box(20, 13, 8, 17, 0, '#eac88f') + box(4, 13, 24, 4.4, 0, '#e0b27c') + box(8, 19.4, 5.6, 5, 0.8, '#5cb4f0'),
  ],
  [
    shape(
      'M8.4,4.6H23.6Q24.6,4.6 25.1,5.5L30,14.2Q30.6,16.4 28.6,16.4H3.4Q1.4,16.4 2,14.2L6.9,5.5Q7.4,4.6 8.4,4.6Z',
      BLUE,
    ),
    shape('M20,4H25L32,17H22Z', DARK_BLUE),
  ],
  [box(17, 19, 5.6, 10.4, 1.4, WOOD)],
  [
    circle(5.6, 27, 3.6, GREEN) + circle(10.6, 27.4, 3, GREEN) + circle(26.4, 26.8, 3.8, DARK_GREEN),
    circle(5, 26, 1.1, '#ff8fb8') + circle(26.4, 25.6, 1.2, '#ff8fb8'),
  ],
);
add(
  'cooking',
  [box(19, 4.4, 14, 4, 2, DARK_WOOD, turned(-42, 21, 9))],
  [circle(13.6, 18, 11.8, '#5a4a98'), circle(13.6, 18, 11.8, '#3a2d6a') + circle(12.6, 17, 11.4, '#5a4a98')],
  [shape('M6,15.4Q7.4,9.6 13,11Q19.6,8.6 20.8,14.6Q24,19.6 18.8,22.4Q14.4,27.4 9.6,23.8Q3.6,21.6 6,15.4Z', '#ffffff')],
  [
    circle(13.4, 17.4, 4.3, GOLD),
    circle(14.8, 18.8, 4.3, DARK_GOLD) + circle(12.8, 16.8, 3.8, GOLD) + ellipse(12, 15.6, 1.3, 0.9, '#ffffff'),
  ],
);
add(
  'diya-lamp',
  [
    shape('M16,2.4Q21.6,9 20,13.4Q16,17 12,13.4Q10.4,9 16,2.4Z', '#ff9f2e'),
    shape('M16,7.4Q18.6,11 16,15Q13.4,11 16,7.4Z', '#fff0a0'),
  ],
  [
    shape('M2,14Q16,18.4 30,14Q28.6,27.6 16,28Q3.4,27.6 2,14Z', '#d8683c'),
    shape('M22,13Q24,25 10,28H31V13Z', '#a03c3c') +
      circle(10, 21, 1.5, GOLD) +
      circle(16, 22.4, 1.5, GOLD) +
      circle(22, 21, 1.5, GOLD),
  ],
);
add(
  'computer-mouse',
  [stroke('M16,8Q16,4 20,4Q24,4 24,1.6', DARK_STEEL, 2.2)],
  [
    box(6.4, 6.6, 19.2, 24, 9.6, STEEL),
    shape('M22,5Q26,26 8,31H28V5Z', MIDDLE_STEEL) +
      shape('M6,6H16V16.4H6Z', BLUE) +
      stroke('M5,16.8H27M16,5V16.8', INK, 1.7),
  ],
  [box(14.2, 9.6, 3.6, 6, 1.8, GOLD)],
);

// ---------- clothes
add('socks', [
  shape('M14.4,2.4H26L25.2,16Q25,20.4 21.6,22.6L14,27.8Q9.4,30.6 6.2,27Q3.4,22.8 7.4,19.4L13.6,14.6Z', '#ffffff'),
  shape('M21,0H28V20L14,31H8L20.6,19Z', '#c4d2f0') +
    box(12, 2, 16, 4, 0, RED) +
    box(12, 8.4, 16, 3, 0, RED) +
    shape('M2,19H9.4Q13.4,22 12,30H2Z', RED),
]);
add('t-shirt', [
  shape(
    'M11,3.4L2,9.4L5.6,16.6L8.6,15V27Q8.6,28.8 10.4,28.8H21.6Q23.4,28.8 23.4,27V15L26.4,16.6L30,9.4L21,3.4Q16,8.6 11,3.4Z',
    BLUE,
  ),
  shape('M20,2H32V18L23.4,14V30H17Q21,22 20,2Z', DARK_BLUE) + star(15.6, 17, 5, 2.4, GOLD),
]);
add('jeans', [
  shape('M8.4,2.4H23.6L25.6,29.8H18L16,13.4L14,29.8H6.4Z', '#4a7ad8'),
  shape('M19,2H27L29,30H18L16,13L20,12Z', '#2f549e') +
    box(5, 2, 22, 4, 0, '#7aa4f0') +
    box(4, 27, 12, 4, 0, '#a8c8ff') +
    box(17, 27, 11, 4, 0, '#7aa4f0') +
    stroke('M16,6V12', INK, 1.3) +
    circle(16, 4.2, 1, GOLD),
]);
add(
  'thong-sandal',
  [
    shape('M10.4,3.4Q16,0 21.4,3.6Q26.4,8.6 23.6,17Q25.4,28.8 16.2,30.4Q7,28.8 8.8,17Q5.6,8.4 10.4,3.4Z', GOLD),
    shape('M20,0Q24,16 14,31H28V0Z', DARK_GOLD),
  ],
  [stroke('M9.6,16.6Q10.6,9.4 16,7.4Q21.4,9.4 22.6,16.6', RED, 3)],
);

// ---------- toys
add('soccer-ball', [
  circle(16, 16, 13.4, '#ffffff'),
  shape('M26,3Q29,24 7,28V32H32V2Z', '#c4d2f0') +
    polygon(starPoints(15.4, 15.6, 5.2, 5.2, 2.5, -Math.PI / 2).slice(0, 5), INK) +
    [0, 72, 144, 216, 288]
      .map(
        angle =>
          polygon(
            [[11.6, 1], [20, 1], [18.6, 5.4], [12.4, 5.4]], INK, turned(angle + 36, 15.8, 15.8),
          ) + box(14.9, 5, 1.5, 6, 0, INK, turned(angle, 15.6, 15.8)),
      )
      .join(''),
]);
add(
  'kite',
  [stroke('M12.4,20.6Q14,27 9,27T4,30', RED, 2)],
  [
    polygon(
      [[26.6, 2.6], [28.4, 16], [10.4, 22.2], [12, 5.6]],
      GOLD,
      `stroke="${GOLD}" stroke-width="1.4" stroke-linejoin="round"`,
    ),
    polygon([[26.6, 2.6], [20.4, 11.8], [30, 17]], RED) +
      polygon([[20.4, 11.8], [10.4, 22.2], [30, 17]], DARK_BLUE) +
      polygon([[20.4, 11.8], [10.4, 22.2], [11, 5]], BLUE) +
      polygon([[20.4, 11.8], [12, 4], [27, 1]], GOLD),
  ],
);
add(
  'yo-yo',
  [`<path d="M19.4,13Q27,8 24,3.6Q20.4,0.4 18.6,4.4" fill="none" stroke="${STEEL}" stroke-width="2"/>`],
  [circle(14.6, 18, 12, RED), circle(14.6, 18, 12, DARK_RED) + circle(13.4, 16.8, 11.6, RED)],
  [circle(14.4, 17.8, 6.2, PALE_GOLD), circle(16, 19.4, 6.2, GOLD) + circle(13.8, 17.2, 5.6, PALE_GOLD)],
  [star(14.4, 17.9, 3.4, 1.6, RED)],
);
add('puzzle-piece', [
  shape(
    'M4,10.6H10.4Q12,10.4 11.2,8.6Q9.6,2.4 14.6,2.4Q19.6,2.4 18,8.6Q17.2,10.4 18.8,10.6H24.6V16.2Q24.8,17.8 26.4,17Q31.4,15.6 31,20.4Q30.8,25 26.4,23.6Q24.8,22.8 24.6,24.4V29.6H4V23.4Q4.4,21.6 6,22.6Q10.6,23.6 10.4,19.8Q10.2,16 6,17.2Q4.4,18 4,16.4Z',
    GREEN,
  ),
  shape('M20,2Q23,20 8,26L4,26V31H32V10Z', DARK_GREEN),
]);
add(
  'balloon',
  [stroke('M15.4,24Q12,27 15.6,31', STEEL, 1.6)],
  [
    polygon([[13, 26], [15.6, 21.6], [18.2, 26]], DARK_RED),
  ],
  [
    shape('M15.6,1.6Q26.4,2 26.2,12Q25.4,20.4 15.6,24.2Q5.8,20.4 5,12Q4.8,2 15.6,1.6Z', RED),
    shape('M22,1Q25,17 9,22L16,26H29V1Z', DARK_RED) + ellipse(10.6, 8.4, 2, 3.4, '#ffffff', turned(28, 10.6, 8.4)),
  ],
);
add(
  'yarn',
  [stroke('M20,26Q26,31 30,26', DARK_RED, 2.4)],
  [
    circle(15, 15.4, 12.8, RED),
    shape('M25,2Q27,22 6,27V30H30V2Z', DARK_RED) +
      `<path d="M3,12Q12,2 22,4M2,17Q12,6 26,8M4,22Q13,12 28,13M10,28Q11,18 7,9M15,29Q17,18 12,6" fill="none" stroke="#ffb0a8" stroke-width="1.6"/>`,
  ],
);

add(
  'sled',
  [stroke('M3,20.6Q3,27.4 9,27.4H28.4', STEEL, 2.6)],
  [box(9, 18, 2.8, 9, 0.6, DARK_WOOD) + box(22, 18, 2.8, 9, 0.6, DARK_WOOD)],
  [box(5, 14.4, 24.6, 5.4, 2, RED), box(20, 14, 11, 7, 0, DARK_RED) + box(5, 14, 25, 1.8, 0, '#ff9a90')],
);

// ---------- tools and instruments
add(
  'umbrella',
  [stroke('M16,14V26.4Q16,29.6 19,29.6Q21.8,29.6 21.8,26.8', WOOD, 2.6)],
  [
    shape(
      'M2,17Q3,3.6 16,3.4Q29,3.6 30,17Q27.4,14.6 25.2,14.8Q22.6,15 20.6,17Q18.4,14.8 16,14.8Q13.6,14.8 11.4,17Q9.4,15 6.8,14.8Q4.6,14.6 2,17Z',
      PURPLE,
    ),
    shape('M16,3Q21,8 20.6,18L31,18V3Z', DARK_PURPLE) + shape('M16,3Q10,8 11.4,18Q16,13 20.6,18Q22,8 16,3Z', '#d69aff'),
  ],
  [circle(16, 3.2, 1.6, GOLD)],
);
add(
  'postal-horn',
  [
    `<path d="M4,13.4H20Q27,13.4 27,19.4Q27,25.4 20,25.4H13Q7.6,25.4 7.6,20.4Q7.6,16 13,15.8" fill="none" stroke="${DARK_GOLD}" stroke-width="3.6"/>`,
  ],
  [
    shape('M12,11.8Q22,11 27.4,3.6Q30.6,8 30.6,13.6Q30.4,19.6 27.4,23Q22,16 12,15.4Z', GOLD),
    shape('M12,14Q24,14 32,13V25H24Q20,16 12,16Z', DARK_GOLD),
  ],
  [box(1.6, 10.6, 4, 6, 1.6, PALE_GOLD)],
);
add(
  'anchor',
  [
    shape(
      'M14,8H18V24.4Q23.6,23.6 25,18.8L22,19.6L27.4,12.6L30.4,21L28,19.6Q25.6,29.4 16,30Q6.4,29.4 4,19.6L1.6,21L4.6,12.6L10,19.6L7,18.8Q8.4,23.6 14,24.4Z',
      MIDDLE_STEEL,
    ),
    shape('M16,8H31V31H16Z', DARK_STEEL),
  ],
  [box(8.6, 9.4, 14.8, 3.8, 1.6, MIDDLE_STEEL), box(17, 9, 8, 5, 0, DARK_STEEL)],
  [`<circle cx="16" cy="5.4" r="3" fill="none" stroke="${MIDDLE_STEEL}" stroke-width="2.4"/>`],
);
add('wrench', [
  shape(
    'M10.6,2.6Q16,4.4 15.4,10.4L28.4,23.4Q30.4,26 28.2,28.2Q26,30.4 23.4,28.4L10.4,15.4Q4.4,16 2.6,10.6Q1.8,7.8 3,5.8L7.4,10L10.4,9.8V7.2L5.8,3Q8,1.8 10.6,2.6Z',
    STEEL,
  ),
  shape('M1,8.6Q6,13.4 12.4,12.4L29,29L24,33L8,17L1,15Z', DARK_STEEL) + circle(25.4, 25.4, 1.5, INK),
]);
add(
  'syringe',
  [box(15, 0, 2, 9.6, 0.8, STEEL, turned(45)) + box(14.2, 23, 3.6, 8, 0.8, MIDDLE_STEEL, turned(45))],
  [
    box(11.4, 7.6, 9.2, 16, 2, '#ffffff', turned(45)),
    box(11, 7, 10, 11, 0, '#5cc8f5', turned(45)) + box(17.6, 7, 4, 17, 0, '#2b1560', `opacity=".2" ${turned(45)}`),
  ],
  [box(9.4, 22.4, 13.2, 2.8, 1.2, MIDDLE_STEEL, turned(45)) + box(10.8, 29, 10.4, 3.2, 1.4, RED, turned(45))],
);
const guitar = 'transform="translate(2,30.4) scale(.8) translate(-2,-30.4)"';
add(
  'guitar',
  [box(14.7, -4, 2.6, 24, 0.8, DARK_WOOD, turned(42))],
  [box(13.8, -4.4, 4.4, 6.6, 1.4, RED, turned(42))],
  [
    shape(
      'M8.4,8.4Q11.6,7.6 12.4,11.4Q12.8,14.4 15.6,14.2Q18.4,14.4 18.6,17.8Q19.4,20.2 22.4,19.6Q25.4,20 24.6,22.8Q22.6,25.6 19.4,25.2Q17.4,30.6 10.8,30.6Q2,29.4 1.6,21Q1.8,15 6.6,13.6Q5.4,9.8 8.4,8.4Z',
      RED,
      guitar,
    ),
    shape('M26,18V32H5Q16,28 18.4,17Z', DARK_RED, guitar) +
      shape('M8.6,15.4Q12.6,15 16.8,19.6Q16.4,24 12,24.4Q8,21 8.6,15.4Z', '#ffffff', guitar),
  ],
  [box(7, 23.4, 5.8, 2.2, 1, PALE_GOLD, turned(42, 10, 24.5))],
);

// ---------- weapons
add('bone', [
  box(5, 13.4, 22, 5.2, 1, '#ffffff', turned(-38)) +
    [[-11.4, -2.8], [-11.4, 2.8], [11.4, -2.8], [11.4, 2.8]]
      .map(([x, y]) => circle(16 + x, 16 + y, 3.7, '#ffffff', turned(-38)))
      .join(''),
  box(2, 17, 28, 8, 0, '#c4d2f0', turned(-38)),
]);
add(
  'bomb',
  [stroke('M20,9Q21.4,3.4 26.4,5.4', PALE_WOOD, 2.6)],
  [box(16, 6.6, 8, 6, 1.4, DARK_STEEL, turned(38, 20, 10))],
  [
    circle(13.6, 19, 11.6, '#5a4a98'),
    shape('M22,8Q25,24 5,28V32H27V8Z', '#33285a') + ellipse(9, 14, 2.2, 3.6, '#ffffff', turned(38, 9, 14)),
  ],
  [polygon(starPoints(27, 5.6, 4.6, 1.9, 6), GOLD), circle(27, 5.6, 1.6, '#fff3b0')],
);
add(
  'rocket',
  [shape('M9,19L2.4,29.6L13,23Z', '#ff7a1f'), shape('M9,20L5,27L12,22.6Z', PALE_GOLD)],
  [
    shape('M12.6,12L5,13.4Q2.8,16.4 3.4,19.8L10,18.6Z', RED) +
      shape('M20,19.4L18.6,27Q15.6,29.2 12.2,28.6L13.4,22Z', DARK_RED),
  ],
  [
    shape('M29.6,2.4Q30.6,14.6 13.6,24.4L7.6,18.4Q17.4,1.4 29.6,2.4Z', STEEL),
    polygon([[30, 2], [10, 22], [14, 26], [32, 16]], MIDDLE_STEEL) + shape('M22,0H32V10Q27,9 22,2Z', RED),
  ],
  [circle(18.6, 13.4, 3.4, BLUE), circle(17.8, 12.6, 1.3, '#ffffff')],
);
add('high-voltage', [
  shape(
    'M19.6,2L5.6,17.6Q5,19 6.4,19H13.4L10.4,29.4Q10.4,31 11.8,29.8L26.4,13.6Q27,12.2 25.6,12.2H18.6L21.4,3Q21.2,1 19.6,2Z',
    GOLD,
  ),
  shape('M22,0L18.6,12.2H30L10,32L13.4,19L21,12Z', DARK_GOLD) +
    polygon([[18, 3], [7, 16], [12, 16]], PALE_GOLD),
]);
