/*
 * Turns short strings into nodes, links, trees and collections, and turns handles back into such
 * strings, so that results can be compared as text. Everything passes through one map from name to
 * handle: node(), addLinks() and name() fill it, the other methods look names or handles up in it.
 * Only nodes are created on demand, so a link has to be added or named before link() or collect()
 * can find it.
 */
#include "support/plan.h"

#include <sstream>
#include <vector>

namespace support {
namespace {

std::vector<std::string> wordsOf(std::string_view text) {
  std::istringstream in{std::string(text)};
  std::vector<std::string> words;
  for (std::string word; in >> word;) words.push_back(word);
  return words;
}

}  // namespace

Plan::Node Plan::node(char name) {
  // A new name gets the handle 0 from operator[], which marks a node that is still to be created.
  Handle& handle = handles_[std::string(1, name)];
  if (handle == 0) handle = project.create<NodeAttr>(NodeKind::standard);
  return {project.client, handle};
}

Plan::Link Plan::link(std::string_view ends) const {
  // at() throws for a name that was never entered.
  return {project.client, handles_.at(std::string(ends))};
}

void Plan::addLinks(std::string_view links, Handle structure) {
  for (const std::string& ends : wordsOf(links)) {
    const Link link = structure == 0 ? project.create<LinkAttr>(LinkKind::inNet)
                                     : Object<StructureAttr>(project.client, structure)
                                           .create<LinkAttr>(LinkKind::standard);
    link.set(LinkAttr::predecessor, node(ends[0]));
    link.set(LinkAttr::successor, node(ends[1]));
    name(link, ends);
  }
}

void Plan::addTree(std::string_view tree) {
  // The stack holds the parent of the current level, with 0 for the root. In "A(BC)D", "(" pushes
  // A, so B and C go below A; ")" pops it, and D goes below the root again.
  std::vector<Handle> parents{0};
  Handle last = 0;
  for (const char letter : tree) {
    if (letter == '(') {
      parents.push_back(last);
    } else if (letter == ')') {
      parents.pop_back();
    } else {
      last = node(letter);
      check(ycInsertNode(project.client, last, int32_t(TreePlace::lastChild), parents.back()));
    }
  }
}

std::string Plan::tree(Handle top) const {
  const Node parent = Node(project.client, top).in(project);
  std::string text;
  for (int i = 0; i < parent.get(NodeAttr::childCount); ++i) {
    const Handle child = parent.get(NodeAttr::child[i]);
    const std::string below = tree(child);
    text += below.empty() ? nameOf(child) : nameOf(child) + "(" + below + ")";
  }
  return text;
}

Object<CollectionAttr> Plan::collect(std::string_view names) const {
  const auto collection = project.create<CollectionAttr>(CollectionKind::ordered);
  for (const std::string& name : wordsOf(names)) {
    check(ycAddToCltn(project.client, collection, handles_.at(name), nullptr));
  }
  return collection;
}

std::string Plan::namesOf(Handle objects) const {
  const auto collection = collect("");
  // A failure becomes part of the text instead of ending the test, unlike the checked calls around
  // it.
  const int result = ycAddToCltn(project.client, collection, objects, nullptr);
  std::string names = result == Result::ok ? "" : "error " + std::to_string(result);
  for (Walk step = Walk::first;; step = Walk::next) {
    Handle member = 0;
    check(ycGetCltnElement(project.client, collection, int32_t(step), nullptr, &member));
    if (member == 0) break;
    names += (names.empty() ? "" : " ") + nameOf(member);
  }
  check(collection.remove());
  return names;
}

std::string Plan::nameOf(Handle object) const {
  // With several names for one handle, the first in the order of the map wins.
  for (const auto& [name, handle] : handles_) {
    if (handle == object) return name;
  }
  return "?";
}

}  // namespace support
