#pragma once

#include <cstdint>

namespace vocabulary {

// Names an object to callers. 0 names none; where a command says so, it stands for the template
// that new objects copy.
using Handle = int32_t;

// What kind of object a handle names, as the owner of the object reports it.
enum class ObjectType : int32_t {
  none = 0,
  node = 101,
  area = 102,
  box = 103,
  link = 104,
  selector = 106,
  collection = 107,
  view = 108,
  dataContainer = 109,
  format = 110,
  highlight = 111,
  rect = 112,
  chart = 113,
  project = 114,
  treeLink = 118,  // only to look a link up by its ID, in the tree of a project
  phantom = 122,
  position = 123,
  client = 124,
  pageLayout = 125,
  dictionary = 127,
  layouter = 128,
  frame = 129,
  structure = 130,
  axis = 131,
  section = 132,
  scale = 133,
  ribbon = 134,
  layer = 135,
  valueLine = 136,
  printer = 137,
  grid = 138,
  calendar = 139,
  profile = 140,
  interval = 143,
  time = 144,
  curve = 153,
  symbol = 157,
  graphic = 158,
  container = 159,
  bundle = 1280,
};

}  // namespace vocabulary
