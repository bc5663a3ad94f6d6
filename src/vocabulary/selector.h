#pragma once

#include <cstdint>

#include "vocabulary/attribute.h"

namespace vocabulary {

enum class SelectorKind : int32_t {
  standard = 0,  // an object selector
  network = 1,
  object = 2,
  usedAttributes = 3,
  tree = 4,
  chart = 5,
  project = 6,
};

// Where a selector looks. A caller sets one as an attribute of this id, with the object's handle.
enum class SelectorSource : int32_t {
  none = 0,
  node = 1,
  chart = 2,
  collection = 3,  // kept, but no selector evaluates it
  insideRect = 4,  // a rectangle; a chart stands for its whole area
  touchingRect = 5,
  project = 6,
  link = 7,
  nodeSet = 8,  // a collection of nodes
  scale = 9,
  position = 59,
  client = 69,  // by its id
  structure = 70,
  mainTree = 71,  // of this project
  mainNet = 72,
  anywhere = 78,  // in the chart of this rectangle
  row = 81,       // the band of this position
  column = 82,
  bundle = 1284,  // a bundle node or bundle link
};

// What a selector takes from there. A caller sets one as an attribute of this id; its value names
// the structure, the nodes to start from or the chart, where the criterion needs one.
enum class Criterion : int32_t {
  none = 0,
  nodes = 10,
  links = 11,
  linksAndNodes = 12,
  boxes = 13,
  allObjects = 14,
  highlights = 15,
  formats = 16,
  dataContainers = 17,
  views = 18,
  incomingLinks = 19,
  outgoingLinks = 20,
  predecessors = 21,
  successors = 22,
  children = 23,
  parent = 24,
  subtree = 25,  // with its top
  leaves = 26,
  collections = 27,
  selectors = 28,
  charts = 29,
  highlightsOfNode = 30,
  highlightsOfLink = 31,
  structures = 32,
  parentLink = 33,
  frames = 34,
  layouters = 36,
  layers = 37,
  printers = 38,
  valueLines = 39,
  scales = 40,
  ribbons = 41,
  axes = 42,
  linksBoxesAndNodes = 44,
  neighbours = 45,
  borderLinks = 46,  // those that enter or leave the set of nodes
  innerLinks = 47,
  grids = 48,
  times = 49,
  intervals = 50,
  profiles = 51,
  calendars = 52,
  descendants = 53,  // along the links from main predecessors
  endNodes = 54,
  descendantLeaves = 55,
  visibleAncestor = 56,  // the topmost collapsed one, or the node itself
  visibleLeaves = 57,
  curves = 58,
  containers = 60,
  graphics = 61,
  areas = 62,
  phantoms = 63,
  positions = 64,
  rects = 65,
  userSymbols = 66,
  plainAndLegendNodes = 67,
  clusterNodes = 68,
  projects = 73,
  dictionaries = 74,
  startNodes = 75,
  roots = 76,  // the same
  plainNodes = 77,
  usedFormats = 79,
  usedHighlights = 80,
  pileNodes = 1130,
  bundles = 1265,
  bundleMembers = 1285,
  nodesOnPaths = 1548,  // between the nodes to start from
};

struct SelectorAttr : Names<SelectorAttr, ObjectAttr> {
  static constexpr Get<SelectorSource> source{1};
  static constexpr Get<Criterion> criterion{2};
  static constexpr Get<SelectorKind> kind{3};
};

}  // namespace vocabulary
