// Finds the figures of which a body consists. Some bodies have several: three goblins, two parrots, a man and his
// mortar.
const NODE_NAMES = { Torso: 'Unit-Torso', Body: 'Unit-Torso', Head: 'Unit-Head' }; // names that the game looks for

/**
 * Returns places: the path of each node in the template; and figures: [{parts: {Torso: {node, parent: 'Hips', path}},
 * drop: how far the figure can fall}], with parents before their children. at: the path of the tree itself.
 */
const figuresOf = (tree, at = '', fly = 0) => {
  const isPose = node => node.name === 'Pose';
  const hasPose = node => isPose(node) || node.children.some(hasPose);
  const isFigure = hasPose(tree) ? isPose : node => tree.children.includes(node);
  const figures = [];
  const places = new Map();
  const visit = (node, path, above) => {
    places.set(node, path);
    let name = above && node.name;
    if (isFigure(node)) {
      name = 'Pose';
      figures.push({ parts: {}, drop: fly + (node === tree ? 0 : Math.max(0, -node.y - 4)) });
    }
    const figure = figures[figures.length - 1];
    if (figure) figure.parts[name || node.name] ??= { node, parent: name === 'Pose' ? undefined : above, path };
    const taken = new Set();
    for (const child of node.children) {
      const wanted = NODE_NAMES[child.name] || child.name;
      let own = wanted;
      for (let i = 2; taken.has(own); i++) own = wanted + i;
      taken.add(own);
      visit(child, `${path}/${own}`, name);
    }
  };
  visit(tree, at);
  return { figures, places };
};

module.exports = { figuresOf };
