// Finds the figures of which a body consists. Some bodies have several, such as a man and his mortar.
const NODE_NAMES = { Torso: 'Unit-Torso', Body: 'Unit-Torso', Head: 'Unit-Head' }; // names that the game looks for

/**
 * Returns paths: the path of each node in the template; and figures: [{parts: {Torso: {node, parent: 'Hips', path}},
 * drop: how far the figure can fall}], with parents before their children. rootPath: the path of the tree itself.
 */
const findFigures = (tree, rootPath = '', fly = 0) => {
  const isPose = node => node.name === 'Pose';
  const hasPose = node => isPose(node) || node.children.some(hasPose);
  const isFigure = hasPose(tree) ? isPose : node => tree.children.includes(node);
  const figures = [];
  const paths = new Map();
  const visit = (node, path, parentName) => {
    paths.set(node, path);
    let name = parentName && node.name;
    if (isFigure(node)) {
      name = 'Pose';
      figures.push({ parts: {}, drop: fly + (node === tree ? 0 : Math.max(0, -node.y - 4)) });
    }
    const figure = figures[figures.length - 1];
    if (figure) figure.parts[name || node.name] ??= { node, parent: name === 'Pose' ? undefined : parentName, path };
    const usedNames = new Set();
    for (const child of node.children) {
      const baseName = NODE_NAMES[child.name] || child.name;
      let uniqueName = baseName;
      for (let i = 2; usedNames.has(uniqueName); i++) uniqueName = baseName + i;
      usedNames.add(uniqueName);
      visit(child, `${path}/${uniqueName}`, name);
    }
  };
  visit(tree, rootPath);
  return { figures, paths };
};

module.exports = { findFigures };
