#pragma once

#include <map>
#include <string>
#include <string_view>

#include "support/client.h"
#include "vocabulary/data.h"
#include "vocabulary/link.h"
#include "vocabulary/node.h"
#include "vocabulary/project.h"

namespace support {

// A project whose nodes are named by one letter each, and its links by the letters of their ends.
// Nodes come into being when they are first named.
class Plan {
 public:
  using Node = Object<NodeAttr>;
  using Link = Object<LinkAttr>;

  explicit Plan(Object<ProjectAttr> project) : project(project) {}
  explicit Plan(const Client& client) : Plan(client.create<ProjectAttr>()) {}

  Node node(char name);
  Link link(std::string_view ends) const;
  void name(Handle object, std::string name) { handles_[std::move(name)] = object; }

  // "AB AC": links from A to B and to C, in the net or in another structure.
  void addLinks(std::string_view links, Handle structure = 0);
  // "A(BC)D": A and D at the top of the tree, B and C below A.
  void addTree(std::string_view tree);
  // The same form, of what lies below a node or the root.
  std::string tree(Handle top = 0) const;

  // "A B AB": an ordered collection of these, and the names of what a collection or selector
  // yields.
  Object<CollectionAttr> collect(std::string_view names) const;
  std::string namesOf(Handle objects) const;

  const Object<ProjectAttr> project;

 private:
  std::string nameOf(Handle object) const;

  std::map<std::string, Handle, std::less<>> handles_;
};

}  // namespace support
